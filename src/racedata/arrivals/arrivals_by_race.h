#pragma once
#include "racedata/event_plan.h"

#include <QHash>

#include <functional>
#include <set>

namespace racedata {

/// Keeps the arrivals in order while riders change from one race of an event to another. Notes who has arrived in which
/// race before they change. Whoever rides elsewhere afterwards
/// - takes his time along, as his category may have been wrong while he rode, and the operator reads it. From a race of
///   another type, as children have them, it says nothing: he has not arrived;
/// - stands among those with the same time as he has crossed the line, or behind them where the event has not kept
///   that. Only while one order holds for all races everybody keeps his number;
/// - has his arrival again as it was when he comes back. That also holds in an event of one race, for "DNS".
class ArrivalsByRace {
public:
    ArrivalsByRace(platform::Transaction& riders, const EventPlan& event);

    /// After the change, before its commit. Says who has lost his time, or keeps one of another ride, and whose
    /// order among riders with the same time nobody has seen.
    QString follow();
    /// The same where it was the event that changed: other categories, or another number of races.
    QString follow(const common::Race& event);

private:
    using Races = std::vector<EventPlan::Race>;

    void forgetOutdatedArrivals();
    void keepArrivalsOfLeft(const Races& racesNow);
    /// Each race goes on as the one that has its riders now.
    void renumberRacesBefore();
    /// To those of the newcomers, by id, who are again where they had arrived.
    void returnArrivals(const EventPlan::Race& race, const std::set<int>& newcomers);
    QString takeBackArrivals();
    QString leaveTimesOfOtherTypes();
    QString timesOfOtherRides() const;
    /// Whoever is absent no longer has the finish of his row where the event was divided otherwise meanwhile, as no
    /// race of now has kept his place.
    QString finishesOfAbsent();
    /// "7 VIDAL, Oriol (00:07:10); 12 PUIG, Anna (00:07:11)"
    QString namedWithTimes(const QList<int>& ids) const;
    QString joinNumberedApart();

    platform::Transaction& riders_;
    Races races_;
    TiedPoints points_;
    // By id, the races in which riders were
    QHash<int, int> before_; ///< those who have arrived
    QHash<int, int> notArrivedBefore_; ///< those on the road, and in none who was absent in spite of a finish
    std::set<int> absentBefore_; ///< ids of those in spite of a finish
    std::set<int> returned_; ///< ids of those who are again where they had arrived
    bool isOneRace_;
    bool areNumberedApart_ = false;
};

/// Makes other races of an event. Riders who have arrived and now race against others stand among them by their times;
/// gives what the operator should look at.
QString changeRaces(common::Race& event, const std::function<void(common::RegistreCursa&)>& change);
QString changeRaces(
    platform::Transaction& transaction, common::Race& event, const std::function<void(common::RegistreCursa&)>& change);

}
