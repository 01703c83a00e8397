#pragma once
#include "mtb/race/shortest_lap.h"

/// Which of the passes are laps, and with which of them a rider has finished.
namespace mtb {

class LapRace;

/// A pass with which a rider has ended a lap.
struct RiddenLap {
    const DadesPas* pass;
    std::optional<common::RaceTime> seen; ///< as `seenAt` says
    int list = 0; ///< in which it stands
    int lap = 0; ///< of the race; where one list holds several laps, that of its head
    int order = 0; ///< in which the laps of all riders were ended
    bool isFinish = false; ///< he has all his laps then, or has ended the last leg, or his group's winner has come in
    bool mayBeFinish = false; ///< the same, or he passed so shortly ahead of the winner that he may have been behind
    bool isDoubtful = false; ///< of a triathlon: perhaps it is not his finish
    bool lacksTaking = false; ///< of a triathlon: he was missed at one, has given up, or may be home by now
};

/// Those of one rider, in their order.
using RiddenLaps = std::vector<RiddenLap>;
/// Those of all riders. They point into the book.
using LapsByBib = QHash<int, RiddenLaps>;

/// The last lap that anybody has to ride; 0 when no laps are set.
int lastLapOfRace(const std::vector<Rider>& riders, const TimedRace& timed);

/// How many takings of a triathlon were dropped when riders had passed at them, so that the finish alone counts: each
/// has a list of its own.
int takingsDropped(const LapBook& book, const TimedRace& timed);

/// A race that has been shortened on the way ends where it now ends: what a rider rode on after that is not among them.
/// A repeated read is a lap too when it lies as far as a lap behind his last one and ahead of his next: whoever is
/// faster than the lists are opened stands in one of them twice. In the lap in work it is none while the official, who
/// was asked, has opened no other. `now` is what the clock of the race reads: in a triathlon whoever lacks a leg may
/// still be on his way. Without a time the race is over.
LapsByBib riddenLaps(const RaceSoFar& race, std::optional<common::RaceTime> now = {});
/// The same where the shortest lap is that of another number of laps.
LapsByBib riddenLaps(const RaceSoFar& race, const ShortestLap& shortest, std::optional<common::RaceTime> now = {});

LapsByBib riddenLaps(const LapRace& race, std::optional<common::RaceTime> now);
/// At this moment.
LapsByBib riddenLaps(const LapRace& race);

/// On another day the clock goes through the same hours again. That of a chip reader may be a little ahead of it.
bool isOfAnotherDay(common::RaceTime now, const LapsByBib& byBib);

/// Which of his laps the rider has ended with that pass, from 1; 0 for none.
int lapEndedWith(const DadesPas& pass, const LapsByBib& byBib);

/// True when a rider who had all his laps passes again a whole lap later.
bool isLapBehindFinish(const LapRace& race, const DadesPas& pass);

}
