#pragma once
#include "common/race/race.h"
#include "racedata/arrivals/arrivals.h"
#include "setup/race/time_limit.h"

namespace road {

/// The time limit of each race in an `ArrivalBook`: how much longer than its winner one may take, and who came too
/// late.
class ArrivalLimits {
public:
    using Arrivals = racedata::Arrivals;

    ArrivalLimits(const common::Race& event, bool countsBonuses);
    /// As it is set up now; `kind` is that of the race in work.
    void read(const common::RaceKind& kind);

    /// Nothing in races without a time limit; 0 is the whole event.
    std::optional<double> percentOf(int race) const { return percents_.ofRace(race); }
    bool haveRacesDifferentOnes() const { return percents_.haveDifferentOnes(); }
    /// Of that race where it is classified by itself, else of the event.
    void set(int race, double percent);

    /// The first of the classification, with the total that he has there.
    std::optional<racedata::Finisher> winnerOf(const Arrivals& race) const;
    /// From it the limit is reckoned.
    std::optional<common::RaceTime> totalOfWinner(const Arrivals& race) const;
    std::optional<common::RaceTime> limitOf(const Arrivals& race) const;
    /// What is held against the limit: with penalties, and stretched to the whole distance for who was lapped.
    std::optional<common::RaceTime> totalOf(const racedata::Finisher& rider, const Arrivals& race) const;
    /// Who came too late is marked so, and nobody else.
    void judge(Arrivals& race) const;

private:
    racedata::TotalRules totalsOf(const Arrivals& race) const;

    const common::Race& event_;
    common::RaceKind kind_;
    bool countsBonuses_; ///< in the riders' total times, and penalties too
    setup::TimeLimits percents_;
};

}
