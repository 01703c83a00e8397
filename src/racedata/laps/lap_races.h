#pragma once
#include "common/race/registre_cursa.h"
#include "common/values/category_set.h"
#include "platform/tables/database.h"

/// Events of up to nine groups of categories, each with its laps, that may ride in up to five
/// races one after the other.
namespace racedata {

struct RaceOfGroups {
    common::CategorySet categories; ///< without any, the race holds no rider
    double voltes = 0; ///< of its first group
};

/// `combination` holds a character for each group: the race in which it rides, "0" for none.
RaceOfGroups categoriesCursa(const common::RegistreCursa& record, const QString& combination, int race);

/// What the riders of a category get from their group.
struct GroupStart {
    int voltes = 0;
    /// Minutes behind the first start; riders who start one by one keep their own offset.
    std::optional<double> minuts;
    /// Where a category may ride in several races: only its riders of this one.
    std::optional<int> numCursa;
    int grup = 0; ///< its number, 1 to 9
};
void posaVoltesCategoria(
    platform::Transaction& transaction, const QString& table, const QString& categoria, const GroupStart& start);

/// The arrivals of two computers that time the same race.
struct ArrivalsCompared {
    bool equal = false; ///< the same bibs in the same order
    std::vector<int> missingHere;
    std::vector<int> missingThere;
};
ArrivalsCompared comparaDorsalsBTT(const std::vector<int>& here, const std::vector<int>& there);

}
