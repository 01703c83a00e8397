#pragma once
#include "platform/tables/database.h"

#include <map>

namespace racedata {

/// In a team time trial starts and times stand with the clubs. Riders may be given the right name of theirs one by one:
/// with the last of them it takes along what it has, unless the other club has a start of its own.
class TimedClubs {
public:
    explicit TimedClubs(platform::Transaction& riders);

    /// After the change, before its commit. Says which clubs have a time, but no riders any more.
    QString follow();

private:
    platform::Transaction& riders_;
    std::map<int, QString> before_; ///< by the riders' ids; nobody where no club has a start
};

}
