#pragma once
#include "common/race/linked_race.h"
#include "timetrial/trial.h"

/// The times of the timing point in work, on their way from one computer to another in a text file.
namespace timetrial {

/// A line for each starter, in start order.
QStringList timeLines(const Trial& trial);

/// What a line says of a starter.
struct PointTime {
    int dorsal = 0;
    std::optional<RaceTime> arrival = {}; ///< nothing for a time that was typed in the finish
    std::optional<RaceTime> time = {};
    racedata::Status retirat = racedata::Status::notArrived; ///< at the finish

    bool hasPassed() const { return arrival || time; }
};
struct PointTimes {
    std::vector<PointTime> times;
    QStringList leftOut; ///< lines that are none
};
PointTimes readTimes(const QStringList& lines, bool atFinish);

/// The bibs that have a time here, or arrived without one, and did not there: taking the others' times takes it from
/// them.
QStringList bibsLosingTime(const Trial& trial, const std::vector<PointTime>& times);

/// Captured times that no rider here has, "sense dorsal – 00:20:00:12", and that the arrivals which replace those of
/// the point have not.
QStringList waitingOnlyHere(const Trial& trial, racedata::TimingPoint at, const QByteArray& arrivals);
/// Both, at every point and run, when the race there takes the place of this one.
QStringList timesOnlyHere(const Trial& trial, const common::RaceCopy& there);

/// The other computer's state of this point takes the place of the one here, also for starters who have not arrived
/// there; start times stay, and the times follow them. Returns the bibs whose times nobody in the start list here can
/// take. `together` stores what belongs with the times: if it throws, all is as it was.
QStringList takeTimes(Trial& trial, const std::vector<PointTime>& times, const std::function<void()>& together);

}
