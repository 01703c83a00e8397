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

bool mayHaveLeft(Crossing crossing)
{
    return crossing == Crossing::departure || crossing == Crossing::tooEarly;
}

/// The first of the times captured for him, from this one on, that is a finish by his start and the kilometres. Of
/// those within a minute it is the one that he has.
std::optional<RaceTime> finishFrom(
    const Trial& trial, const Starter& starter, RaceTime first, const std::vector<RaceTime>& captured)
{
    const racedata::TimingPoint at{trial.serieActual()};
    const auto arrival = starter.arrival(at), own = starter.time(at);
    const auto counts
        = [&](RaceTime sinceStart) { return crossingAfter(trial, starter, sinceStart) == Crossing::finish; };
    // A time that counted although it was too early, somebody has given him.
    const bool wasGiven = own && !counts(*own);
    const auto isFinish
        = [&](RaceTime time) { return counts(time - *starter.start(at.serie)) || (wasGiven && time == arrival); };
    const auto finish = std::ranges::find_if(captured, [&](RaceTime time) { return time >= first && isFinish(time); });
    if (finish == captured.end())
        return {};
    const bool isSame = arrival && *arrival - *finish < RaceTime::ofSeconds(60) && isFinish(*arrival);
    return isSame ? arrival : *finish;
}

/// The arrival stays, unless his start makes it a departure: then the next time captured for him takes its place until
/// the start is put right. Without one he is still on the course. What was typed or deleted stays so.
void followStart(const Trial& trial, Starter& starter, const std::vector<racedata::RegistreArribada>& arrivals)
{
    const racedata::TimingPoint at{trial.serieActual()};
    const auto arrival = starter.arrival(at);
    const std::vector<RaceTime> captured = capturedFor(trial, starter.dorsal, arrivals);
    const auto isCaptured = [&](RaceTime time) { return std::ranges::count(captured, time) > 0; };
    const bool mayArrive = !starter.time(at) && starter.retirat != racedata::Status::withdrawn;
    if (trial.track() || !starter.start(at.serie) || !(arrival ? isCaptured(*arrival) : mayArrive))
        return;

    auto first = arrival;
    if (const auto noted = starter.departures.find(at.serie);
        noted != starter.departures.end() && isCaptured(noted->second))
        first = noted->second;
    if (!first)
        return starter.setArrival(at, missedFinish(trial, starter, captured));
    const auto finish = finishFrom(trial, starter, *first, captured);
    if (finish)
        starter.setArrival(at, finish);
    else if (arrival && mayHaveLeft(crossingAfter(trial, starter, *arrival - *starter.start(at.serie))))
        racedata::desaTempsCorredor(starter, at, {}, trial.totalRule());
    else if (arrival) // before his start
        starter.setArrival(at, std::min(first, arrival));
    if (finish == first)
        starter.departures.erase(at.serie);
    else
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
            const bool isLeaving = start && arrival
                && crossingAfter(trial, *starter, trial.cut(*arrival) - *start) == Crossing::departure;
            // One without a time is confirmed by whoever leaves it as it is.
            const bool isNew = arrival && (trial.cut(*arrival) != former || (!starter->time(trial.at()) && !isLeaving));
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
