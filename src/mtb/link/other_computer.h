#pragma once
#include "mtb/link/comparison.h"
#include "mtb/race/field.h"

#include <functional>

namespace mtb {

/// The race in work on another computer that times it. Everything here reads or writes that computer's drive, so it is
/// for work beside the windows, and throws a Failure when the drive does not answer.
class OtherComputer {
public:
    OtherComputer(QString folder, const TimedRace& timed);

    const QString& folder() const { return folder_; }

    /// A lap that it has not begun has no passes. A pass that is being written is not there yet.
    LapPasses lap(int lap) const;
    /// The same for somebody who will replace his own by it: a missing, empty or torn lap is a Failure.
    LapPasses wholeLap(int lap) const;
    /// Grows with every pass; a look at it costs the same in a long lap.
    QString stateOf(int lap) const;

    /// Nothing while its race clock is stopped.
    std::optional<common::ClockStart> clockStart() const;

    /// The riders of the race, with the results that are stored there.
    std::vector<Rider> riders() const;
    struct Withdrawal {
        int dorsal;
        int etapaRet;
    };
    std::vector<Withdrawal> withdrawn() const;
    /// Of all races of the event. A team that rides without one of its members has not withdrawn.
    static std::vector<Withdrawal> withdrawnIn(const platform::Database& race);

    /// What `change` makes of the lap there. It is asked again when a pass has come in meanwhile.
    void changeLap(int lap, const std::function<LapPasses(const LapPasses&)>& change) const;
    /// The lap as it is here. Where only new passes follow those that were sent `before`, what was put right there
    /// stays. A Failure when riders have passed there who are in neither.
    void updateLap(int lap, const LapPasses& passes, const LapPasses& before) const;
    /// The pass gets this place and, where passes are timed, the time of the one ahead. A Failure when that list has no
    /// such place.
    void insert(int lap, int number, const DadesPas& pass, bool isTimed) const;
    /// A Failure unless the bib still stands there.
    void remove(int lap, int number, int dorsal) const;
    /// Lap and database of this computer take the place of those there. Who passes there meanwhile stays.
    void takeRace(int lap, const LapPasses& passes, const QString& database) const;

private:
    QString folder_;
    TimedRace timed_;
    racedata::LapFiles files_;
};

}
