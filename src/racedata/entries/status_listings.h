#pragma once
#include "racedata/rider.h"

/// Small text files of riders by their status, in the order of the riders.
namespace racedata {

/// Who is still on the road and who has withdrawn, fifteen bibs a line.
QStringList escriuPendentsRetirats(const std::vector<Rider>& riders);

/// The bibs of the withdrawn riders, one a line.
QStringList escriuRetirats(const std::vector<Rider>& riders);

/// Times of a time trial for a second computer, which reads them by their columns: of the
/// finish (0) or of an intermediate point (1 to 4).
QStringList exportaTempsText(const std::vector<Rider>& riders, int point);

}
