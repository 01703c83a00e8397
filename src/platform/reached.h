#pragma once
#include <QtGlobal>

#include <functional>

namespace platform {

/// Long work tells how far it is, in whatever it counts, and goes on while the answer is true.
using Reached = std::function<bool(qint64 done, qint64 whole)>;

}
