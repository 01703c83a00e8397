#pragma once
#include "riders/list/list_setting.h"
#include "riders/rider_table.h"

#include <QSet>

namespace riders {

/// Everybody is entered in the first stage of a stage race. Once stages have been ridden, those start next who are
/// still in the race.
struct NextStart {
    std::unique_ptr<common::Race> stage; ///< none before the first finish, nor while there is no stage behind the last
    QSet<int> left; ///< the riders of the list who start no more, by their ids

    static NextStart of(const RiderTable& list, const ListSetting& setting);
};

}
