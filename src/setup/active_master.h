#pragma once
#include "common/race.h"

/// Riders are looked up in the master that is active for their race. Its name stands in
/// "seleccionMaster.txt" of the race's folder.
namespace setup {

/// The one chosen, which need not be among those offered; else the one that such a race has.
QString carregaMaster(const common::Race& race);
void desaMaster(const common::Race& race, const QString& master);

QStringList mastersOffered(const common::Race& race);

}
