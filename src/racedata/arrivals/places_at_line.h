#pragma once
#include "platform/tables/database.h"

#include <QHash>

namespace racedata {

/// In which order the riders of a whole event have crossed the line, whichever race they ride in: from 1 on, by id.
/// Nobody who was entered unseen by the other races is there; deleted riders are, as a copy of the list may bring them
/// back.
QHash<int, int> placesAtLine(const platform::Database& event);

}
