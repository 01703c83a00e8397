#include "timetrial/timing/corrections.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/event_race.h"
#include "racedata/ranking/resets.h"
#include "racedata/timing/arrival_file.h"
#include "timetrial/texts.h"

#include <algorithm>

namespace timetrial {

namespace {

std::vector<Starter*> demanded(const Trial& trial, Starters& starters, const Starter& picked)
{
    const auto riders = trial.ridingWith(starters, picked);
    if (riders.empty())
        throw platform::Failure(text::riderHasLeftStartList);
    return riders;
}

std::vector<RaceTime> capturedFor(
    const Trial& trial, int dorsal, const std::vector<racedata::RegistreArribada>& arrivals)
{
    std::vector<RaceTime> captured;
    for (const racedata::RegistreArribada& each : arrivals)
        if (each.dorsalEntrada == dorsal)
            if (const auto time = RaceTime::parse(each.tempsEntrada))
                captured.push_back(trial.cut(*time));
    std::ranges::sort(captured);
    return captured;
}

/// A finish that gave no time, as by his former start he was only leaving.
std::optional<RaceTime> missedFinish(const Trial& trial, const Starter& starter, const std::vector<RaceTime>& captured)
{
    const int serie = trial.serieActual();
    const auto former = std::ranges::find(trial.starters(), starter.id, &Starter::id);
    const auto formerStart = former == trial.starters().end() ? std::nullopt : former->start(serie);
    const auto finish = std::ranges::find_if(captured, [&](RaceTime time) {
        return formerStart && crossingAfter(trial, starter, time - *formerStart) == Crossing::departure
            && crossingAfter(trial, starter, time - *starter.start(serie)) == Crossing::finish;
    });
    return finish == captured.end() ? std::nullopt : std::optional(*finish);
}

/// What had been taken for a departure, the arrival that he has, or else the next time captured for him: the first of
/// them that is a finish by his start and the kilometres.
std::optional<RaceTime> finishOf(const Trial& trial, const Starter& starter, std::optional<RaceTime> departure,
    const std::vector<RaceTime>& captured)
{
    const int serie = trial.serieActual();
    const auto arrival = starter.arrival({serie});
    const RaceTime first = departure ? *departure : *arrival;
    std::vector<RaceTime> times = {first, arrival.value_or(first)};
    std::ranges::copy_if(captured, std::back_inserter(times), [&](RaceTime time) { return time > first; });
    const auto finish = std::ranges::find_if(times, [&](RaceTime time) {
        const Crossing crossing = crossingAfter(trial, starter, time - *starter.start(serie));
        const bool wasGiven = time == arrival && time != departure;
        return crossing == Crossing::finish || (crossing == Crossing::tooEarly && wasGiven);
    });
    return finish == times.end() ? std::nullopt : std::optional(*finish);
}

/// The arrival stays, unless his start makes it a departure: then the next time captured for him takes its place until
/// the start is put right. What was typed or deleted stays so.
void followStart(const Trial& trial, Starter& starter, const std::vector<racedata::RegistreArribada>& arrivals)
{
    const racedata::TimingPoint at{trial.serieActual()};
    const auto arrival = starter.arrival(at);
    const std::vector<RaceTime> captured = capturedFor(trial, starter.dorsal, arrivals);
    const auto isCaptured = [&](RaceTime time) { return std::ranges::count(captured, time) > 0; };
    const bool mayArrive = !starter.time(at) && starter.retirat != racedata::Status::withdrawn;
    if (trial.track() || !starter.start(at.serie) || !(arrival ? isCaptured(*arrival) : mayArrive))
        return;

    const auto noted = starter.departures.find(at.serie);
    const bool isNoted = noted != starter.departures.end() && isCaptured(noted->second);
    const auto departure = isNoted ? std::optional(noted->second) : std::nullopt;
    const auto first = departure ? departure : arrival;
    if (!first)
        return starter.setArrival(at, missedFinish(trial, starter, captured));
    const auto finish = finishOf(trial, starter, departure, captured);
    if (finish || arrival)
        starter.setArrival(at, finish ? finish : first);
    if (finish == first)
        starter.departures.erase(at.serie);
    else if (finish || departure)
        starter.departures[at.serie] = *first;
}

/// Of the race in which he rides, whichever is in work; 0 when nobody has typed them.
double kilometresOf(const Trial& trial, const Starter& starter)
{
    const common::Race& race = trial.race();
    const common::RegistreCursa& record = race.record();
    const auto rides = [&](int number) {
        return trial.hasTwoRaces() ? starter.numCursa == number
                                   : racedata::EventRace::of(race, number).categories.contains(starter.categoria);
    };
    int number = trial.hasTwoRaces() ? int(trial.races().size()) : racedata::racesOf(record, race.kind());
    while (number > 1 && !rides(number))
        --number;
    return racedata::kmOfRace(record, race.kind(), number);
}

std::vector<racedata::RegistreArribada> capturedAtFinish(const Trial& trial)
{
    return racedata::arrivalFile(trial.race(), {trial.serieActual()}).read();
}

}

QString corregeixTemps(
    Trial& trial, const Starter& picked, std::optional<RaceTime> start, std::optional<RaceTime> arrival)
{
    const racedata::TotalRule rule = trial.totalRule();
    const auto captured = capturedAtFinish(trial);
    QString doubt;
    const QString remark = trial.change([&](Starters& starters, platform::Transaction&) {
        for (Starter* starter : demanded(trial, starters, picked)) {
            const auto former = starter->arrival(trial.at());
            const bool isNew = arrival && trial.cut(*arrival) != former;
            starter->setStart(trial.serieActual(), start);
            if (isNew)
                racedata::desaTempsCorredor(*starter, trial.at(), trial.cut(*arrival), rule);
            else
                followStart(trial, *starter, captured);
            racedata::calculaTempsCursa(*starter, trial.serieActual(), rule);
            doubt = remarkOn(trial, isNew ? std::nullopt : former, *starter);
        }
    });
    return QString(doubt + u' ' + remark).trimmed();
}

void esborraArribada(Trial& trial, const Starter& picked)
{
    const racedata::TotalRule rule = trial.totalRule();
    trial.change([&](Starters& starters, platform::Transaction& transaction) {
        for (Starter* starter : demanded(trial, starters, picked)) {
            racedata::desaTempsCorredor(*starter, trial.at(), {}, rule);
            // Of a team whose time goes on to its riders, theirs go with it.
            if (!trial.track() && !trial.entersTeamRiders() && !starter->club.isEmpty())
                racedata::esborraTemps(transaction, trial.isOfTeams() ? tables::riders : tables::teams, starter->club);
        }
    });
}

QString changeStarts(Trial& trial, const std::function<QString(Starters&)>& work)
{
    QString remark;
    const QString ofTeams = trial.change([&](Starters& starters, platform::Transaction&) { remark = work(starters); });
    return QString(remark + u' ' + ofTeams).trimmed();
}

QString recalculaTemps(Trial& trial)
{
    return changeStarts(trial, [&](Starters& starters) {
        return recalculaTemps(trial, racedata::startListOf(starters, trial.serieActual()));
    });
}

QString recalculaTemps(const Trial& trial, std::span<Starter* const> starters)
{
    const racedata::TimingPoint finish{trial.serieActual()};
    const auto captured = capturedAtFinish(trial);
    const racedata::TotalRule rule = trial.totalRule();
    QStringList changed;
    for (Starter* starter : starters)
        if (trial.track() || starter->start(finish.serie)) {
            const auto former = starter->arrival(finish);
            followStart(trial, *starter, captured);
            if (starter->arrival(finish) != former)
                changed.append(QString::number(starter->dorsal));
            racedata::calculaTempsCursa(*starter, finish.serie, rule);
        }
    changed.removeDuplicates();
    return changed.isEmpty() ? QString() : text::otherArrivalWithStart.with(changed.join(", "));
}

QString countMissedFinishes(Trial& trial)
{
    const auto count = [&](Starters& starters) {
        std::vector<Starter*> early;
        for (Starter& starter : starters)
            if (starter.departures.contains(trial.serieActual()))
                early.push_back(&starter);
        return recalculaTemps(trial, early);
    };
    Starters tried = trial.starters();
    return count(tried).isEmpty() ? QString() : changeStarts(trial, count);
}

Crossing crossingAfter(const Trial& trial, const Starter& starter, RaceTime sinceStart)
{
    if (sinceStart.isNegative())
        return Crossing::beforeStart;
    const double km = kilometresOf(trial, starter);
    const double speed = sinceStart.speedOver(km); // 0 without kilometres, and at the start
    const double fastest = trial.isDownhill() ? 100 : 60; // km/h, from a standing start
    if (trial.track() || (speed > 0 && speed < fastest))
        return Crossing::finish;
    if (sinceStart < RaceTime::ofSeconds(60))
        return km > 0 || sinceStart < RaceTime::ofSeconds(10) ? Crossing::departure : Crossing::unclear;
    // A downhill starts elsewhere.
    const bool mayBeLate = !trial.isDownhill() && sinceStart < RaceTime::ofSeconds(5 * 60);
    return mayBeLate && speed > 100 ? Crossing::tooEarly : Crossing::finish;
}

QString doubtAbout(const Trial& trial, const Starter& starter)
{
    if (!starter.arrival(trial.at()))
        return {};
    if (!starter.time(trial.at()))
        return text::arrivalBeforeStart.with(starter.dorsal);
    return starter.start(trial.serieActual()) || trial.track() ? QString()
                                                               : text::timeWithoutStart.with(starter.dorsal);
}

QString remarkOn(const Trial& trial, std::optional<RaceTime> former, const Starter& now)
{
    if (!former || former == now.arrival(trial.at()))
        return doubtAbout(trial, now);
    const platform::Text& remark = now.time(trial.at()) ? text::arrivalWasReplaced : text::arrivalWasLost;
    return remark.with(now.dorsal, trial.shown(former));
}

}
