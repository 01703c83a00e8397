#pragma once
#include "platform/tables/database.h"

namespace common {

/// Gives the database of a race or a series what later versions of the program have added, by its `user_version`.
/// One that cannot be changed is left as it is, so that it can still be read.
void bringUpToDate(platform::Database& database);

/// The same transaction, in which an older rider list is made again as one that never gives an id twice. It goes on far
/// above those that it has given.
platform::Transaction& keepingIds(platform::Transaction& race);

/// Masters and series have databases of other names, and other files beside them.
bool isRaceDatabase(const QString& path);

}
