#pragma once
#include "mtb/race/shortest_lap.h"

/// When a pass was, and what lies between two of them.
namespace mtb {

/// When the rider came, to the hundredth, as the free place of a pass holds it: his own time, also within a pack.
QString markOf(common::RaceTime time);
std::optional<common::RaceTime> ownTimeOf(const DadesPas& pass);

/// The clock was started anew since. Until the right start is typed the pass keeps its time by the former one, which
/// says nothing beside those of new passes; its mark follows the clock.
bool isOfFormerStart(const DadesPas& pass);

/// On the race clock; of a pass for which no time was taken, when the key or the chip came.
std::optional<common::RaceTime> seenAt(const DadesPas& pass);

/// Also within a second, as far as their marks tell.
bool cameLater(const DadesPas& pass, const DadesPas& other);

/// Only a few seconds lie between: nobody rides a lap in them, so the bib was typed or read twice.
bool isSameCrossing(std::optional<common::RaceTime> time, const DadesPas& earlier);
/// Nobody comes round a course sooner; a chip that stays on the mat is read again and again.
constexpr common::RaceTime longestOnMat = common::RaceTime::ofSeconds(20);
bool isOnMatSince(std::optional<common::RaceTime> time, const DadesPas& earlier);
/// Less than the shortest lap has gone by since that pass.
bool isTooSoon(const ShortestLap& shortest, std::optional<common::RaceTime> time, const DadesPas& earlier);

/// "mm:ss" behind the lap's reference pass. There is no room for hours: an hour and two minutes are "62:00".
QString gapText(const DadesPas& pass, const DadesPas* reference);

}
