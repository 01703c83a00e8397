#include "racedata/timing/returned_starters.h"

#include "common/stored_names.h"
#include "racedata/ranking/resets.h"
#include "racedata/status.h"

#include <algorithm>

namespace racedata {

namespace {

void startLastInSecondRun(platform::Transaction& riders, const Condition& whom)
{
    int last = riders.database().number("SELECT max(orden2) FROM " + tables::riders);
    if (last <= 0)
        return; // it has no start order yet
    const Condition withoutStart = whom && Condition{"orden2<=0", {}};
    const auto ids
        = riders.database().read("SELECT id FROM " + tables::riders + withoutStart.where() + " ORDER BY dorsal",
            withoutStart.values, [](const platform::Row& row) { return row.number(0); });
    for (const int id : ids)
        posaCamp(riders, tables::riders, "orden2", ++last, Condition::rider(id));
}

}

std::set<int> withdrawnRiders(const platform::Database& riders)
{
    const auto ids = riders.read("SELECT id FROM " + tables::riders + " WHERE retirat=?", {letterOf(Status::withdrawn)},
        [](const platform::Row& row) { return row.number(0); });
    return {ids.begin(), ids.end()};
}

ReturnedStarters::ReturnedStarters(platform::Transaction& riders)
    : riders_(riders)
    , before_(withdrawnRiders(riders))
{
}

bool ReturnedStarters::follow(const common::Race& event)
{
    if (!common::rules::startsApart.holdsFor(event.kind()))
        return false;
    QList<int> returned;
    std::ranges::set_difference(before_, withdrawnRiders(riders_), std::back_inserter(returned));
    if (returned.isEmpty())
        return false;
    const Condition whom = Condition::riders(returned);
    marcaArribatsAmbTemps(riders_, tables::riders, whom && Condition::equal("retirat", letterOf(Status::notArrived)));
    if (common::rules::isDownhill.holdsFor(event.kind()))
        startLastInSecondRun(riders_, whom);
    return true;
}

}
