#include "setup/race/active_master.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/masters/masters.h"

namespace setup {

QStringList mastersOffered(const common::Race& race)
{
    const auto& masters = racedata::masterTables();
    QStringList names = {masters.front().nom};
    if (race.record().isInSeries())
        names.append("Master_Challenge");
    // Those by kind of race are named as their tables; the federations' are not offered.
    for (const racedata::MasterTable& master : masters)
        if (master.nom == master.table)
            names.append(master.nom);
    return names;
}

void desaMaster(const common::Race& race, const QString& master)
{
    const QString path = race.file(files::activeMaster);
    if (!platform::exists(path) || master != racedata::masterOf(race).nom)
        platform::writeLines(path, {master});
}

}
