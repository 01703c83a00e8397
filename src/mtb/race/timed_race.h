#pragma once
#include "racedata/laps/lap_files.h"
#include "racedata/laps/lap_setup.h"
#include "racedata/rider.h"

#include <QHash>

#include <map>

namespace mtb {

/// One of the races of an event as the console times it: who rides in it, how many laps, and where its passes lie. A
/// relay team rides in the race and in the group of its first leg.
struct TimedRace {
    /// What tells in which race a rider is.
    struct Entry {
        QString categoria;
        int numCursa = 0;
    };

    racedata::LapSetup setup; ///< of the whole event
    racedata::LapFiles files;
    common::RaceKind kind;
    bool repeatedCategories = false; ///< a category may stand in several groups; `numCursa` says in which a rider is
    std::vector<int> groups = {}; ///< the numbers of those that ride in it
    common::CategorySet categories = {};
    int laps = 0; ///< of the group that rides most; 0 when none are set
    bool hasPoints = false; ///< each list but the last is that of a point on the course, which all pass once
    bool countsBonuses = true; ///< in the riders' total times, and penalties too
    std::map<int, Entry> entriesOfTeams = {}; ///< by id, of those whose team has another one than they

    /// A number that the event has not gives its first race.
    static TimedRace of(const common::Race& race, const racedata::LapSetup& setup, int number);

    int number() const { return files.race(); }
    bool isSplit() const { return setup.races > 1; }
    /// In schools and kids' events, whatever type the event has just now.
    bool hasOwnType() const;
    bool has(const racedata::Rider& rider) const;
    /// The number of the race in which he rides, this one or another; 0 when his category stands in none.
    int raceOf(const racedata::Rider& rider) const;
    /// 0 for a rider whose category stands in none.
    int groupOf(const racedata::Rider& rider) const;
    /// They ride laps of their own, or the same categories, and have no common winner.
    bool areGroupsApart() const;
    /// A rider of no group rides the laps of the race.
    int lapsDue(const racedata::Rider& rider) const { return rider.nVoltes > 0 ? rider.nVoltes : laps; }

    /// A triathlon whose time is also taken behind each change. A duathlon has three legs too, as it runs twice.
    bool timesChanges() const;

    bool isRelay() const;
    /// How many legs lie between this lap and the one that the rider's letter in `copa` gives him; 0 unless it is a
    /// relay. Whoever of his team is nearest rides the lap, so that no team is lost for want of a member.
    int legsFrom(const racedata::Rider& rider, int lap) const;

private:
    Entry entryOf(const racedata::Rider& rider) const;
};

/// Who rides a lap: everybody, but of each relay team one member.
class RidersOfLap {
public:
    RidersOfLap(const std::vector<racedata::Rider>& riders, const TimedRace& timed, int lap);
    bool has(const racedata::Rider& rider) const { return !isRelay_ || byBib_.value(rider.dorsal).id == rider.id; }

private:
    struct Member {
        int legs = 0;
        int id = 0;
        auto operator<=>(const Member&) const = default;
    };
    bool isRelay_;
    QHash<int, Member> byBib_;
};

}
