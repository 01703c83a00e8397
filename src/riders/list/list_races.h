#pragma once
#include "riders/list/list_setting.h"

namespace riders {

/// A part of the registration list that has a button of its own: a race of the event, or a group
/// of categories.
struct ListRace {
    int number = 0; ///< 0 the whole list
    QString caption; ///< "T", "1", "C1"
    common::CategorySet categories; ///< without any it holds no rider
    std::optional<int> numCursa; ///< where categories ride in several races
    double km = 0;
};

/// The whole list first; nothing else when it is not divided. `combination` tells in which race of
/// a split event each group rides.
std::vector<ListRace> listRaces(
    const ListSetting& setting, const common::CategorySet& whole, const QString& combination);

/// As the set-up of the groups has stored it in the race's folder; empty without groups.
QString codiCombinacio(const common::Race& race);

}
