#pragma once
#include "common/series/registre_challenge.h"

#include <functional>

/// The settings of a challenge or stage race in its folder, the one above its races' folders.
namespace common {

class Race;

/// Blanks and zeros where nothing has been set yet.
RegistreChallenge readSeriesRecord(const QString& folder);

/// Reads them afresh, lets `change` set what it is about, and stores them when they differ.
void changeSeriesRecord(const QString& folder, const std::function<void(RegistreChallenge&)>& change);

/// A stage race, or a challenge by time: its general adds up times, bonuses and penalties.
bool isOfSeriesByTime(const Race& race);

}
