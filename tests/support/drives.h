#pragma once
#include <QTemporaryDir>

namespace test {

/// The drives of a computer of its own, C: and all others, gone when the tests are through.
/// There is one for a test program; `clear()` gives the next test an empty one.
class Drives {
public:
    Drives() { qputenv("TASCOR_DRIVES", folder_.path().toUtf8()); }

    static void clear();

private:
    QTemporaryDir folder_;
};

}
