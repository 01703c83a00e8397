#pragma once
#include "common/race/unfinished_work.h"

#include <functional>

namespace test {

/// Runs `work` over and over in a process of its own and kills that after `milliseconds`, as a power cut would. They
/// count from the first work on: what it takes to `open` the race there depends on the computer.
void killedDuring(
    const std::function<void()>& work, int milliseconds, const std::function<void()>& open = [] {});

/// Runs `work` over and over until it fails, as the disk is full from some moment within the first `milliseconds` on.
/// Afterwards there is room again.
void filledUpDuring(const std::function<void()>& work, int milliseconds);

/// A program was killed while it had this window of the race open.
void killedWithOpen(const common::Race& race, common::Job window);

/// The drive of a file that is open here does not answer any more. Whoever opens the file again finds it.
void unplugDriveOf(const QString& path);

/// While it lives, no file grows beyond `bytes`: the disk is full.
class FullDisk {
public:
    explicit FullDisk(unsigned long bytes);
    ~FullDisk();

private:
    unsigned long before_;
};

}
