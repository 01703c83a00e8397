#pragma once
#include "common/values/times.h"
#include "racedata/ranking/special.h"

#include <algorithm>
#include <array>

/// What one race of a series brought a rider or a team.
namespace challenge {

/// Each is the letter that rider sheets print and the column `tipoclas` holds.
enum class Outcome : char16_t {
    absent = u'0', ///< not on the race's list
    classified = u'C',
    notArrived = u'A',
    withdrawn = u'R',
    outsideLimit = u'F',
};

/// Among whom points and places are given.
enum class Strand { general, category, lapGroup };

struct Score {
    double points = 0;
    int place = 0; ///< 0 without one

    bool operator==(const Score&) const = default;
};

/// In one of the classifications that are won at passes.
struct PassScore {
    int points = 0;
    /// First, second and third places; in the mountains first places by climb, the hardest first.
    std::array<int, 5> places = {};
    /// The higher, the later the last pass with points and the more it brought; 0 without points.
    int lastPass = 0;

    bool operator==(const PassScore&) const = default;
};

/// How many of `PassScore::places` are in use.
constexpr int placeCountersOf(racedata::Special kind)
{
    return kind == racedata::Special::muntanya ? 5 : 3;
}

/// Of `PassScore::lastPass`: the pass and two digits of points, in the mountains behind the climb.
constexpr int lastPassDigitsOf(racedata::Special kind)
{
    return kind == racedata::Special::muntanya ? 4 : 3;
}

struct RiderResult {
    Outcome outcome = Outcome::absent;
    int numCursa = 0; ///< the course of an event with several, 0 none
    int group = 0; ///< by whose distance he rode; only while totals are worked out, else 0
    std::array<Score, 3> scores; ///< see `in`
    common::RaceTime time; ///< whole seconds
    int thousandths = 0; ///< beside the time: they only break ties
    common::RaceTime bonus;
    common::RaceTime penalty;
    double placeValue = 0; ///< the place, or the mean of those shared; without one the number of riders
    double regularity = 0;
    double prizeTenths = 0; ///< ten times the prizes won in the race
    std::array<PassScore, 5> passes; ///< see `at`

    Score& in(Strand strand) { return scores[size_t(strand)]; }
    const Score& in(Strand strand) const { return scores[size_t(strand)]; }
    /// In any strand.
    bool hasPoints() const
    {
        return std::ranges::any_of(scores, [](const Score& score) { return score.points != 0; });
    }
    bool isPlaced() const
    {
        return hasPoints() || std::ranges::any_of(scores, [](const Score& score) { return score.place > 0; });
    }
    /// Not for the regularity, which has no passes.
    PassScore& at(racedata::Special kind) { return passes.at(size_t(kind) - 1); }
    const PassScore& at(racedata::Special kind) const { return passes.at(size_t(kind) - 1); }

    bool operator==(const RiderResult&) const = default;
};

struct TeamResult {
    double points = 0; ///< below 0 for a team that came with too few riders
    double additionalPoints = 0; ///< already among the points
    int place = 0; ///< 0 without one
    common::RaceTime time; ///< whole seconds, 0 without one
    int thousandths = 0;
    double placeValue = 0; ///< sum of its riders' places; without one the number of teams
    int riders = 0; ///< entered

    /// With enough riders, and at least one.
    bool hasCome(int fewest) const { return riders >= std::max(fewest, 1); }
    bool operator==(const TeamResult&) const = default;
};

}
