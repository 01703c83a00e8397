#include "riders/stage_entries.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/copies.h"
#include "riders/rider_table.h"
#include "riders/texts.h"

namespace riders {

StageEntries::StageEntries(const common::Race& stage)
    : stage_(stage)
{
    if (stage.record().isStageRace())
        before_ = racedata::readEntries(stage.database());
}

QStringList StageEntries::handOn() const
{
    if (!stage_.record().isStageRace())
        return {};
    const auto now = racedata::readEntries(stage_.database());
    if (now == before_)
        return {};
    QStringList remarks;
    const QString tour = stage_.folderAround();
    for (const QString& name : common::raceFolderNames(tour)) {
        const QString folder = platform::joined(tour, name);
        if (platform::realPath(folder) == platform::realPath(stage_.folder())
            || !platform::exists(platform::joined(folder, files::raceDatabase)))
            continue;
        try {
            const auto other = std::make_shared<common::Race>(stage_.installation(), folder);
            const RiderTable list(other, RiderTable::OtherStages::getTheWholeList);
            const QString remark = list.store([&](platform::Transaction& transaction) {
                racedata::storeChangedEntries(before_, now, transaction, racedata::EntryRules::of(*other));
            });
            if (!remark.isEmpty())
                remarks.append(name + ": " + remark);
        } catch (const platform::Failure& failure) {
            remarks.append(text::stageLacksChange.with(name, failure.message()));
        }
    }
    // From there the next stage that is created gets its riders.
    if (const QString master = platform::joined(tour, files::seriesDatabase); platform::exists(master))
        try {
            platform::Database database(master);
            platform::Transaction transaction(database);
            racedata::storeChangedEntriesInChallenge(before_, now, transaction);
            transaction.commit();
        } catch (const platform::Failure& failure) {
            remarks.append(text::stageLacksChange.with(platform::nameOf(tour), failure.message()));
        }
    return remarks;
}

}
