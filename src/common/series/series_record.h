#pragma once
#include "common/series/registre_challenge.h"

#include <functional>
#include <map>

/// The settings of a challenge or stage race in its folder, the one above its races' folders.
namespace common {

class Race;

/// Blanks and zeros where nothing has been set yet.
RegistreChallenge readSeriesRecord(const QString& folder);

/// Reads them afresh, lets `change` set what it is about, and stores them when they differ.
void changeSeriesRecord(const QString& folder, const std::function<void(RegistreChallenge&)>& change);

/// All that standings are counted by: the settings, and the points, prizes and categories in files beside them.
struct SeriesRules {
    RegistreChallenge record;
    std::map<QString, QByteArray> files; ///< by name

    static SeriesRules read(const QString& folder);
    bool operator==(const SeriesRules&) const = default;
};

/// A stage race, or a challenge by time: its general adds up times, bonuses and penalties.
bool isOfSeriesByTime(const Race& race);

}
