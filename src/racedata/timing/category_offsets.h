#pragma once
#include "racedata/event_plan.h"
#include "racedata/rider.h"

#include <map>

namespace racedata {

/// The riders of a category start together: whoever comes into one has its start offset, as the groups of a lap race
/// are set up, else as its riders have it. Not if he was given one of his own, or comes back: then he has what he had
/// there. Whether he has ridden with the former one nobody can see here, so that he is named. Notes who rides in which
/// category before the riders change.
class CategoryOffsets {
public:
    /// Nothing follows where riders do not start by category.
    CategoryOffsets(platform::Transaction& riders, const EventPlan& event);

    /// After the change, before its commit. Says who starts otherwise now, and whose offset is another one than that of
    /// his new category; a new rider has simply the right one, or is named when nobody there tells which.
    QString follow();

private:
    struct Riders {
        std::map<int, std::vector<Rider>> settled; ///< by race
        std::vector<Rider> newcomers; ///< to their category or its race
    };
    Riders ridersNow() const;
    /// As he was before; null for a new one.
    const Rider* before(const Rider& rider) const;
    int raceOf(const Rider& rider) const;
    bool staysWithOthers(const Rider& rider, const Rider& was) const;

    platform::Transaction& riders_;
    EventPlan event_;
    bool follows_ = false;
    std::vector<Rider> before_; ///< by id
};

}
