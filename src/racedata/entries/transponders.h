#pragma once
#include "racedata/conditions.h"

#include <QDate>

/// Riders' timing chips: who wears which, and until when it is valid. `caducitat` is a text
/// "yyyy-mm-dd", `pasat` "S" while it is valid and "N" afterwards.
namespace racedata {

/// A chip that is not active, and one without a known end.
inline const QString inactiveTransponder = "2017-01-01";
inline const QString transponderWithoutEnd = "2117-01-01";

/// What people and lists write of a chip's end, as `caducitat` holds it: "31/12/26", "2026-12-31", "true", or the
/// number of the day that a workbook makes of a date.
std::optional<QString> endOfTransponder(const QString& written);

/// Gives these riders the chip; whoever wore another one loses the end of that. The number of riders.
int posaTransponder(
    platform::Transaction& transaction, const QString& table, const QString& nTransponder, const Condition& riders);

/// `end` as `caducitat` holds it; the number of riders with this chip.
int posaCaducitatTransponder(
    platform::Transaction& transaction, const QString& table, const QString& nTransponder, const QString& end);

/// Sets `pasat` of all riders as it is on the day of the race. A chip that ends that day keeps its mark.
void actualitzaValidesaTransponders(platform::Transaction& transaction, const QString& table, QDate day);

}
