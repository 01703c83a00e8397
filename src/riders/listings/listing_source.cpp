#include "riders/listings/listing_source.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/entries/withdrawals.h"
#include "riders/kind_rules.h"

namespace riders {

namespace {

/// Of a stage race. Neither before the first start; `next` is none after the last one.
struct Stages {
    std::unique_ptr<common::Race> ridden; ///< the last that has been
    std::unique_ptr<common::Race> next;

    static Stages of(const common::Race& race)
    {
        Stages stages;
        QStringList names = race.record().isStageRace() ? common::raceFolderNames(race.folderAround()) : QStringList();
        while (!names.isEmpty()) {
            auto stage = std::make_unique<common::Race>(
                race.installation(), platform::joined(race.folderAround(), names.takeLast()));
            if (racedata::anybodyHasArrived(*stage)) {
                stages.ridden = std::move(stage);
                return stages;
            }
            stages.next = std::move(stage);
        }
        return {};
    }
};

/// For whom `isMeant` holds in the stage, by the ids of his rows in `list`.
template <class IsMeant>
QSet<int> those(const common::Race& stage, const RiderTable& list, IsMeant isMeant)
{
    using racedata::KnownRider;
    const racedata::PairedRiders pairs(KnownRider::allOf(stage.database(), tables::riders),
        KnownRider::allOf(list.database(), list.name()), racedata::PairedRiders::Lists::ofOneRace);
    QSet<int> rows;
    for (const auto& rider : racedata::readRows<racedata::Rider>(
             stage.database(), tables::riders, racedata::columnsNamed<racedata::Rider>({"retirat", "etapaRet", "IRM"})))
        if (const auto row = pairs.rowOf(rider.id); row && isMeant(rider))
            rows.insert(*row);
    return rows;
}

}

ListingSource ListingSource::of(const RiderList& list, const common::Installation& installation)
{
    const RiderTable& table = list.table();
    const common::Folders& folders = installation.folders();
    const bool isCatalan = installation.edition().language == platform::Language::catalan;
    return {table, list.rows(), list.setting(), list.view(), list.filterText().trimmed(),
        table.isRace() ? printing::ReportSubject::of(*table.race())
                       : printing::ReportSubject{.title = table.title().trimmed(),
                           .titles = common::PrintTitles::read(isCatalan ? folders.catala : folders.castella)}};
}

QHash<int, QString> ListingSource::column(const QString& name) const
{
    QHash<int, QString> values;
    table.database().each("SELECT id," + platform::quotedName(name) + " FROM " + platform::quotedName(table.name()), {},
        [&](const platform::Row& row) { values.insert(row.number(0), row.text(1)); });
    return values;
}

ListRows ListingSource::byBibs() const
{
    const bool hasLegs = rules::isRelay.holdsFor(setting.kind);
    ListRows sorted = riders;
    std::ranges::stable_sort(sorted, {}, [&](const ListRow& rider) {
        return std::tuple(rider->dorsal, hasLegs ? rider->copa : QString(), rider->club, rider->key);
    });
    return sorted;
}

ListingSource ListingSource::atNextStart() const
{
    using racedata::Rider;
    using racedata::Status;
    const Stages stages = table.isRace() ? Stages::of(*table.race()) : Stages();
    if (!stages.ridden)
        return *this;
    ListingSource next = *this;
    QSet<int> left;
    if (stages.next) {
        next.setting.record = stages.next->record();
        next.subject = printing::ReportSubject::of(*stages.next);
        left = those(*stages.next, table, [](const Rider& rider) { return rider.retirat != Status::notArrived; });
        // The general has told the next stage who had left. Since then somebody may have come in after all.
        const auto wasHandedOn
            = [&](const Rider& rider) { return racedata::hadLeftBefore(rider, next.setting.record.numEtapa); };
        left -= those(*stages.next, table, wasHandedOn)
            & those(*stages.ridden, table, [](const Rider& rider) { return rider.retirat == Status::arrived; });
    }
    // The next stage knows of those who left the last one only when that counts in the general.
    if (setting.series.acabar != u"no terminar")
        left += those(*stages.ridden, table,
            [](const Rider& rider) { return rider.retirat != Status::arrived && rider.etapaRet > 0; });
    std::erase_if(next.riders, [&](const ListRow& row) { return left.contains(row->id); });
    return next;
}

}
