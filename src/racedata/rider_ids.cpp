#include "racedata/rider_ids.h"

#include "common/stored_names.h"

namespace racedata {

bool keepsIds(const platform::Database& race)
{
    return race.hasTable("sqlite_sequence");
}

void forgetDeletedRiders(platform::Transaction& riders, const QString& kept)
{
    if (!keepsIds(riders) && riders.database().hasTable(kept))
        riders.run("DELETE FROM " + kept + " WHERE id NOT IN (SELECT id FROM " + tables::riders + ")");
}

}
