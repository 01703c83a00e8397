#pragma once
#include "common/values/refusals.h"
#include "road/arrivals/entered_riders.h"
#include "road/keys/typed_time.h"

namespace road {

/// Somebody who is being entered at the finish: where he stands among the others, and whose time he has unless another
/// one is typed for him.
class Newcomer {
public:
    using Arrivals = racedata::Arrivals;
    using Row = Arrivals::Row;

    struct Entry {
        int before; ///< id of the arrival in front of whom he is inserted; 0 where he comes in now
        bool hasTime; ///< of his own
        bool isTied; ///< with the one ahead
    };

    Newcomer(const ArrivalBook& book, const EnteredRiders& entered, const Entry& entry, int dorsal);

    /// Though bibs are keyed alone: there is nobody whose time he can be given.
    bool needsOwnTime() const;
    /// Groups cross the line together, whatever races of the event they are in. The winner of one who comes in alone
    /// has a time of his own.
    bool isAlone() const;
    /// What the box for his time shows until another one is typed.
    QString proposedTime() const;
    /// Where his bib is all that is keyed.
    racedata::Finish likeTheLast(int laps) const;

    /// Whoever of his race stands behind him, if he is put in between; see ArrivalList::behindPlace.
    Arrivals::Rows behindHim() const;

    TypedTime understood(std::optional<common::RaceTime> typed, ShownTime shown) const;
    /// Why it is not likely; nothing when it is.
    const platform::Text* doubtAbout(const TypedTime& time) const;
    /// Whoever is keyed late ends up behind those with his time, or behind everybody where the arrival ranks, unless he
    /// is put in between.
    QString remarkOnPlace(const TypedTime& time) const;
    /// What may be wrong with a time that he was given, and not typed.
    QString remarkOnGivenTime(int laps) const;
    /// With whoever has come in before him and has a later time than he is given; or an earlier one, if the time that
    /// he is given may have been typed too late. Either is wrong, and with his that of all who follow him.
    std::optional<common::Refusals::Contradiction> contradiction() const;

private:
    const Arrivals& race() const { return book_.raceOf(dorsal_); }
    bool isInserted() const { return entry_.before != 0; }
    /// An arrival that this one replaces.
    bool isHimself(const Row& other) const { return other->dorsal == dorsal_; }
    bool isOnHisClock(const Row& other) const { return entered_.haveOneClock(dorsal_, other->dorsal); }
    NeighbourTimes neighbourTimes() const;
    /// Whose time he is given, unless he has another.
    Row neighbour() const;
    /// Who else may have crossed with him.
    Row secondNeighbour() const;
    /// Whose time he has if he did not come in with `neighbour`; nobody where that is plain.
    Row otherNeighbour() const;
    std::optional<common::RaceTime> timeWith(const Row& other) const { return timeBeside(race(), *rider_, *other); }
    /// Whoever is put in between two groups has the time of one of them. So has whoever comes in first behind somebody
    /// who was entered late, or after the entry of a whole event was opened again.
    QString remarkOnNeighbours() const;
    /// Everybody has laps of his own. Of a bunch that was lapped they are still to be typed.
    QString remarkOnLaps(int laps) const;

    const ArrivalBook& book_;
    const EnteredRiders& entered_;
    Entry entry_;
    int dorsal_;
    Row lastToArrive_; ///< nobody where he is inserted
    Row rider_; ///< nobody for a bib that nobody carries
};

}
