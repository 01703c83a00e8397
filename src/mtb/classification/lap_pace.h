#pragma once
#include "mtb/classification/ridden_laps.h"

#include <map>

namespace mtb {

/// A quarter of all laps are faster: one wrong bib does not make it short.
common::RaceTime fastOf(std::vector<common::RaceTime> laps);

/// How long a lap takes, which tells the end of one from a read too many.
class LapPace {
public:
    explicit LapPace(const RaceSoFar& race);

    /// `ridden` are the rider's laps until then. Who only rolls back over the mat, or whose bib was typed for another
    /// one, is there in less than two thirds of a fast lap, or passes again as soon; or he would have ridden a fifth
    /// faster than he ever has, his first lap aside.
    bool isFurtherLap(const DadesPas& read, int list, const RiddenLaps& ridden, const ShortestLap& shortest) const;

    /// In how many laps ahead of that list nobody was recorded. A list is empty, too, when the wrong pass that had
    /// opened it was deleted; but then the riders are in the next one a single lap later.
    int lapsUnrecordedUntil(int list) const;

    /// Two thirds of a fast lap at least.
    bool isLap(common::RaceTime taken) const;
    bool isLapBetween(const DadesPas& earlier, const DadesPas& later) const;
    /// Not said of passes without a time.
    bool isLessThanLapBetween(const DadesPas& earlier, const DadesPas& later) const;

    /// The lists hold all his laps, and nothing else: who has given up may be read at the mat again and again.
    bool hasRiddenAll(int dorsal, int due) const;
    /// With this pass, behind which he was not read again: that could be his finish, and this one a bib typed wrong.
    bool hasSurelyFinished(const DadesPas& pass, int due) const;

    common::RaceTime fastLap() const { return fastLap_; }
    /// From the start to the line: a loop ahead of the laps, perhaps.
    common::RaceTime fastFirstLap() const { return fastFirstLap_; }

private:
    /// His own, or that of the others where it is faster: one of his passes may be missing. His first one may be
    /// shorter or longer than the others.
    common::RaceTime fastLapOf(const RiddenLaps& ridden) const;
    /// When the bib was read next, in the lists behind that one.
    std::optional<common::RaceTime> nextSeen(int list, const DadesPas& read) const;

    struct Gap {
        int emptyLists = 0;
        common::RaceTime lap; ///< how long the fastest one took, if each of the lists stands for one
    };
    /// What the lists hold of a bib.
    struct Ridden {
        void add(const DadesPas& pass, std::optional<common::RaceTime> time);

        const DadesPas* lastRead = nullptr; ///< counted or not
        int laps = 0;
        std::optional<common::RaceTime> seen; ///< at the last of them
        common::RaceTime shortest = common::wholeDay; ///< between two of them
    };

    const RaceSoFar race_;
    QHash<int, Ridden> ridden_;
    std::map<int, Gap> behindEmptyLists_; ///< by the next list that holds anybody
    common::RaceTime fastLap_, fastFirstLap_;
};

}
