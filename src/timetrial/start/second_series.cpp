#include "timetrial/start/second_series.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "racedata/ranking/resets.h"
#include "racedata/timing/arrival_file.h"
#include "timetrial/start/new_order.h"

namespace timetrial {

namespace {

QString fileOf(const common::Race& race)
{
    return race.file("tipo.dat");
}

}

SecondSeries SecondSeries::read(const common::Race& race)
{
    const platform::Items items(platform::readItems(fileOf(race)).value_or(QStringList()));
    return {racedata::SecondRunOrder(items.number(0) == 1), racedata::TotalRule(items.number(1) == 1)};
}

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
            racedata::numera(racedata::ordreSegonaManga(entrantsOf(trial, starters), choices.order), 2);
        for (Starter& starter : starters)
            racedata::posaTempsTotal(starter, 2, choices.rule);
        platform::writeLines(
            fileOf(trial.race()), {platform::numberLine(int(choices.order)), platform::numberLine(int(choices.rule))});
    };
    trial.change(work, reset);
    trial.chooseSerie(2);
}

}
