#pragma once
#include "common/values/times.h"

namespace mtb {

/// Riders who follow each other within two seconds get the time of the first of them. The first pass after a gap keeps
/// its own time without opening a pack: the next one does. Passes are told as they came.
class PackRule {
public:
    common::RaceTime timeFor(common::RaceTime pass)
    {
        const common::RaceTime gap = pass - tempsPasAnterior_;
        const bool isBehindGap = !opensPack_ && gap >= common::RaceTime::ofSeconds(2);
        if (opensPack_ || isBehindGap || gap == common::RaceTime())
            tempsPeloton_ = pass;
        opensPack_ = isBehindGap;
        tempsPasAnterior_ = pass;
        return tempsPeloton_;
    }

    /// A pass that was stored before, with the time that it got.
    void resume(common::RaceTime pass, common::RaceTime stored)
    {
        const common::RaceTime time = timeFor(pass);
        const common::RaceTime behind = pass.cutTo(1000) - stored.cutTo(1000);
        if (time.cutTo(1000) == stored.cutTo(1000)) {
            tempsPeloton_ = stored;
        } else if (!behind.isNegative() && behind <= common::RaceTime::ofSeconds(2)) {
            // Its pack was opened by another pass, as one was deleted or told late since.
            tempsPeloton_ = stored;
            opensPack_ = false;
        }
    }

private:
    common::RaceTime tempsPasAnterior_;
    common::RaceTime tempsPeloton_;
    bool opensPack_ = true; ///< the next pass
};

}
