#include "racedata/timing/kept_offsets.h"

namespace racedata {

namespace {

const QString keptOffsets = "retardsGuardats";

}

bool areOffsetsKept(const platform::Database& riders)
{
    return riders.hasTable(keptOffsets) && !riders.isEmpty(keptOffsets);
}

void keepOffset(platform::Transaction& riders, const Rider& rider, bool isHisOwn)
{
    riders.run("CREATE TABLE IF NOT EXISTS " + keptOffsets
        + " (id INTEGER,categoria TEXT,difTemps TEXT,propi INTEGER,PRIMARY KEY(id,categoria))");
    riders.run("INSERT OR REPLACE INTO " + keptOffsets + " VALUES (?,?,?,?)",
        {rider.id, rider.categoria, rider.difTemps, int(isHisOwn)});
}

std::optional<KeptOffset> returnOffset(platform::Transaction& riders, const Rider& rider)
{
    if (!areOffsetsKept(riders.database()))
        return {};
    const auto kept
        = riders.database().readOne("SELECT difTemps,propi FROM " + keptOffsets + " WHERE id=? AND categoria=?",
            {rider.id, rider.categoria}, [](const platform::Row& row) {
                return KeptOffset{common::RaceTime::storedOrZero(row.text(0)), row.number(1) != 0};
            });
    if (kept)
        riders.run("DELETE FROM " + keptOffsets + " WHERE id=?", {rider.id});
    return kept;
}

}
