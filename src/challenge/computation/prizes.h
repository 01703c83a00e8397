#pragma once
#include "challenge/lists/generals.h"

namespace challenge {

/// Pays the general, the groups of categories, the special classifications and the teams of ranked standings, from the
/// prize tables in the series' folder. A table without a scale pays nothing. Gives what the operator has to know.
QStringList repartirPremis(Standings& standings, const DividedRace& divided, const QString& seriesFolder);

}
