#pragma once
#include <QTemporaryDir>

#include <functional>

namespace test {

/// In memory where the computer offers that: tests store much and keep nothing.
QString roomForDrives();

/// The drives of a computer of its own, C: and all others, gone when the tests are through.
/// There is one for a test program; `clear()` gives the next test an empty one.
class Drives {
public:
    Drives() { qputenv("TASCOR_DRIVES", folder_.path().toUtf8()); }

    static void clear();

    /// Puts there what `install` put there the first time, without the work of doing it again.
    static void fill(const std::function<void()>& install);

private:
    QTemporaryDir folder_{roomForDrives()};
};

}
