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

namespace {

/// Gives what the operator should look at there.
QString handToStage(const common::Installation& installation, const QString& folder, bool isFirst,
    const racedata::ChangedEntries& riders)
{
    const auto stage = std::make_shared<common::Race>(installation, folder);
    const RiderTable list(stage, RiderTable::OtherStages::getTheWholeList);
    return list.store([&](platform::Transaction& transaction) {
        if (!isFirst) // another stage was made before it
            racedata::forgetHandedEntries(transaction);
        racedata::storeChangedEntries(riders, transaction, racedata::EntryRules::of(*stage));
    });
}

/// From there the next stage that is created gets its riders.
void handToMaster(const QString& path, const racedata::ChangedEntries& riders)
{
    if (!platform::exists(path))
        return;
    platform::Database master(path);
    platform::Transaction transaction(master);
    racedata::storeChangedEntriesInChallenge(riders, transaction);
    transaction.commit();
}

}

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
    const QString tour = stage_.folderAround();
    const QStringList stages = common::raceFolderNames(tour);
    const QString first = stages.value(0);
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

    QStringList remarks, missed;
    const auto reach = [&](const QString& name, const std::function<void()>& hand) {
        try {
            hand();
        } catch (const platform::Failure& failure) {
            remarks.append(text::stageLacksChange.with(name, failure.message()));
            missed.append(name);
        }
    };
    for (const QString& name : stages) {
        const QString folder = platform::joined(tour, name);
        if (platform::realPath(folder) != platform::realPath(stage_.folder())
            && platform::exists(platform::joined(folder, files::raceDatabase)))
            reach(name, [&] {
                const QString remark = handToStage(stage_.installation(), folder, name == first, entriesFor(name));
                if (!remark.isEmpty())
                    remarks.append(name + ": " + remark);
            });
    }
    const QString master = platform::nameOf(tour);
    reach(master, [&] { handToMaster(platform::joined(tour, files::seriesDatabase), entriesFor(master)); });
    if (!missed.contains(first))
        reach(first, [&] {
            note(platform::joined(platform::joined(tour, first), files::raceDatabase), entriesFor({}), missed);
        });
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
