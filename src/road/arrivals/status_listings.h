#pragma once
#include "racedata/rider.h"

/// A small text file of riders by their status, in the order of the riders.
namespace road {

/// Who is still on the road and who has withdrawn, fifteen bibs a line.
QStringList escriuPendentsRetirats(const std::vector<racedata::Rider>& riders);

}
