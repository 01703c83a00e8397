#include "timetrial/timing/corrections.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/ranking/resets.h"
#include "racedata/timing/arrival_file.h"
#include "timetrial/texts.h"

namespace timetrial {

namespace {

std::vector<Starter*> demanded(const Trial& trial, Starters& starters, const Starter& picked)
{
    const auto riders = trial.ridingWith(starters, picked);
    if (riders.empty())
        throw platform::Failure(text::riderHasLeftStartList);
    return riders;
}

/// Only a time that was captured for him gives way; one that was typed is not a departure.
void passOverDeparture(const Trial& trial, Starter& starter)
{
    const racedata::TimingPoint at{trial.serieActual()};
    const auto start = starter.start(at.serie), arrival = starter.arrival(at);
    if (!start || !arrival || !isDeparture(trial, *arrival - *start))
        return;
    bool wasCaptured = false;
    for (const racedata::RegistreArribada& each : racedata::arrivalFile(trial.race(), at).read()) {
        const auto time = RaceTime::parse(each.tempsEntrada);
        if (!time || each.dorsalEntrada != starter.dorsal)
            continue;
        wasCaptured = wasCaptured || trial.cut(*time) == trial.cut(*arrival);
        if (wasCaptured && !isDeparture(trial, *time - *start))
            return starter.setArrival(at, trial.cut(*time));
    }
}

}

QString corregeixTemps(
    Trial& trial, const Starter& picked, std::optional<RaceTime> start, std::optional<RaceTime> arrival)
{
    const racedata::TotalRule rule = trial.totalRule();
    QString doubt;
    const QString remark = trial.change([&](Starters& starters, platform::Transaction&) {
        for (Starter* starter : demanded(trial, starters, picked)) {
            starter->setStart(trial.serieActual(), start);
            if (arrival)
                racedata::desaTempsCorredor(*starter, trial.at(), trial.cut(*arrival), rule);
            else
                passOverDeparture(trial, *starter);
            racedata::calculaTempsCursa(*starter, trial.serieActual(), rule);
            doubt = doubtAbout(trial, *starter);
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
    for (Starter* starter : starters)
        if (trial.track() || starter->start(trial.serieActual()))
            followStart(trial, *starter);
}

void followStart(const Trial& trial, Starter& starter)
{
    passOverDeparture(trial, starter);
    racedata::calculaTempsCursa(starter, trial.serieActual(), trial.totalRule());
}

bool isDeparture(const Trial& trial, RaceTime sinceStart)
{
    return !trial.track() && sinceStart < RaceTime::ofSeconds(60);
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

}
