#include "mtb/classification/triathletes_home.h"

#include "mtb/kind_rules.h"
#include "mtb/passes/pass_times.h"
#include "mtb/race/lap_race.h"

namespace mtb {

namespace {

/// No official has put that pass right since, nor given the rider other legs.
bool stands(const TriathletesHome::Finish& finish, const Rider& rider, const LapRace& race)
{
    const auto isFinish
        = [&](const DadesPas& pass) { return pass.Dorsal == rider.dorsal && seenAt(pass) == finish.time; };
    bool isThere = false;
    for (int list = 1; list <= race.voltaActual() && !isThere; ++list)
        isThere = std::ranges::any_of(race.book().lap(list), isFinish);
    return isThere && race.timed().lapsDue(rider) == finish.leg;
}

}

TriathletesHome TriathletesHome::of(const LapRace& race, const LapsByBib& byBib, const TriathletesHome& before)
{
    TriathletesHome triathletes;
    if (!rules::lapsAreLegs.holdsFor(race.timed().kind))
        return triathletes;
    for (const Rider& rider : race.field().riders()) {
        const int dorsal = rider.dorsal;
        const RiddenLaps ridden = byBib.value(dorsal);
        const bool isHome = !ridden.empty() && ridden.back().isFinish;
        const auto former = before.finishes.find(dorsal);
        const bool wasHome = !isHome && former != before.finishes.end() && stands(former->second, rider, race);
        if (isHome && ridden.back().seen)
            triathletes.finishes.insert({dorsal, {*ridden.back().seen, ridden.back().lap}});
        else if (wasHome)
            triathletes.finishes.insert(*former);
        if (rider.retirat == racedata::Status::withdrawn)
            continue;
        if (isHome)
            triathletes.home.insert(dorsal);
        if (wasHome || (!ridden.empty() && ridden.back().lacksTaking))
            triathletes.lackingTaking.insert(dorsal);
    }
    return triathletes;
}

}
