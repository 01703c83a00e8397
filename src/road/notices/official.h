#pragma once
#include "platform/text/text.h"
#include "racedata/arrivals/arrivals.h"

#include <functional>

namespace road {

/// Something that the official may overrule.
struct EntryDoubt {
    platform::Text text;
    QString shown; ///< with its values
    platform::Text title;
    bool needsChoice = false; ///< "no" changes something, too
};

/// The official in front of the entry.
struct Official {
    std::function<bool(const EntryDoubt&)> agrees;
    /// Corrects the registration of a rider.
    std::function<void(const racedata::Finisher&)> edits;
    /// He types the next riders under a question, and has not read it.
    std::function<bool()> typesOn = [] { return false; };
    /// Gives whoever has come back into a lap race the result of his laps.
    std::function<void()> countsLaps = [] {};

    /// That a time is right. `remarks` stand under the question.
    bool agreesToTime(const platform::Text& doubt, QStringList remarks) const;
};

}
