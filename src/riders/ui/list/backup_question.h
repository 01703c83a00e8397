#pragma once
#include "riders/rider_table.h"

namespace riders {

/// Before a backup replaces the table: names whom it lacks, and who would lose his finish.
bool agreesToRestore(QWidget* window, const RiderTable& table, const QString& backup, const platform::Text& warning);

}
