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

    /// A pass that was stored before, with the time that it got.
    void resume(common::RaceTime pass, common::RaceTime stored)
    {
        const common::RaceTime time = timeFor(pass);
        if (time.cutTo(1000) != stored.cutTo(1000))
            *this = {};
        else if (time == tempsPeloton_)
            tempsPeloton_ = stored;
    }

private:
    std::optional<common::RaceTime> tempsPasAnterior_;
    common::RaceTime tempsPeloton_;
};

}
