#pragma once
#include "road/arrivals/arrival_book.h"

#include <map>

namespace road {

/// Whatever changes the results can move the time limit, which puts riders out or takes them in. Made before a command
/// stores anything, it can name them afterwards.
class MovedLimit {
public:
    explicit MovedLimit(const ArrivalBook& book);
    /// Empty when nobody is concerned. The official knows of `dorsal`, whose result was the winner's, or is now.
    QString remark(int dorsal = 0) const;

private:
    const ArrivalBook& book_;
    std::map<int, racedata::Status> before_; ///< of those who had arrived, by id
};

}
