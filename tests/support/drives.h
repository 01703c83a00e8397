#pragma once
#include <QTemporaryDir>

#include <functional>

namespace test {

/// The drives of a computer of its own, C: and all others, gone when the tests are through.
/// There is one for a test program; `clear()` gives the next test an empty one. They lie in
/// memory where the computer offers that: tests store much and keep nothing.
class Drives {
public:
    /// Measurements take the disk, where a durable write costs what it costs the official.
    enum class Medium { memory, disk };

    explicit Drives(Medium medium = Medium::memory);

    static void clear();

    /// Puts there what `install` put there the first time, without the work of doing it again.
    static void fill(const std::function<void()>& install);

private:
    QTemporaryDir folder_;
};

}
