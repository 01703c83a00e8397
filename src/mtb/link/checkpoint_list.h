#pragma once
#include "mtb/race/lap_race.h"

namespace mtb {

/// The bibs that an official has noted at a checkpoint on the course, in the order of noting. Each change is stored
/// before it is here.
class CheckpointList {
public:
    static constexpr int mostCheckpoints = 6;

    /// Of the race in work.
    CheckpointList(const LapRace& race, int number);

    const QStringList& entries() const { return entries_; }
    void add(const QStringList& bibs);
    /// The entry stays in its place and counts no more.
    void zero(int index);
    void clear();

private:
    void store(const QStringList& entries);

    QString path_;
    QStringList entries_;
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
