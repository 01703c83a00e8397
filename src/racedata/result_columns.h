#pragma once
#include <QStringList>

/// What a rider's result consists of. Whoever clears, keeps or gives back results takes the columns from here.
namespace racedata {

enum class ResultOf {
    arrival, ///< goes when his arrival is deleted
    laps, ///< is worked out by the console of a lap race
    splits, ///< his passes at the points on the way
    secondRun,
    bonuses, ///< and his penalty
};
QStringList resultColumns(ResultOf part);

/// Those of all parts, and what is in none.
QStringList resultColumns();

}
