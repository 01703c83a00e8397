#include "riders/next_start.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "racedata/entries/paired_riders.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/entries/withdrawals.h"

namespace riders {

namespace {

/// `next` is the stage behind it, if any.
bool isOver(const common::Race& stage, const common::Race* next, NextStart::For what, QDate today)
{
    if (!racedata::anybodyHasArrived(stage))
        return false;
    if (what == NextStart::For::signingOn)
        return true;
    if (!next)
        return false;
    // On a trial run before its day, or with both stages on one day, the classification ends it.
    const QDate day = stage.record().day();
    const bool isTrialRun = today < day, isHalfOfDay = next->record().day() == day;
    return day < today || ((isTrialRun || isHalfOfDay) && common::wasClassified(stage.folder()));
}

/// Of a stage race. Neither before the first start.
struct Stages {
    std::unique_ptr<common::Race> ridden; ///< the last that has been
    std::unique_ptr<common::Race> next;

    static Stages of(const common::Race& race, NextStart::For what, QDate today)
    {
        Stages stages;
        QStringList names = race.record().isStageRace() ? common::raceFolderNames(race.folderAround()) : QStringList();
        while (!names.isEmpty()) {
            auto stage = std::make_unique<common::Race>(
                race.installation(), platform::joined(race.folderAround(), names.takeLast()));
            if (isOver(*stage, stages.next.get(), what, today)) {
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

NextStart NextStart::of(const RiderTable& list, const ListSetting& setting, For what, QDate today)
{
    using racedata::Rider;
    using racedata::Status;
    Stages stages = list.isRace() ? Stages::of(*list.race(), what, today) : Stages();
    if (!stages.ridden)
        return {};
    QSet<int> leftBefore, hasResult;
    if (stages.next) {
        const auto wasHandedOn = [number = stages.next->record().numEtapa](
                                     const Rider& rider) { return racedata::hadLeftBefore(rider, number); };
        // The general has told the next stage who had left. Since then somebody may have come in after all.
        leftBefore = those(*stages.next, list, wasHandedOn)
            - those(*stages.ridden, list, [](const Rider& rider) { return rider.retirat == Status::arrived; });
        hasResult = those(*stages.next, list,
            [&](const Rider& rider) { return rider.retirat != Status::notArrived && !wasHandedOn(rider); });
    }
    // The next stage knows of those who left the last one only when that counts in the general.
    if (setting.series.acabar != u"no terminar")
        leftBefore += those(*stages.ridden, list,
            [](const Rider& rider) { return rider.retirat != Status::arrived && rider.etapaRet > 0; });
    return {false, std::move(stages.next), leftBefore, leftBefore + hasResult};
}

}
