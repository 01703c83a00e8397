#pragma once
#include "common/race/job.h"
#include "common/race/race.h"

#include <QLockFile>

namespace common {

/// Some windows store the last of their results when they are left. Each holds this mark in the race's folder while it
/// is open: after a power cut it is still there, and the work of leaving is made up for.
class UnfinishedWork {
public:
    UnfinishedWork(const Race& race, Job window);

    /// Does nothing unless the window was open when the program ended, and is open on no computer now.
    static void makeUpFor(const Race& race, Job window, const std::function<void()>& leave);

private:
    QLockFile mark_;
};

}
