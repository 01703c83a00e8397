#include "timetrial/start/second_series.h"

#include "racedata/ranking/bonuses.h"
#include "racedata/ranking/resets.h"
#include "racedata/timing/arrival_file.h"
#include "timetrial/start/new_order.h"
#include "timetrial/start/start_data.h"
#include "timetrial/under_way.h"

#include <algorithm>

namespace timetrial {

namespace {

/// The first time it is made, its intervals are still to be asked for.
void giveStoredStarts(const Trial& trial, Starters& starters)
{
    if (const DadesCRI data = DadesCRI::read(trial, 2); data.intervalSortida)
        racedata::tempsSortidaCRI(racedata::startListOf(starters, 2), 2, 0, data.firstStart(), data.intervals(trial));
}

}

void enterSecondSeries(Trial& trial, const SecondSeries& choices, SecondRun run)
{
    const bool anew = run == SecondRun::anew;
    const auto reset = [&](platform::Transaction& transaction) {
        if (!anew)
            return;
        racedata::esborraSegonaManga(transaction, trial.table());
        racedata::removeArrivals(transaction, trial.race(), {{2}});
    };
    const auto work = [&](Starters& starters, platform::Transaction&) {
        if (anew) {
            racedata::numera(racedata::ordreSegonaManga(entrantsOf(trial, starters, 2), choices.order), 2);
            giveStoredStarts(trial, starters);
        }
        const racedata::TotalRule rule(choices.countedIn(starters), racedata::countsBonuses(trial.race()));
        for (Starter& starter : starters)
            racedata::posaTempsTotal(starter, 2, rule);
        choices.store(trial.race());
    };
    trial.change(work, reset);
    trial.chooseSerie(2);
    if (anew)
        forgetStopped(trial); // nobody has left
}

bool hasSecondRunBegun(const Trial& trial)
{
    return std::ranges::any_of(
        trial.starters(), [](const Starter& starter) { return starter.hasStarted(2) || starter.arrival({2}); });
}

QStringList timedInSecondRun(const Trial& trial)
{
    return trial.named([](const Starter& starter) { return starter.arrival({2}) || starter.time({2}); });
}

QStringList withdrawnBeforeSecondRun(const Trial& trial)
{
    QStringList dorsals;
    for (const Starter& starter : trial.starters())
        if (starter.retirat == racedata::Status::withdrawn)
            dorsals.append(QString::number(starter.dorsal));
    return dorsals;
}

}
