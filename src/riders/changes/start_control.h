#pragma once
#include "racedata/bibs/noted_bibs.h"
#include "riders/list/rider_list.h"
#include "riders/next_start.h"

namespace riders {

/// The bibs that a commissaire saw at the start, beside those of the race that the list shows. In an event of several
/// races some may have been noted for all of them, others race by race. In a stage race they are those of the stage
/// that starts next.
class StartControl : public racedata::NotedBibs {
public:
    explicit StartControl(const RiderList& list, QDate today = QDate::currentDate());

    /// None for the race of the list. Riders who do not start in a later stage have results, and are not to be deleted.
    const common::Race* laterStage() const { return next_.stage.get(); }

    /// False when other tables have noted nothing new, for this race or another one.
    bool refresh();
    QStringList notStarted() const;
    /// Also who has left the race in an earlier stage, and is marked so.
    QStringList notEntered() const;
    QSet<int> idsOfAbsent() const;
    /// Deletes those of them who have not started meanwhile. Says which places at passes are nobody's now.
    QString deleteNotStarted(const QSet<int>& absent);

private:
    struct OtherPart {
        ListRace race;
        NotedBibs noted;
    };

    StartControl(const RiderList& list, NextStart next);

    /// The bibs that were noted here, and those of all who have a lap, have arrived or have withdrawn; at a track
    /// meeting, who have ridden in one of its events. The finishes of a later stage are known to `next_`.
    QSet<int> started() const;
    ListRows absent() const;

    const RiderList& list_;
    NextStart next_;
    std::vector<OtherPart> otherParts_;
};

}
