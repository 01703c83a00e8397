#pragma once
#include "challenge/standings/standings.h"

#include <functional>

/// How the database holds results race by race: one text for each kind of value, with a slot of fixed width for each
/// race and an empty one behind the last. Only `stored_standings.cpp` uses this.
namespace challenge {

/// A column whose value is worked out from a row; `read` puts it back, where it holds anything of its own.
template <class Row>
struct WorkedColumn {
    const char* name;
    std::function<platform::Value(const Row&)> write;
    std::function<void(const QString&, Row&)> read = {};
};

/// Those that this kind of series keeps. They refer to `standings`.
std::vector<WorkedColumn<RiderStanding>> workedRiderColumns(const Standings& standings);
std::vector<WorkedColumn<TeamStanding>> workedTeamColumns(const Standings& standings);

inline constexpr int timeWidth = 8;

/// In `TipoCursa`: with priority or not, and a small letter for a race that counts without its finish.
QChar letterOf(const CountedRace& race);
void takeLetter(QChar letter, CountedRace& race);

/// With zeros in front, and behind them the sign of a negative number. Of one that is too wide the highest that fits.
void appendNumber(QString& text, double number, int width);
void appendTime(QString& text, common::RaceTime time);

/// Races count from 0; empty beyond the end of the text.
QStringView slotOf(const QString& history, qsizetype race, int width);
double numberIn(QStringView slot);
common::RaceTime timeIn(QStringView slot);

}
