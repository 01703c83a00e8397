#pragma once
#include "riders/exchange/licence_holders.h"
#include "riders/exchange/pasting/pasted_riders.h"

#include <QHash>
#include <QSet>

/// Whom pasted rows would enter a second time.
namespace riders::imports {

/// The numbers of the rows whose riders are in the table already, where they have what the licence holders add to the
/// sheet. Who rides in several races of an event stands there for each.
QSet<int> listedRows(const platform::Database& database, const QString& table, const ImportLines& lines,
    const PastedRiders& riders, const LicenceHolders& holders);
/// The rows that stand above once more, and the number of that one. Namesakes differ in some column; where only first
/// names are known, they may differ in none.
QHash<int, int> repeatedRows(const ImportLines& lines, const PastedRiders& riders);

}
