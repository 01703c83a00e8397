#pragma once
#include "riders/list/list_setting.h"
#include "riders/rider_table.h"

#include <QSet>

namespace riders {

/// Everybody is entered in the first stage of a stage race. Once stages have been ridden, those start next who are
/// still in the race.
struct NextStart {
    /// For signing on, a stage has been ridden from its first finish on; there is none behind the last one. Start
    /// sheets are typed during a stage, too: for the control it lasts all day, unless another one follows on that day,
    /// and the last one for good.
    enum class For { signingOn, control };

    bool isFirst = true; ///< no stage has been ridden yet
    std::unique_ptr<common::Race> stage; ///< of the others, once it has been created
    // Riders of the list, by their ids
    QSet<int> leftBefore; ///< in an earlier stage
    QSet<int> left; ///< these, and whoever has withdrawn or has a result in `stage`

    static NextStart of(
        const RiderTable& list, const ListSetting& setting, For what, QDate today = QDate::currentDate());
};

}
