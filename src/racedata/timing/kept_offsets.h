#pragma once
#include "common/values/times.h"
#include "platform/tables/database.h"
#include "racedata/rider.h"

#include <optional>

/// Start offsets of riders in categories that they have left. A wrong category is often put right again, and the new
/// one may not tell any more what a rider had.
namespace racedata {

struct KeptOffset {
    common::RaceTime offset;
    bool isHisOwn = false; ///< the others of the category had another one
};

bool areOffsetsKept(const platform::Database& riders);

/// `rider` as he was in the category that he has left.
void keepOffset(platform::Transaction& riders, const Rider& rider, bool isHisOwn);

/// That of his category, if he is back in it. What was kept of others goes with it.
std::optional<KeptOffset> returnOffset(platform::Transaction& riders, const Rider& rider);

}
