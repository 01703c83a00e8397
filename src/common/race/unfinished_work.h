#pragma once
#include "common/race/job.h"
#include "common/race/race.h"

#include <QLockFile>

namespace common {

/// Some windows store the last of their results when they are left. Each holds a mark in the race's folder while it is
/// open: after a power cut it is still there, and the work of leaving is made up for on the same computer. Other
/// computers have marks of their own, as nobody can tell from here whether their windows are open.
class UnfinishedWork {
public:
    UnfinishedWork(const Race& race, Job window);
    ~UnfinishedWork();
    /// The work of leaving has failed: the mark stays.
    void keep();

    /// Does nothing unless the window was open here when the program ended, and is not open now. After a Failure the
    /// next call tries again.
    static void makeUpFor(const QString& raceFolder, Job window, const std::function<void()>& leave);

private:
    QString mark_;
    QLockFile owner_;
};

}
