#pragma once
#include "platform/text/text.h"
#include "racedata/ranking/arrivals.h"

namespace road {

/// Why a bib, carried by these riders, cannot be entered; nothing when it can. Whether it has arrived already is
/// for the official to say.
const platform::Text* faultOfBib(const racedata::Arrivals::Rows& riders);

/// "El dorsal 57 no està inscrit."
QString aboutBib(int dorsal, const platform::Text& what);

}
