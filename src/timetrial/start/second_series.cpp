#include "timetrial/start/second_series.h"

#include "racedata/ranking/bonuses.h"
#include "racedata/ranking/resets.h"
#include "racedata/timing/arrival_file.h"
#include "timetrial/start/new_order.h"

namespace timetrial {

void enterSecondSeries(Trial& trial, const SecondSeries& choices, SecondRun run)
{
    const bool anew = run == SecondRun::anew;
    const auto reset = [&](platform::Transaction& transaction) {
        if (!anew)
            return;
        racedata::esborraSegonaManga(transaction, trial.table());
        racedata::reinicia(transaction, trial.table(), {"orden2"});
        racedata::removeArrivals(transaction, trial.race(), {{2}});
    };
    const auto work = [&](Starters& starters, platform::Transaction&) {
        if (anew)
            racedata::numera(racedata::ordreSegonaManga(entrantsOf(trial, starters, 2), choices.order), 2);
        const racedata::TotalRule rule(choices.countedIn(starters), racedata::countsBonuses(trial.race()));
        for (Starter& starter : starters)
            racedata::posaTempsTotal(starter, 2, rule);
        choices.store(trial.race());
    };
    trial.change(work, reset);
    trial.chooseSerie(2);
}

}
