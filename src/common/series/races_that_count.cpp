#include "common/series/races_that_count.h"

#include "common/race/race_folder.h"

namespace common {

namespace {

bool saysWhatCounts(const RegistreCursa& record)
{
    return record.provesPuntuables > 0 || record.xifraRepte1 > 0 || record.xifraRepte2 > 0;
}

}

void takeRacesThatCount(RegistreCursa& record, const QString& raceFolder)
{
    for (const QString& folder : earlierRaces(raceFolder)) {
        if (saysWhatCounts(record))
            return;
        const auto earlier = recordIn(folder);
        if (!earlier)
            continue;
        record.provesPuntuables = earlier->provesPuntuables;
        record.xifraRepte1 = earlier->xifraRepte1;
        record.xifraRepte2 = earlier->xifraRepte2;
    }
}

}
