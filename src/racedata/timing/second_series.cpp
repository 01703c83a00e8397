#include "racedata/timing/second_series.h"

#include "platform/files/files.h"
#include "platform/text/numbers.h"

#include <algorithm>

namespace racedata {

namespace {

QString fileOf(const common::Race& race)
{
    return race.file("tipo.dat");
}

}

SecondSeries SecondSeries::read(const common::Race& race)
{
    const platform::Items items(platform::readItems(fileOf(race)).value_or(QStringList()));
    return {SecondRunOrder(items.number(0) == 1), TotalRule::Run(items.number(1) == 1)};
}

void SecondSeries::store(const common::Race& race) const
{
    platform::writeLines(fileOf(race), {platform::numberLine(int(order)), platform::numberLine(int(rule))});
}

TotalRule::Run SecondSeries::countedIn(const Starters& starters) const
{
    const auto hasSecondRun = [](const Starter& starter) { return starter.time({2}).has_value(); };
    return std::ranges::any_of(starters, hasSecondRun) ? rule : TotalRule::betterRun;
}

bool keepsItsReads(int serie, const Starters& starters)
{
    if (serie != 1)
        return false;
    std::vector<const Starter*> riding = startListOf(starters, 1);
    std::erase_if(riding, [](const Starter* starter) { return starter->retirat == Status::withdrawn; });
    return !startListOf(starters, 2).empty() || (!riding.empty() && riding.back()->time({1}));
}

}
