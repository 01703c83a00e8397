#pragma once
#include "common/race.h"

namespace riders {

/// The tables of a track meeting's events, each with the riders entered in it. None in other races.
QStringList eventTables(const common::Race& race);

}
