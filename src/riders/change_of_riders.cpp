#include "riders/change_of_riders.h"

#include "common/race/race_database.h"
#include "setup/scales/special_scales.h"

namespace riders {

ChangeOfRiders::ChangeOfRiders(platform::Transaction& riders, const racedata::EventPlan& event)
    : files_(common::keepingIds(riders)) // an older race may have been opened on a full disk
    , offsets_(riders, event)
    , arrivals_(riders, event)
    , clubs_(riders)
{
}

ChangeOfRiders::ChangeOfRiders(platform::Transaction& riders, const common::Race& event)
    : ChangeOfRiders(riders, racedata::EventPlan::of(event))
{
    withdrawals_.emplace(Withdrawals{event, racedata::KeptWithdrawals(riders), racedata::PointsOfWithdrawn(riders),
        racedata::ReturnedStarters(riders)});
}

QStringList ChangeOfRiders::follow()
{
    // All others ask who has withdrawn.
    const QString withdrawn = withdrawals_ ? withdrawals_->kept.follow() : QString();
    // With his time a finisher finds his place elsewhere: arrivals come behind the offsets.
    QStringList remarks = {files_.follow(), offsets_.follow(), arrivals_.follow(), clubs_.follow(), withdrawn};
    if (withdrawals_) {
        withdrawals_->points.follow(withdrawals_->event, setup::sprintScale);
        withdrawals_->starters.follow(withdrawals_->event);
    }
    remarks.removeAll({});
    return remarks;
}

}
