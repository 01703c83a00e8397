#pragma once
#include "platform/text/text.h"
#include "racedata/arrivals/arrivals.h"

#include <vector>

/// What the arrivals around a rider say about his time, where one clock has timed them all.
namespace road {

std::optional<common::RaceTime> timeOf(const racedata::Arrivals::Row& rider);

struct Crossing {
    racedata::Arrivals::Row rider;
    common::RaceTime at; ///< by the clock
    const racedata::Arrivals* race;
};

/// Of those who have a time, in the order of arrival. Where all start apart, none.
std::vector<Crossing> crossingsOf(const racedata::Arrivals& race);

/// Who crossed the line last, of riders in the order in which they were entered; nobody of none. Somebody may stand
/// behind him who was entered late, or whose time was put right. But where others have come in there one after the
/// other, his own time was typed too late, and theirs count.
racedata::Arrivals::Row lastToCross(std::vector<Crossing> crossings);
/// Where all start apart, who was entered last; nobody as long as none has arrived.
racedata::Arrivals::Row lastToCross(const racedata::Arrivals& race);

/// Whose time is the latest, though it may have been typed too late; nobody of none.
racedata::Arrivals::Row latestOf(const std::vector<Crossing>& crossings);
/// Only one group stands behind the latest time, and fits right behind those who were there before: either that time
/// was typed too late, or the group was forgotten. Who was forgotten in one of the groups ahead has its time.
bool mayLatestBeWrong(const std::vector<Crossing>& crossings);

/// Whose time those have who stand at the end, whatever others have; nobody as long as none has arrived.
racedata::Arrivals::Row firstOfLastGroup(const std::vector<Crossing>& crossings);
racedata::Arrivals::Row firstOfLastGroup(const racedata::Arrivals& race);

/// Where somebody stands among the others of his race, or is put: when those around him crossed, by the clock. Where
/// all start apart, nothing follows from it.
struct NeighbourTimes {
    std::optional<common::RaceTime> ahead;
    std::optional<common::RaceTime> behind;
    bool isNext = false; ///< he comes in now
    bool isHisPlace = false; ///< he stands there already

    /// In front of the arrival `before`, which may be himself; 0 behind everybody.
    static NeighbourTimes inFrontOf(const racedata::Arrivals& race, int before, int dorsal);
    /// Why nobody can have crossed there then; nothing when he can.
    const platform::Text* doubtAbout(std::optional<common::RaceTime> crossed) const;
};

/// What the list of his race shows of a rider who crossed the line together with `other`, of whatever race: once start
/// offsets have been taken off there, what he has ridden.
std::optional<common::RaceTime> timeBeside(
    const racedata::Arrivals& race, const racedata::Finisher& rider, const racedata::Finisher& other);

/// In the same second by the clock, whatever start they had.
bool crossedTogether(const racedata::Arrivals& race, const racedata::Finisher& one, const racedata::Finisher& other);

}
