#pragma once
#include "challenge/standings/standings.h"
#include "common/race/race_kind.h"
#include "common/race/registre_cursa.h"

namespace challenge {

/// Pays the general, the groups of categories, the special classifications and the teams of ranked standings, from the
/// prize tables in the series' folder. A table without a scale pays nothing. Gives what the operator has to know.
QStringList repartirPremis(
    Standings& standings, const common::RegistreCursa& divided, common::RaceKind kind, const QString& seriesFolder);

}
