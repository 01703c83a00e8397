#pragma once
#include "road/classification_run.h"

#include <atomic>

/// One command classifies an event: all its races are ranked, their places stored and all
/// reports written, together or not at all.
namespace road {

class EventResults {
public:
    enum class Keeps {
        placesAndReports,
        nothing, ///< to look at results that are stored already
    };

    /// Reads what lies beside the database, in the windows' thread.
    EventResults(const common::Race& event, Keeps keeps, RunOptions options = {});

    /// In any thread, with a connection of its own.
    void work();
    int percent() const { return percent_; }

    /// Back in the windows' thread: counts and speeds go into the race's record.
    void finish(common::Race& event);

    /// In the order of the races; one without a number when the event is one race.
    const std::vector<printing::ClassifiedRace>& races() const { return races_; }
    const printing::ClassifiedRace* race(int number) const;
    const QStringList& remarks() const { return remarks_; }

private:
    QString database_;
    common::Folders folders_;
    Keeps keeps_;
    std::atomic<int> percent_ = 0;
    ClassificationRun run_;
    std::vector<printing::ClassifiedRace> races_;
    QStringList remarks_;
};

}
