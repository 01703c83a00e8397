#pragma once
#include "mtb/classification/lap_pace.h"
#include "mtb/passes/pass_registration.h"

namespace mtb {

/// In which lap somebody was missed whom another timekeeper has seen: his time lies between the rider's other passes,
/// whatever lap is viewed.
class MissedLaps {
public:
    explicit MissedLaps(const LapRace& race);

    /// Those of that list are by the clock of this race. Where it has missed most riders for whole laps, its own times
    /// do not tell how long a lap takes.
    void learnPaceFrom(const std::vector<Sighting>& theirs);

    /// All laps that the race has had until then.
    const LapPasses& ridden() const { return ridden_; }

    /// A whole lap lies between the time that is given and each pass of the rider, who still lacks one. So it does for
    /// whoever has none.
    bool has(const Sighting& seen) const;

    /// That list may be as far from the passes here because it tells another lap, and not by its clock.
    bool mayBeLap(common::RaceTime gap, const std::vector<Sighting>& theirs) const;

    /// The list that was in work then, unless he stands in it with another lap.
    int listOf(const Sighting& seen) const;
    /// He has got that pass.
    void fill(const Sighting& seen, int list);
    /// It is a lap that the race has had until then, or that was filled.
    bool knows(const DadesPas& pass) const;

private:
    common::RaceTime sinceStart(int dorsal, common::RaceTime seen) const;
    bool isLap(common::RaceTime taken) const;
    int listInWorkAt(common::RaceTime time) const;

    struct Lap {
        common::RaceTime seen;
        int list;
    };
    const LapRace& race_;
    const LapPace pace_;
    common::RaceTime fastLap_;
    LapPasses ridden_;
    QHash<int, std::vector<Lap>> laps_; ///< by bib, with those that were filled
};

}
