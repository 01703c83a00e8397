#pragma once
#include "mtb/passes/pass_times.h"
#include "mtb/race/lap_race.h"

namespace mtb {

/// Somebody has crossed the line, as the keyboard, a file, a chip reader or another computer tells it. Times are those
/// of the race clock; without any, the clock is read.
struct Sighting {
    int dorsal = 0; ///< 0 when it is not known: the pass keeps the place and the time
    std::optional<common::RaceTime> read = {}; ///< when the key or the chip came
    std::optional<common::RaceTime> given = {}; ///< stated with the bib, and never changed
    QString chip = {}; ///< the code of a chip that no rider has
    bool isOfMat = false; ///< which reads a chip for as long as it lies there
};

/// The one entry of all passes. A pass is on the disk when the views hear of it; after a Failure nothing has changed.
class PassRegistration {
public:
    /// The rider has passed already in this lap, at `place`: does he begin the next one?
    using NewLapQuestion = std::function<bool(int place)>;

    explicit PassRegistration(LapRace& race);

    /// Into the lap in work, or into the next one if the pass opens it. While the question about an earlier pass is
    /// open nothing is taken and nothing returned: the source keeps its read and offers it again.
    std::optional<Place> enter(const Sighting& sighting, const NewLapQuestion& ask);
    /// Into that lap, whatever lap is in work.
    Place enterInto(int lap, const Sighting& sighting);

private:
    Sighting settled(Sighting sighting);
    bool opensNextLap(const Sighting& sighting, const NewLapQuestion& ask);
    DadesPas passOf(const Sighting& sighting, int lap) const;
    common::RaceTime timeInPack(common::RaceTime read, int lap) const;
    Place store(int lap, const Sighting& sighting);

    LapRace& race_;
    bool asking_ = false;
};

}
