#include "riders/next_start.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/entries/withdrawals.h"

namespace riders {

namespace {

/// Of a stage race. Neither before the first start.
struct Stages {
    std::unique_ptr<common::Race> ridden; ///< the last that has been
    std::unique_ptr<common::Race> next;

    static Stages of(const common::Race& race, NextStart::For what)
    {
        const auto isOver = [what](const common::Race& stage, bool isLast) {
            return what == NextStart::For::signingOn ? racedata::anybodyHasArrived(stage)
                                                     : !isLast && racedata::wasClassified(stage.folder());
        };
        Stages stages;
        QStringList names = race.record().isStageRace() ? common::raceFolderNames(race.folderAround()) : QStringList();
        while (!names.isEmpty()) {
            auto stage = std::make_unique<common::Race>(
                race.installation(), platform::joined(race.folderAround(), names.takeLast()));
            if (isOver(*stage, !stages.next)) {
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

NextStart NextStart::of(const RiderTable& list, const ListSetting& setting, For what)
{
    using racedata::Rider;
    using racedata::Status;
    Stages stages = list.isRace() ? Stages::of(*list.race(), what) : Stages();
    if (!stages.ridden)
        return {};
    QSet<int> left;
    if (stages.next) {
        left = those(*stages.next, list, [](const Rider& rider) { return rider.retirat != Status::notArrived; });
        // The general has told the next stage who had left. Since then somebody may have come in after all.
        const auto wasHandedOn = [number = stages.next->record().numEtapa](
                                     const Rider& rider) { return racedata::hadLeftBefore(rider, number); };
        left -= those(*stages.next, list, wasHandedOn)
            & those(*stages.ridden, list, [](const Rider& rider) { return rider.retirat == Status::arrived; });
    }
    // The next stage knows of those who left the last one only when that counts in the general.
    if (setting.series.acabar != u"no terminar")
        left += those(*stages.ridden, list,
            [](const Rider& rider) { return rider.retirat != Status::arrived && rider.etapaRet > 0; });
    return {std::move(stages.next), left};
}

}
