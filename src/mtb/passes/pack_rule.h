#pragma once
#include "common/values/times.h"

namespace mtb {

/// Riders who follow each other within two seconds get the time of the first of them. The first pass after a gap keeps
/// its own time without opening a pack: the next one does.
class PackRule {
public:
    common::RaceTime timeFor(common::RaceTime pass)
    {
        // A chip's read can come late. It moves no pack, and belongs to this one if it is not older.
        if (pass < tempsPasAnterior_.value_or(pass))
            return std::min(pass, tempsPeloton_);
        const common::RaceTime gap = pass - tempsPasAnterior_.value_or(pass);
        const bool close = gap < common::RaceTime::ofSeconds(2);
        tempsPasAnterior_ = close ? std::optional(pass) : std::nullopt;
        if (!close || gap == common::RaceTime())
            tempsPeloton_ = pass;
        return tempsPeloton_;
    }

private:
    std::optional<common::RaceTime> tempsPasAnterior_;
    common::RaceTime tempsPeloton_;
};

}
