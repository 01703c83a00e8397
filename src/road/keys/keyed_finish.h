#pragma once
#include "road/keys/key.h"

#include <functional>

/// Officials key finishes without looking up: bib, laps lost, time and its hundredths, each with Enter. One slip
/// changes what the keys behind it mean. So all keys since the last certain finish are read together, in every way in
/// which they may have been meant, and those ways count that need the fewest slips.
namespace road {

/// How finishes are keyed in this race, and who may come in.
struct FinishForm {
    enum class Laps {
        usual,
        doubtful, ///< hardly anybody loses so many, and somebody has that bib
        ridden, ///< all that there are
        impossible,
    };

    bool hasLaps = false; ///< who has lost none needs only a time
    bool hasHundredths = false;
    std::function<bool(int dorsal)> isOnTheRoad;
    std::function<Laps(int laps, int dorsal)> lapsLost;
};

/// "01:34:1149" is a time and what was keyed behind it, "49013411" a bib and his time where no laps are asked for.
Keys apart(const Key& key, const FinishForm& form);

/// The keys of one rider, by their places among all.
struct KeyedFinish {
    enum class Next { laps, time, hundredths, bib };

    size_t bib;
    std::optional<size_t> laps = {};
    std::optional<size_t> time = {};
    Next next = Next::time; ///< what is still to be keyed
    bool isClear = true; ///< somebody may come in with this bib, and his laps and time are known
    bool isSplit = false; ///< Enter was struck in the middle of the bib

    bool hasTime() const { return next == Next::hundredths || next == Next::bib; }
    bool operator==(const KeyedFinish&) const = default;
};

/// What has reached nobody.
struct LeftOut {
    size_t bib;
    QStringList keyed = {}; ///< behind it
    QString time = {}; ///< as far as one can read it
    bool isTimeDoubtful = false; ///< it was keyed, but not as a time alone, or the next one had that of those before
};

/// "1" and "7" may have been 17, with Enter struck in its middle.
struct SplitBib {
    int dorsal;
    QStringList time = {}; ///< where one was keyed
};

struct Reading {
    KeyedFinish last;
    bool isCertain = false; ///< it is whole, and the keys mean it however they are read
    bool isOpen = false; ///< the boxes await its rest
    std::vector<LeftOut> leftOut = {};
    std::vector<SplitBib> splitBibs = {};
};

/// The first key is no Enter. Unless the official `goesOn` with these keys, whoever lacks laps or time is left out too.
Reading read(const Keys& keys, const FinishForm& form, bool goesOn = true);

}
