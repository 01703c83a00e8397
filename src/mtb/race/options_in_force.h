#pragma once
#include "mtb/race/lap_options.h"

namespace mtb {

/// The options by which a console times. They hold even while they could not be stored; and when another console of the
/// race stores others by which riders are ranked, these hold here too.
class OptionsInForce {
public:
    OptionsInForce() = default;
    /// Those that the race begins with.
    explicit OptionsInForce(const LapOptions& stored)
        : now_(stored)
        , stored_(stored)
    {
    }

    const LapOptions& now() const { return now_; }

    void choose(const LapOptions& options, const TimedRace& timed);
    void store(const common::Race& race, const TimedRace& timed);
    /// True when another console has stored others.
    bool catchUp(const common::Race& race, const TimedRace& timed);
    /// The race has other laps than it had.
    void followLaps(const TimedRace& former, const TimedRace& timed);

private:
    /// `options` in the place of those before: fitted where they give the race other lists.
    LapOptions replacing(const LapOptions& before, const LapOptions& options, const TimedRace& timed);
    /// As they count now that the race has one list, or several again: then what had been switched off is there again.
    LapOptions fittedToLists(const LapOptions& options, const TimedRace& timed);

    struct Fitted {
        LapOptions before, after;
    };

    LapOptions now_;
    LapOptions stored_; ///< without what is still to be stored
    std::optional<Fitted> fittedToOneList_; ///< when the race, which had several, got it
};

}
