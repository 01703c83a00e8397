#pragma once
#include "platform/tables/database.h"
#include "racedata/timing/starter.h"

namespace racedata {

/// The lists of a time trial's captured times name riders by their bibs. Notes who carries which before a race's riders
/// change, so that each of them keeps his times under another bib.
class CapturedBibs {
public:
    explicit CapturedBibs(platform::Transaction& riders);

    /// After the change, before its commit.
    void follow();

private:
    platform::Transaction& riders_;
    QString folder_;
    Starters before_; ///< nobody: nothing to follow
};

}
