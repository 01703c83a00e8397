#pragma once
#include "racedata/bibs/noted_bibs.h"
#include "riders/list/rider_list.h"

namespace riders {

/// The bibs that a commissaire saw at the start, beside those of the race that the list shows. In an event of several
/// races some may have been noted for all of them, others race by race.
class StartControl : public racedata::NotedBibs {
public:
    explicit StartControl(const RiderList& list);

    /// False when other tables have noted nothing new, for this race or another one.
    bool refresh();
    QStringList notStarted() const;
    QStringList notEntered() const;
    QSet<int> idsOfAbsent() const;
    /// Deletes those of them who have not started meanwhile. Says which places at passes are nobody's now.
    QString deleteNotStarted(const QSet<int>& absent);

private:
    struct OtherPart {
        ListRace race;
        NotedBibs noted;
    };

    /// The bibs that were noted here, and those of all who have a lap, have arrived or have withdrawn; at a track
    /// meeting, who have ridden in one of its events.
    QSet<int> started() const;
    ListRows absent() const;

    const RiderList& list_;
    std::vector<OtherPart> otherParts_;
};

}
