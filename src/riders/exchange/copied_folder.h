#pragma once
#include "platform/tables/database.h"

namespace riders::imports {

/// The names of what the day of a race has left in its folder: nothing that is set up before.
QStringList filesOfTheDay(const QString& folder);

/// The folder of a race may be a copy of `original`, where an earlier one was classified. Takes away what that day has
/// left in it; what has changed here since stays. Says so, and nothing if it is no copy.
QString removeFormerDay(platform::Transaction& riders, const QString& original);

}
