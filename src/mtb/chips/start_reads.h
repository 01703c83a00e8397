#pragma once
#include "mtb/race/lap_race.h"

#include <map>

namespace mtb {

/// Tells the reads of riders who roll over the mat as they start from those of a first lap. They are told one by one;
/// those of earlier bursts are read from the race once.
class StartReads {
public:
    explicit StartReads(const LapRace& race)
        : race_(race)
    {
    }

    /// The next read, of a chip that may be nobody's yet. True while its rider is only starting.
    bool take(int dorsal, const QString& xip, common::RaceTime time);

private:
    struct Read {
        common::RaceTime time;
        int dorsal;
    };

    /// What the reads of those who start together say so far.
    class Starters {
    public:
        Starters(common::RaceTime start, common::RaceTime shortestLap);

        /// Of a read behind those that were added.
        bool isStarting(int dorsal, common::RaceTime time) const;
        bool isMatAtStart() const { return last_.has_value(); }
        void add(const Read& read);

    private:
        bool othersStart(common::RaceTime time) const;

        common::RaceTime start_;
        common::RaceTime shortestLap_;
        common::RaceTime allAreOff_; ///< unless a long field comes on without a gap
        std::optional<common::RaceTime> last_; ///< when somebody of it came for the first time
        QHash<int, common::RaceTime> seen_; ///< by bib
        QSet<int> riding_;
    };
    struct Start {
        Starters starters;
        std::vector<Read> reads; ///< in the order of their times
        size_t told = 0; ///< so many of them `starters` knows
        common::RaceTime until = {}; ///< they are earlier than this
    };

    common::RaceTime startOf(int dorsal) const;
    bool isSettingOff(int dorsal, common::RaceTime time) const;
    /// Where the mat lies at the start, whoever is registered only afterwards and comes there for the first time as a
    /// group sets off starts with it. `first` is when he was told of first.
    bool isStartingUnregistered(int dorsal, const QString& xip, common::RaceTime first, common::RaceTime time) const;
    std::vector<Read> stored(common::RaceTime start, common::RaceTime until) const;

    const LapRace& race_;
    std::map<common::RaceTime, Start> byStart_;
    QHash<QString, common::RaceTime> firstReads_; ///< of those who are told, by bib, or by a chip that is nobody's
    bool isMatAtStart_ = false; ///< somebody who is told was read there as he set off
};

}
