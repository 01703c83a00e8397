#pragma once
#include "racedata/event_plan.h"

#include <QHash>

#include <functional>
#include <set>

namespace racedata {

/// Once the races of an event have numbered their arrivals apart, the number of a finisher says nothing in another one.
/// Notes who has arrived in which of them before the riders change, so that whoever rides in another race afterwards
/// comes in there among those with his time: as he has crossed the line, or behind them all where the event does not
/// keep that. As long as one order holds for all, everybody keeps his number. His time stays, as his category may have
/// been wrong while he rode there, and the operator is told who takes which time along. Only one from a race of another
/// type, as children have them, says nothing: he has not arrived. Whoever comes back has his arrival as before, in an
/// event that is one race, too.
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
