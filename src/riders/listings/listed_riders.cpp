#include "riders/listings/listed_riders.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/rider_counts.h"
#include "riders/kind_rules.h"

namespace riders {

namespace {

/// The one behind the last that has been ridden; none before the first start and after the last one.
std::unique_ptr<common::Race> nextStage(const common::Race& race)
{
    std::unique_ptr<common::Race> next;
    QStringList stages = race.record().isStageRace() ? common::raceFolderNames(race.folderAround()) : QStringList();
    while (!stages.isEmpty()) {
        auto stage = std::make_unique<common::Race>(
            race.installation(), platform::joined(race.folderAround(), stages.takeLast()));
        if (racedata::anybodyHasArrived(*stage))
            return next;
        next = std::move(stage);
    }
    return nullptr;
}

/// Who does not start in the stage, by the ids of his rows in the list.
QSet<int> leftBefore(const common::Race& stage, const RiderTable& list)
{
    using racedata::KnownRider;
    const racedata::PairedRiders pairs(KnownRider::allOf(stage.database(), tables::riders),
        KnownRider::allOf(list.database(), list.name()), racedata::PairedRiders::Lists::ofOneRace);
    QSet<int> left;
    for (const auto& rider : racedata::readRows<racedata::Rider>(
             stage.database(), tables::riders, racedata::columnsNamed<racedata::Rider>({"retirat"})))
        if (const auto row = pairs.rowOf(rider.id); row && rider.retirat != racedata::Status::notArrived)
            left.insert(*row);
    return left;
}

}

ListedRiders ListedRiders::of(const RiderList& list, const common::Installation& installation)
{
    const RiderTable& table = list.table();
    const common::Folders& folders = installation.folders();
    const bool isCatalan = installation.edition().language == platform::Language::catalan;
    return {table, list.rows(), list.setting(), list.view(), list.filterText().trimmed(),
        table.isRace() ? printing::ReportSubject::of(*table.race())
                       : printing::ReportSubject{.title = table.title().trimmed(),
                           .titles = common::PrintTitles::read(isCatalan ? folders.catala : folders.castella)}};
}

QHash<int, QString> ListedRiders::column(const QString& name) const
{
    QHash<int, QString> values;
    table.database().each("SELECT id," + platform::quotedName(name) + " FROM " + platform::quotedName(table.name()), {},
        [&](const platform::Row& row) { values.insert(row.number(0), row.text(1)); });
    return values;
}

ListRows ListedRiders::byBibs() const
{
    const bool hasLegs = rules::isRelay.holdsFor(setting.kind);
    ListRows sorted = riders;
    std::ranges::stable_sort(sorted, {}, [&](const ListRow& rider) {
        return std::tuple(rider->dorsal, hasLegs ? rider->copa : QString(), rider->club, rider->key);
    });
    return sorted;
}

ListedRiders ListedRiders::atNextStart() const
{
    const auto stage = table.isRace() ? nextStage(*table.race()) : nullptr;
    if (!stage)
        return *this;
    ListedRiders next = *this;
    next.setting.record = stage->record();
    next.subject = printing::ReportSubject::of(*stage);
    std::erase_if(
        next.riders, [left = leftBefore(*stage, table)](const ListRow& row) { return left.contains(row->id); });
    return next;
}

}
