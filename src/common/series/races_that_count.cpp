#include "common/series/races_that_count.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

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
        const auto bytes = platform::readBytes(platform::joined(folder, files::raceRecord));
        if (!bytes || bytes->size() < RegistreCursa::length)
            continue;
        const auto earlier = RegistreCursa::read(*bytes);
        record.provesPuntuables = earlier.provesPuntuables;
        record.xifraRepte1 = earlier.xifraRepte1;
        record.xifraRepte2 = earlier.xifraRepte2;
    }
}

}
