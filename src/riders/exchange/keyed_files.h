#pragma once
#include "riders/exchange/import.h"

/// The imports whose lines name a rider, a chip or a club by a number or a name, and say something about it.
namespace riders::imports {

/// Identity numbers of licence holders to be entered: alone, or with bib, club and sponsor, or size and payment.
extern const std::array<ImportFormat, 5> identityLists;
extern const ImportFormat preRegisteredList, preRegisteredCsv, sanctions;
/// The points of the four rankings; then UCI IDs by identity number, and the other way round.
extern const std::array<ImportFormat, 6> rankings;
extern const ImportFormat transpondersByBib, transpondersByIdentity, activeTransponders, transponderCredits;
/// By identity number or UCI ID; by identity number alone.
extern const std::array<ImportFormat, 2> startOrders;
extern const ImportFormat bibs, teamMarks, sponsorsOfClubs, scoringClubs, sponsorsAsClubs;

}
