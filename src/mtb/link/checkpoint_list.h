#pragma once
#include "mtb/race/lap_race.h"
#include "racedata/bibs/noted_bibs.h"

namespace mtb {

/// The bibs that an official has noted at a checkpoint on the course.
class CheckpointList : public racedata::NotedBibs {
public:
    static constexpr int mostCheckpoints = 6;

    /// Of the race in work.
    CheckpointList(const LapRace& race, int number);
};

/// The bibs in a text file, one at the start of each line; 0 for a line without one.
QStringList bibsInFile(const QString& path);

/// Who rides, who was noted and who has crossed the line, held against each other.
struct CheckpointReport {
    std::vector<int> notNoted; ///< registered
    std::vector<int> notRegistered; ///< noted
    std::vector<int> notArrived; ///< noted, without a pass in the lap in work
    std::vector<int> arrivedNotNoted;
    std::vector<int> missed; ///< neither noted nor over the line, and still in the race

    /// `numCursa` chooses one race where categories are repeated; 0 all.
    static CheckpointReport of(const LapRace& race, const QStringList& noted, int numCursa);
};

}
