#pragma once
#include "racedata/conditions.h"
#include "racedata/rider.h"

namespace racedata {

/// How the riders who share a bib are named together.
enum class SharedNames {
    inOneColumn, ///< "(VIDAL,O)(ROCA,M)"
    asSegments, ///< 48 characters for each, from which a listing makes lines: bib, leg, UCI code, name, category
};

/// `riders` are those of one bib, in the order of their legs.
QString ajuntaNomsDorsal(const std::vector<Rider>& riders, SharedNames form = SharedNames::inOneColumn);

/// The column `noms` of a table of riders, for the lists that show a bib in one row. Only of these `riders`, as several
/// races of an event may have the same bibs.
void esborraNoms(platform::Transaction& transaction, const QString& table, const Condition& riders = {});
void posaNomsDorsal(platform::Transaction& transaction, const QString& table,
    const std::vector<std::pair<int, QString>>& namesByBib, const Condition& riders = {});

}
