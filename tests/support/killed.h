#pragma once
#include <functional>

namespace test {

/// Runs `work` over and over in a process of its own and kills that at some moment within the
/// first `milliseconds`, as a power cut would.
void killedDuring(const std::function<void()>& work, int milliseconds);

/// While it lives, no file grows beyond `bytes`: the disk is full.
class FullDisk {
public:
    explicit FullDisk(unsigned long bytes);
    ~FullDisk();

private:
    unsigned long before_;
};

}
