#pragma once
#include "common/category_set.h"
#include "common/ordering.h"
#include "common/registre_cursa.h"
#include "platform/database.h"
#include "racedata/status.h"

/// Events of up to nine groups of categories, each with its laps, that may ride in up to five
/// races one after the other.
namespace racedata {

struct RaceOfGroups {
    common::CategorySet categories; ///< without any, the race holds no rider
    double voltes = 0; ///< of its first group
};

/// `combination` holds a sign for each group: the race in which it rides, "0" for none.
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

/// A rider as the timing of a lap race holds him. What he has ridden is kept there.
struct DadesInscritBTT {
    int dorsal = 0;
    Status retirat = Status::arrived; ///< as it was stored
    int voltesPrevistes = 0;
    QString sortida; ///< start offset, "hh:mm:ss"
    int lloc = 0;
    QString temps;
    int centesimes = 0;
    int voltes = 0;
};

/// The riders of these categories in the race's order; who has not withdrawn counts as not arrived.
std::vector<DadesInscritBTT> carregaInscritsBTT(platform::Transaction& transaction, const QString& table,
    const common::CategorySet& categories, const common::Ordering& order);

struct LeaderLaps {
    int voltes = 0;
    QString temps;
};
/// Nothing without riders.
std::optional<LeaderLaps> llegeixVoltesPrimer(
    const platform::Database& database, const QString& table, const common::CategorySet& categories);

/// The arrivals of two computers that time the same race.
struct ArrivalsCompared {
    bool equal = false; ///< the same bibs in the same order
    std::vector<int> missingHere;
    std::vector<int> missingThere;
};
ArrivalsCompared comparaDorsalsBTT(const std::vector<int>& here, const std::vector<int>& there);

}
