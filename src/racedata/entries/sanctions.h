#pragma once
#include "racedata/conditions.h"

#include <QDate>

/// Riders who may not start for a while. The masters keep the last day in `hora`, "dd/mm/yyyy"; "00:00:0000" is none.
namespace racedata {

/// Nothing without a sanction.
std::optional<QDate> fiSancio(const QString& hora);
/// Sets the last day of a sanction, or lifts it.
void posaSancio(
    platform::Transaction& transaction, const QString& table, const Condition& riders, std::optional<QDate> end);

}
