#pragma once
#include "common/values/times.h"
#include "track/tournament/formats.h"

#include <map>

/// One round of a tournament in memory: from a ranking to its pairings, and from its results to the marks by which the
/// riders are ranked for the next one.
namespace track {

/// Bib 0 is nobody.
struct Seed {
    int dorsal = 0;
    QString name;
    bool operator==(const Seed&) const = default;
};

/// Rider A is 0 and rider B is 1.
using Side = size_t;

/// Two riders: best of three in a sprint, one timed ride in a pursuit.
struct Match {
    static constexpr size_t decider = 2;

    std::array<Seed, 2> riders;
    std::array<std::optional<Side>, 3> races = {}; ///< who won each
    std::array<std::optional<common::RaceTime>, 2> times = {};
    std::optional<Side> faster = {}; ///< of a pursuit: by the times, or as the official has ticked

    bool isLevel() const { return races[0] && races[1] && races[0] != races[1]; }
    bool canRide(size_t race) const { return race == 0 || (race == 1 ? races[0].has_value() : isLevel()); }
    /// Who leads, so that one race can settle a match. A rider without an opponent has won.
    std::optional<Side> winner() const;
    /// His bib; "X" at one race each, empty before the first.
    QString winnerText() const;

    /// A click on a ticked box gives the race to the other rider. A change of the first two races undoes the decider.
    void tick(size_t race, Side side);
    /// Of riders with equal times the official ticks the winner, who stays while they are equal.
    void setTime(Side side, std::optional<common::RaceTime> time);
};

/// A line of a heat: one of its riders and, independent of him, the bib that finished in this line's place.
struct HeatLine {
    Seed rider;
    int finisher = 0;
};

using Times = std::map<int, std::optional<common::RaceTime>>; ///< by bib

struct Round {
    RoundPlan plan;
    std::vector<Match> matches = {};
    std::vector<HeatLine> lines = {}; ///< heat after heat; the last heats may be short

    /// The lines of a heat, which count from 0, as [first, end).
    std::pair<size_t, size_t> linesOf(int heat) const;
    /// Why this bib cannot be the finisher of this line; empty when it can.
    QString faultOfFinisher(size_t line, int dorsal) const;
    /// All who ride, in the order of the panel, with 0 for an empty place.
    std::vector<int> bibs() const;
    bool hasRiders() const;
    bool hasResults() const;
    /// In a heat.
    bool hasFinished(int dorsal) const;
    /// Of a pursuit.
    Times times() const;
    /// Who is not among them has none.
    void setTimes(const Times& times);
};

/// The first against the last; in finals 1-2 and 3-4. With an odd number the middle seed rides alone.
std::vector<Match> muntaPanellDuels(const RoundPlan& plan, std::vector<Seed> ranking);
/// No more than `mostLines` lines; what the ranking cannot fill stays empty.
std::vector<HeatLine> muntaSeries(const Heats& heats, const std::vector<Seed>& ranking, size_t mostLines);

/// What the round gives each bib; all others get 0. `ranking` is the one from which the round was built.
/// `overAllHeats`: the places of the second heat follow those of the first, as in a keirin final.
std::map<int, int> marksOf(const Round& round, const std::vector<Seed>& ranking, bool overAllHeats);

/// Whether the round, from 1, has been closed with this rider.
bool hasMarkOf(int round, const QString& marks);
/// Whether any round has given him something.
bool hasSuccess(const QString& marks);
/// A rider's marks as they were before this round, from 1: two digits for each round, the newest first.
QString marksBefore(int round, const QString& marks);
/// With this round's mark in front, in the place of one that it has given before.
QString marksAfter(int round, const QString& marks, int mark);

}
