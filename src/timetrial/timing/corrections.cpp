#include "timetrial/timing/corrections.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/ranking/resets.h"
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
            if (!trial.track() && !starter->club.isEmpty())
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
    const racedata::TotalRule rule = trial.totalRule();
    for (Starter* starter : starters)
        if (trial.track() || starter->start(trial.serieActual()))
            racedata::calculaTempsCursa(*starter, trial.serieActual(), rule);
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
