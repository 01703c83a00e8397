#include "racedata/timing/returned_starters.h"

#include "common/stored_names.h"
#include "racedata/laps/finish_and_laps.h"
#include "racedata/ranking/resets.h"
#include "racedata/status.h"

#include <algorithm>

namespace racedata {

namespace {

/// Nobody else's start changes, as the order may be on paper. Gives the bibs of those who had none.
QStringList startLastInSecondRun(platform::Transaction& riders, const common::Race& event, const Condition& whom)
{
    const bool isDownhill = common::rules::isDownhill.holdsFor(event.kind());
    int last = isDownhill ? riders.database().number("SELECT max(orden2) FROM " + tables::riders) : 0;
    if (last <= 0)
        return {}; // it has no start order yet
    const Condition withoutStart = whom && Condition{"orden2<=0", {}};
    const auto starters
        = riders.database().read("SELECT id,dorsal FROM " + tables::riders + withoutStart.where() + " ORDER BY dorsal",
            withoutStart.values, [](const platform::Row& row) { return std::pair(row.number(0), row.text(1)); });
    QStringList bibs;
    for (const auto& [id, dorsal] : starters) {
        posaCamp(riders, tables::riders, "orden2", ++last, Condition::rider(id));
        bibs.append(dorsal);
    }
    return bibs;
}

}

std::set<int> withdrawnRiders(const platform::Database& riders)
{
    const auto ids = riders.read("SELECT id FROM " + tables::riders + Condition::hasWithdrawn().where(), {},
        [](const platform::Row& row) { return row.number(0); });
    return {ids.begin(), ids.end()};
}

QStringList startLatecomers(platform::Transaction& riders, const common::Race& event)
{
    return startLastInSecondRun(riders, event, Condition::hasTime("temps") && !Condition::hasWithdrawn());
}

ReturnedStarters::ReturnedStarters(platform::Transaction& riders)
    : riders_(riders)
    , before_(withdrawnRiders(riders))
{
}

bool ReturnedStarters::follow(const common::Race& event)
{
    leaveToLaps(riders_, event, before_);
    if (!common::rules::startsApart.holdsFor(event.kind()))
        return false;
    QList<int> returned;
    std::ranges::set_difference(before_, withdrawnRiders(riders_), std::back_inserter(returned));
    if (!returned.isEmpty()) {
        const Condition whom = Condition::riders(returned);
        marcaArribatsAmbTemps(
            riders_, tables::riders, whom && Condition::equal("retirat", letterOf(Status::notArrived)));
        startLastInSecondRun(riders_, event, whom);
    }
    return !startLatecomers(riders_, event).isEmpty() || !returned.isEmpty();
}

}
