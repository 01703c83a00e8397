#pragma once
#include "riders/list/list_setting.h"
#include "riders/rider_table.h"

#include <QSet>

namespace riders {

/// Everybody is entered in the first stage of a stage race. Once stages have been ridden, those start next who are
/// still in the race.
struct NextStart {
    /// For signing on, a stage has been ridden from its first finish on; there is none behind the last one. Start
    /// sheets are typed during a stage, too: for the control it lasts until it is classified, and the last one for
    /// good.
    enum class For { signingOn, control };

    std::unique_ptr<common::Race> stage; ///< none while it is the first one
    QSet<int> left; ///< the riders of the list who start no more or have a result there, by their ids

    static NextStart of(const RiderTable& list, const ListSetting& setting, For what);
};

}
