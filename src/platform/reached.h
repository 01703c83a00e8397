#pragma once
#include <QtGlobal>

#include <functional>

namespace platform {

/// Long work tells how far it is, in whatever it counts, and goes on while the answer is true.
using Reached = std::function<bool(qint64 done, qint64 whole)>;

/// Whether the work has been given up. Without figures it is done, and only has to be stored.
inline bool isGivenUp(const Reached& reached, qint64 done = 1, qint64 whole = 1)
{
    return reached && !reached(done, whole);
}

}
