#pragma once
#include "common/race/race.h"
#include "racedata/conditions.h"
#include "racedata/timing/starter.h"

#include <QHash>

#include <set>

/// The start order of a time trial hangs on the wall: it stays where a copy of the registration list knows nothing of
/// it, and whoever was deleted by mistake comes back with his start, unless others have got new ones since.
namespace racedata {

/// One after another, and not as teams.
bool startAlone(const common::Race& event);

/// Before these riders leave the registration list.
void keepStarts(platform::Transaction& riders, const Condition& leaving);

/// Stands around the copy that takes the place of the list. Where riders start one after another, each one whom the
/// copy has without a start keeps his, and whoever comes back on the road arrives again by the reads of his chip.
class StartsBesideCopy {
public:
    StartsBesideCopy(platform::Transaction& riders, const common::Race& event, const QString& copy);

    /// After the change, before its commit. Says who is missing in the start order.
    QString follow();

private:
    /// Who has kept his arrival, but not his start, has another time.
    void giveTimes(Starters& starters) const;
    QString missingIn(const Starters& starters) const;

    platform::Transaction& riders_;
    const common::Race& event_;
    bool startAlone_;
    QHash<int, Starter> known_; ///< as they are now or were when they left, by their ids in the copy
    std::set<int> listed_; ///< of these, who is in the list now
};

}
