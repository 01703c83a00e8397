#pragma once
#include "racedata/laps/lap_setup.h"
#include "racedata/rider.h"

namespace mtb {

using racedata::Rider;

/// The races of an event whose timing has begun without them: nobody has passed there yet. Their riders may still have
/// the results of an earlier entry, which no screen is to show.
class WaitingRaces {
public:
    WaitingRaces(const QString& folder, const racedata::LapSetup& setup, bool repeatsCategories);

    bool have(const Rider& rider) const;

private:
    struct Group {
        int number;
        common::CategorySet categories;
    };
    std::vector<Group> groups_;
    bool repeatsCategories_;
    bool isWholeEvent_ = false;
};

}
