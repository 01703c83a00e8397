#include "timetrial/timing/corrections.h"

#include "common/stored_names.h"
#include "platform/failure.h"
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

/// The first that is no departure; while there is none, the first of all.
RaceTime firstFinish(const Trial& trial, std::span<const RaceTime> captured, std::optional<RaceTime> start)
{
    const auto finish = std::ranges::find_if(
        captured, [&](RaceTime time) { return !isDeparture(trial, time - start.value_or(RaceTime())); });
    return finish == captured.end() ? captured.front() : *finish;
}

/// An arrival that was typed stays. One that an official has chosen gives way to later ones only, while the first
/// finish is sought anew with each start: when a slip in the starts is put right, it is again what it was.
void chooseArrival(const Trial& trial, Starter& starter, const std::vector<racedata::RegistreArribada>& arrivals)
{
    const racedata::TimingPoint at{trial.serieActual()};
    const auto start = starter.start(at.serie), arrival = starter.arrival(at);
    if (trial.track() || !start || !arrival)
        return;
    std::vector<RaceTime> captured;
    for (const racedata::RegistreArribada& each : arrivals)
        if (const auto time = RaceTime::parse(each.tempsEntrada); time && each.dorsalEntrada == starter.dorsal)
            captured.push_back(trial.cut(*time));
    const auto current = std::ranges::find(captured, *arrival);
    if (current == captured.end())
        return;
    const auto former = std::ranges::find(trial.starters(), starter.id, &Starter::id);
    const bool wasFirst
        = former != trial.starters().end() && *arrival == firstFinish(trial, captured, former->start(at.serie));
    starter.setArrival(at, firstFinish(trial, {wasFirst ? captured.begin() : current, captured.end()}, start));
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
            if (arrival)
                racedata::desaTempsCorredor(*starter, trial.at(), trial.cut(*arrival), rule);
            if (!isNew)
                chooseArrival(trial, *starter, captured);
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

void recalculaTemps(Trial& trial)
{
    trial.change([&](Starters& starters, platform::Transaction&) {
        recalculaTemps(trial, racedata::startListOf(starters, trial.serieActual()));
    });
}

void recalculaTemps(const Trial& trial, std::span<Starter* const> starters)
{
    const auto captured = capturedAtFinish(trial);
    const racedata::TotalRule rule = trial.totalRule();
    for (Starter* starter : starters)
        if (trial.track() || starter->start(trial.serieActual())) {
            chooseArrival(trial, *starter, captured);
            racedata::calculaTempsCursa(*starter, trial.serieActual(), rule);
        }
}

bool isDeparture(const Trial& trial, RaceTime sinceStart)
{
    constexpr double fastest = 100; // km/h
    const double speed = sinceStart.speedOver(trial.km()); // 0 without a distance
    return !trial.track() && sinceStart < RaceTime::ofSeconds(60) && !(speed > 0 && speed < fastest);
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
