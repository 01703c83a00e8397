#include "setup/series/store_series.h"

#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/arrivals/arrivals_by_race.h"
#include "racedata/categories/admitted_categories.h"
#include "racedata/conditions.h"
#include "racedata/copies.h"
#include "setup/race/store_race.h"
#include "setup/scales/prize_list.h"
#include "setup/series/series_prizes.h"
#include "setup/series/series_selections.h"
#include "setup/texts.h"
#include "setup/ties/tie_break_preset.h"

namespace setup {

using R = common::RegistreChallenge;
using platform::joined;

namespace {

/// Gives all races of the series a change, those that are ridden too. Returns what the operator should look at:
/// `failed` says which of them could not be changed, and why.
QStringList changeEachRace(
    common::Race& race, const std::function<QStringList(common::Race&)>& change, const platform::Text& failed)
{
    QStringList remarks;
    for (const QString& name : common::raceFolderNames(race.folderAround()))
        try {
            if (name == platform::nameOf(race.folder())) {
                remarks += change(race);
                continue;
            }
            common::Race other(race.installation(), joined(race.folderAround(), name));
            for (const QString& remark : change(other))
                remarks << name + ": " + remark;
        } catch (const platform::Failure& failure) {
            remarks << failed.with(name, failure.message());
        }
    return remarks;
}

/// Once the series has another rule of the last kilometres than `before`, all its races are ranked by it.
QStringList followLastKilometresRule(common::Race& race, const R& before)
{
    if (before.normativaVoltes == common::readSeriesRecord(race.folderAround()).normativaVoltes)
        return {};
    const auto follow = [&](common::Race& one) {
        one.store(common::Change::settings, [&](platform::Transaction& transaction) {
            platform::changeTogether(transaction, {files::raceRecord, files::tieBreaks});
            one.changeRecord([&](common::RegistreCursa& record) {
                followOrder(one, record, generalOptions(Occasion::of(one), before.normativaVoltes));
            });
        });
        return QStringList();
    };
    return changeEachRace(race, follow, text::lastKilometresRuleNotChanged);
}

/// Returns what the operator should look at.
QStringList takeCategory(common::Race& race, const QString& category)
{
    const bool hasOther = race.record().categoriaCursa != category;
    QStringList remarks
        = {racedata::changeRaces(race, [&](common::RegistreCursa& record) { putCategory(race, record, category); })};
    // A new race gets its categories with its own settings.
    if (hasOther && !race.database().isEmpty(tables::categories))
        remarks += actualitzaCategories(race);
    followCategory(race);
    remarks.removeAll({});
    return remarks;
}

/// Whether most of those who ride in the race could not if it were of this category: it is meant to have its own.
bool isForOtherRiders(const common::Race& race, const QString& category)
{
    const auto ridersIn = [&](const QString& raceCategory) {
        return racedata::countRows(race.database(), tables::riders,
            racedata::Condition::categories(racedata::zuzazivCategories(race.database(), raceCategory)));
    };
    return 2 * ridersIn(category) < ridersIn(race.record().categoriaCursa);
}

/// The other races that have their category from the series get the new one with it. All stages have theirs from it,
/// though one may have kept the former through a mistake.
QStringList followCategoryOfSeries(common::Race& race, const QString& former, const QString& category)
{
    if (former == category)
        return {};
    const auto follow = [&](common::Race& one) {
        const bool isFromSeries = one.record().isStageRace() || one.record().categoriaCursa == former;
        const bool follows = &one != &race && isFromSeries && !isForOtherRiders(one, category);
        return follows ? takeCategory(one, category) : QStringList();
    };
    return changeEachRace(race, follow, text::categoryNotChanged);
}

/// The prize tables follow the settings.
void followPrizes(const common::Race& race, const SeriesEntries& former)
{
    const QString folder = race.folderAround();
    const SeriesEntries entries = SeriesEntries::of(common::readSeriesRecord(folder), race);
    const QStringList marked = tablesOfMarked(entries, folder);
    renameTables(folder, tablesOfMarked(former, folder), marked);
    if (PrizeList::read(folder))
        seriesPrizeList(folder, race.installation().raceCategory(entries.category), marked).write(folder);
}

}

QString gravar(common::Race& race, const SeriesEntries& entries)
{
    const QString folder = race.folderAround();
    const R before = common::readSeriesRecord(folder);
    const SeriesEntries former = SeriesEntries::of(before, race);
    entries.keepBothKinds(folder, before);
    common::changeSeriesRecord(
        folder, [&](R& record) { entries.storeIn(record, entries.isOfSchools(race.installation())); });
    followPrizes(race, former);
    exchangeSelections(race, former, entries);

    QStringList remarks = followLastKilometresRule(race, before);
    remarks += followCategoryOfSeries(race, former.category, entries.category);
    race.changeRecord([&](common::RegistreCursa& record) { record.maximCorredorsEquip = entries.mostRiders; });
    remarks += takeCategory(race, entries.category);
    provideCategories(race, entries);
    return remarks.join(u'\n');
}

void comprovaCategories(common::Series& series)
{
    if (!series.database().isEmpty(tables::categories))
        return;
    const platform::Database masters(
        joined(series.installation().folders().masters, files::mastersDatabase), platform::Database::Mode::readOnly);
    platform::Transaction transaction(series.database());
    racedata::copiaCategories(masters, transaction);
    transaction.commit();
}

}
