#pragma once
#include "platform/tables/database.h"

#include <map>

namespace racedata {

/// Stands around a change of a race's riders. "DNS" takes the place of an earlier withdrawal or disqualification:
/// whoever is absent no longer has that again.
class KeptWithdrawals {
public:
    explicit KeptWithdrawals(platform::Transaction& riders);

    /// At once after the change: what follows asks who has withdrawn. Names those who have again.
    QString follow();

private:
    platform::Transaction& riders_;
    std::map<int, QString> before_; ///< `IRM` by the ids of those who had withdrawn, but for "DNS"
};

}
