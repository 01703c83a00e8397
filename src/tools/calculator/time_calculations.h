#pragma once
#include "common/values/times.h"

namespace tools {

/// A time as far as it is typed, read by position: "12:3" is twelve hours and three minutes, an
/// empty text zero. Nothing when minutes or seconds are above 59.
std::optional<common::RaceTime> decimalMil(const QString& typed);

/// "39.56" kilometres an hour; empty without a time or a distance.
QString averageSpeed(common::RaceTime time, std::optional<double> kilometres);

/// How long after the winner a rider may finish.
struct TimeLimit {
    common::RaceTime margin; ///< whole seconds
    common::RaceTime limit;
};
TimeLimit timeLimit(common::RaceTime winner, double percent, bool inThousandths);

}
