#pragma once
#include "mtb/classification/ridden_laps.h"

#include <map>

/// What their times tell of riders who may have been missed once, or whose bib may have been typed for another.
namespace mtb {

/// A rider's start, and the ends of his laps.
struct Course {
    using Start = std::pair<int, common::RaceTime>; ///< group and offset

    int dorsal;
    int group;
    size_t due; ///< laps
    bool hasFinished;
    bool leads; ///< at the end of his last lap, whatever pass is missing
    std::vector<common::RaceTime> times;
    std::vector<double> paces = {}; ///< of each lap: 1 where he is as fast as the fast ones of his group

    size_t laps() const { return times.size() - 1; }
    /// A category that starts later than others of its group has a winner of its own.
    Start start() const { return {group, times.front()}; }
    common::RaceTime taken(size_t lap) const { return times[lap + 1] - times[lap]; }
};

/// How fast everybody rides who has a time for each of his laps.
class RiderPaces {
public:
    RiderPaces(const LapRace& race, const LapsByBib& byBib);

    const std::vector<Course>& courses() const { return courses_; }

    /// He cannot have ridden that lap, the first being 0, so fast.
    bool isTooShort(const Course& course, size_t lap) const;
    /// He lacks a lap, and has needed as long for this one as for two. Of whoever leads it is the longest one.
    bool mayBeTwoLaps(const Course& course, size_t lap) const;
    /// When he would have ended that lap if it is several: after a usual one of his, half-way at the latest. Whoever
    /// was missed twice running still lacks the second lap then.
    common::RaceTime likelyEnd(const Course& course, size_t lap) const;
    /// For a rider who has finished: when the first of those who had started with him did.
    std::optional<common::RaceTime> endOfRace(const Course& course) const;
    /// Somebody may have ended a lap at that time without a pass of his own.
    bool isPassMissing(common::RaceTime time) const;

private:
    using Laps = std::pair<int, bool>; ///< of a group, the first or the others: that one may be shorter or longer

    /// Measured by his group, nobody is a fifth faster than in each of his other laps. 0 as long as he has no other
    /// lap.
    common::RaceTime shortestLap(const Course& course, size_t lap) const;
    bool lacksPass(const Course& course, common::RaceTime time) const;
    /// His next pass, at that time, would have been his last.
    bool lacksFinish(const Course& course, common::RaceTime time) const;
    double fast(const Course& course, size_t lap) const;

    std::vector<Course> courses_;
    std::map<Laps, common::RaceTime> fast_;
    std::map<int, common::RaceTime> further_; ///< of each group: a fast lap behind the first one
    std::map<Course::Start, common::RaceTime> firstHome_;
};

}
