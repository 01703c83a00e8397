#include "timetrial/timing/corrections.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/ranking/resets.h"
#include "timetrial/texts.h"

namespace timetrial {

namespace {

std::vector<Starter*> demanded(const Trial& trial, Starters& starters, int dorsal)
{
    const auto carriers = trial.carrying(starters, dorsal);
    if (carriers.empty())
        throw platform::Failure(text::bibNotInStartOrder.with(dorsal));
    return carriers;
}

}

QString corregeixTemps(Trial& trial, int dorsal, std::optional<RaceTime> start, std::optional<RaceTime> arrival)
{
    const racedata::TotalRule rule = trial.totalRule();
    trial.change([&](Starters& starters, platform::Transaction&) {
        for (Starter* starter : demanded(trial, starters, dorsal)) {
            starter->setStart(trial.serieActual(), start);
            if (const auto passed = arrival ? trial.cut(*arrival) : starter->arrival(trial.at()))
                racedata::desaTempsCorredor(*starter, trial.at(), passed, rule);
        }
    });
    return doubtAbout(trial, *trial.starting(dorsal));
}

void esborraArribada(Trial& trial, int dorsal)
{
    const racedata::TotalRule rule = trial.totalRule();
    trial.change([&](Starters& starters, platform::Transaction& transaction) {
        for (Starter* starter : demanded(trial, starters, dorsal)) {
            racedata::desaTempsCorredor(*starter, trial.at(), {}, rule);
            if (!trial.track() && !starter->club.isEmpty())
                racedata::esborraTemps(transaction, trial.isOfTeams() ? tables::riders : tables::teams, starter->club);
        }
    });
}

void recalculaTemps(Trial& trial)
{
    const racedata::TotalRule rule = trial.totalRule();
    trial.change([&](Starters& starters, platform::Transaction&) {
        for (Starter* starter : racedata::startListOf(starters, trial.serieActual()))
            racedata::calculaTempsCursa(*starter, trial.at(), rule);
    });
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
