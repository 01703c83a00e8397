#pragma once
#include "racedata/timing/noted_bibs.h"
#include "riders/list/rider_list.h"

namespace riders {

/// The bibs that a commissaire saw at the start, beside those of the race that the list shows.
class StartControl : public racedata::NotedBibs {
public:
    explicit StartControl(const RiderList& list);

    QStringList notStarted() const;
    QStringList notEntered() const;
    /// Deletes the listed riders who did not start. Says which places at passes are nobody's now.
    QString deleteNotStarted();

private:
    /// The bibs that were noted, and those of all who have a lap, have arrived or have withdrawn.
    QSet<int> started() const;
    ListRows absent() const;
    QSet<int> idsOfAbsent() const;

    const RiderList& list_;
};

}
