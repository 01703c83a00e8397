#pragma once
#include "riders/exchange/import.h"

/// The imports whose lines are whole riders.
namespace riders::imports {

extern const ImportFormat registration; ///< of the regional federation
extern const ImportFormat textCopy; ///< as `textCopyColumns` writes it
extern const ImportFormat workbook; ///< the list as it went out, edited
extern const ImportFormat oldFile; ///< of the MS-DOS program: records, or lines of twenty values

/// The list of another race. As a new registration it resets all results; merged, it keeps them.
extern const ImportFormat otherRaceAsNew, otherRaceMerged;
extern const ImportFormat seriesMaster;
/// The marks of special classification 1 to 4, as another race has them.
extern const std::array<ImportFormat, 4> specialMarks;

}
