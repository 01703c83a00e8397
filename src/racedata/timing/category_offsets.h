#pragma once
#include "racedata/rider.h"

namespace racedata {

/// The riders of a category start together: whoever comes into one has its start offset, unless he was given one of his
/// own. Notes who rides in which category before the riders change.
class CategoryOffsets {
public:
    /// Nothing follows where riders do not start by category.
    CategoryOffsets(platform::Transaction& riders, bool startByCategory);

    /// After the change, before its commit. Says who starts otherwise now, and whose offset is another one than that of
    /// his new category; a new rider has simply the right one.
    QString follow();

private:
    platform::Transaction& riders_;
    std::vector<Rider> before_; ///< by id; nobody where nothing follows
};

}
