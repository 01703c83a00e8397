#pragma once
#include "common/series/series.h"

/// Which races of a series have been classified already, and under which numbers.
namespace challenge {

/// With its last classification, by points. Where nobody has arrived, for having come.
bool hasGivenPoints(const platform::Database& race);

/// The numbers of the races behind this one that have been classified already.
struct LaterRaces {
    /// They count with it: races of one day stand in the order of their titles, which need not be the order in which
    /// they are ridden.
    std::vector<int> ofSameDay;
    /// They count when the operator wishes it. Of the same day, too, where nobody has arrived but there are points: it
    /// was called off, or will be ridden later.
    std::vector<int> onRequest;
};
LaterRaces laterClassified(const common::Series& series, int race);

/// The names of the races that had another number when they were classified. Their files in the series' folder carry
/// that one, and may be taken for those of another race.
QStringList movedSinceClassified(const common::Series& series);

}
