#pragma once
#include "racedata/conditions.h"

/// Riders' standings in four rankings, by which lists of riders are sorted.
namespace racedata {

/// Of whoever is in no ranking: he sorts behind all others.
inline constexpr int withoutPlace = 999;

enum class Ranking { UCI, UCIM, TORV, copa };

struct RankedRider {
    QString key; ///< licence or identity number
    int points = 0;
    int place = 0; ///< only the two of the UCI have places and names
    QString name;
};
/// The number of riders in the table whose standing it is.
int posaPunts(platform::Transaction& transaction, const QString& table, Ranking ranking, const RankedRider& standing);

void esborraPunts(platform::Transaction& transaction, const QString& table, Ranking ranking);
/// Only the places of the two UCI rankings.
void esborraLlocsUCI(platform::Transaction& transaction, const QString& table);
/// Cup points of the riders of one category who were born in one year.
int esborraPuntsCopaAnyCategoria(
    platform::Transaction& transaction, const QString& table, int year, const QString& category);
/// To the end of the start order, without cup points.
void posaOrdreFinal(platform::Transaction& transaction, const QString& table, int id);

}
