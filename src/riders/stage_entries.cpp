#include "riders/stage_entries.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "racedata/entries/handed_entries.h"
#include "racedata/entries/merged_entries.h"
#include "riders/rider_table.h"
#include "riders/texts.h"

namespace riders {

StageEntries::StageEntries(common::Race& stage)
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
    QStringList remarks, missed;
    const QString tour = stage_.folderAround(), first = common::raceFolderNames(tour).value(0);
    const bool isFirst = platform::nameOf(stage_.folder()) == first;
    const auto entriesFor = [&](const QString& other) {
        racedata::ChangedEntries riders{before_, now, before_};
        if (isFirst) // its list may be open, and have more that was not handed on yet
            std::ranges::copy(racedata::ridersHandedOn(stage_.database(), other), std::back_inserter(riders.known));
        return riders;
    };
    if (!isFirst) { // it may have been until another stage was made before it, and be so again
        platform::Transaction transaction(stage_.database());
        racedata::forgetHandedEntries(transaction);
        transaction.commit();
    }
    const auto lacksChange = [&](const QString& name, const platform::Failure& failure) {
        remarks.append(text::stageLacksChange.with(name, failure.message()));
        missed.append(name);
    };
    for (const QString& name : common::raceFolderNames(tour)) {
        const QString folder = platform::joined(tour, name);
        if (platform::realPath(folder) == platform::realPath(stage_.folder())
            || !platform::exists(platform::joined(folder, files::raceDatabase)))
            continue;
        try {
            const auto other = std::make_shared<common::Race>(stage_.installation(), folder);
            const RiderTable list(other, RiderTable::OtherStages::getTheWholeList);
            const QString remark = list.store([&](platform::Transaction& transaction) {
                if (name != first) // another stage was made before it
                    racedata::forgetHandedEntries(transaction);
                racedata::storeChangedEntries(entriesFor(name), transaction, racedata::EntryRules::of(*other));
            });
            if (!remark.isEmpty())
                remarks.append(name + ": " + remark);
        } catch (const platform::Failure& failure) {
            lacksChange(name, failure);
        }
    }
    // From there the next stage that is created gets its riders.
    if (const QString master = platform::joined(tour, files::seriesDatabase); platform::exists(master))
        try {
            platform::Database database(master);
            platform::Transaction transaction(database);
            racedata::storeChangedEntriesInChallenge(entriesFor(platform::nameOf(tour)), transaction);
            transaction.commit();
        } catch (const platform::Failure& failure) {
            lacksChange(platform::nameOf(tour), failure);
        }
    if (!missed.contains(first))
        try {
            note(platform::joined(platform::joined(tour, first), files::raceDatabase), entriesFor({}), missed);
        } catch (const platform::Failure& failure) {
            lacksChange(first, failure);
        }
    return remarks;
}

void StageEntries::note(
    const QString& firstList, const racedata::ChangedEntries& riders, const QStringList& missed) const
{
    if (!platform::exists(firstList))
        return;
    const auto store = [&](platform::Database& list) {
        platform::Transaction transaction(list);
        racedata::keepNoteOfMissed(transaction, missed);
        racedata::noteChangedEntries(riders, transaction);
        transaction.commit();
    };
    if (platform::realPath(firstList) == platform::realPath(stage_.file(files::raceDatabase)))
        return store(stage_.database()); // another connection would count as another computer
    platform::Database list(firstList);
    store(list);
}

}
