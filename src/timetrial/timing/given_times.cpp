#include "timetrial/timing/given_times.h"

#include "timetrial/texts.h"
#include "timetrial/timing/crossings.h"
#include "timetrial/timing/time_remarks.h"

#include <algorithm>
#include <ranges>

namespace timetrial {

using racedata::FormerArrival;

QString GivenTimes::give(const std::vector<Starter*>& carriers, const Gift& gift)
{
    const racedata::TimingPoint at = trial_.at();
    const Starter& first = *carriers.front();
    const auto former = first.arrival(at);
    const auto enteredTime = former ? std::nullopt : first.time(at); // typed or imported as a result
    const racedata::Status status = first.retirat;
    for (Starter* starter : carriers)
        if (gift.isRead) {
            starter->chipReads[at].times.push_back(gift.time);
            followChip(trial_, *starter, at);
        } else {
            takeKeyed(*starter, gift.time);
        }
    if (gift.isRead && first.arrival(at) == former)
        return {};
    if (first.time(at).has_value() && gift.dorsal != last_.ultimArribat)
        last_ = {last_.ultimArribat, gift.dorsal};
    const QString lost = enteredTime && trial_.shown(enteredTime) != trial_.shown(first.time(at))
        ? text::enteredTimeWasReplaced.with(gift.dorsal, trial_.shown(enteredTime))
        : QString();
    return oneRemark({lost, remarkOn(trial_, former, first), remarkOnReturn(status, first)});
}

/// What he had before is remembered.
void GivenTimes::takeKeyed(Starter& starter, RaceTime time) const
{
    const racedata::TimingPoint at = trial_.at();
    const auto reads = starter.chipReads.find(at);
    const bool hadWithdrawn = at.point == 0 && starter.retirat == racedata::Status::withdrawn;
    const FormerArrival former{starter.arrival(at), reads == starter.chipReads.end() ? 0 : reads->second.decided,
        hadWithdrawn, starter.arrival(at) ? std::nullopt : starter.time(at)};
    std::vector<FormerArrival>& remembered = starter.formerArrivals[at];
    const bool isFirst = remembered.empty() && former == FormerArrival() && listedWithout(time, starter) == former;
    if (former.arrival != time && !isFirst)
        remembered.push_back(former);
    racedata::desaTempsCorredor(starter, at, time, trial_.totalRule());
    // Who has arrived has not withdrawn, though his time waits for the right start.
    if (hadWithdrawn && starter.retirat == racedata::Status::withdrawn)
        starter.retirat = racedata::Status::notArrived;
}

QString GivenTimes::takeBack(Starters& starters, const Gift& gift)
{
    const racedata::TimingPoint at = trial_.at();
    const int dorsal = gift.formerDorsal;
    if (dorsal == 0 || list_.capturedFor(dorsal, gift.time)) // twice, as of two riders abreast
        return {};
    const Starter* loser = nullptr;
    for (Starter& starter : starters)
        // Where both races of a trial have the bib, it may be the rider of the race that is not in work.
        if (starter.dorsal == dorsal) {
            if (const auto former = starter.formerArrivals.find(at); former != starter.formerArrivals.end())
                std::erase_if(former->second, [&](const FormerArrival& each) { return each.arrival == gift.time; });
            if (starter.arrival(at) == gift.time) {
                returnToFormer(starter, gift.time);
                loser = &starter;
            }
        }
    if (!loser)
        return {};
    if (loser->time(at)) {
        const QString earlier = trial_.shown(loser->arrival(at) ? loser->arrival(at) : loser->time(at));
        return oneRemark({text::earlierTimeCountsAgain.with(dorsal, earlier), doubtAbout(trial_, *loser)});
    }
    if (last_.ultimArribat == dorsal)
        last_ = {0, last_.penultimArribat};
    return text::timeWentFromBib.with(dorsal);
}

void GivenTimes::returnToFormer(Starter& starter, RaceTime time) const
{
    const racedata::TimingPoint at = trial_.at();
    const auto reads = starter.chipReads.find(at);
    const bool isOfChip = reads != starter.chipReads.end() && std::ranges::count(reads->second.counting(), time) > 0;
    std::vector<FormerArrival>& remembered = starter.formerArrivals[at];
    FormerArrival former;
    if (isOfChip) {
        former.decided = reads->second.times.size(); // an official has spoken on it just now
    } else if (remembered.empty()) {
        former = listedWithout(time, starter);
    } else {
        former = remembered.back();
        remembered.pop_back();
    }

    const bool hasWithdrawn = former.hasWithdrawn || starter.retirat == racedata::Status::withdrawn;
    racedata::desaTempsCorredor(starter, at, former.arrival, trial_.totalRule());
    if (former.entered) {
        starter.setTime(at, former.entered);
        racedata::posaTempsTotal(starter, at.serie, trial_.totalRule());
    }
    if (hasWithdrawn)
        starter.retirat = racedata::Status::withdrawn;
    if (reads != starter.chipReads.end()) {
        reads->second.decided = std::min(former.decided, reads->second.times.size());
        followChip(trial_, starter, at);
    }
}

/// What the list tells of him without this time, and nobody has to remember.
FormerArrival GivenTimes::listedWithout(RaceTime time, const Starter& starter) const
{
    if (trial_.track())
        return {}; // all events share the list
    const std::vector<RegistreArribada>& listed = list_.times();
    const auto own = std::ranges::find(listed, time.textWithThousandths(), &RegistreArribada::tempsEntrada);
    for (const RegistreArribada& each : std::views::reverse(std::ranges::subrange(listed.begin(), own)))
        if (each.dorsalEntrada == starter.dorsal) {
            const RaceTime earlier = RaceTime::storedOrZero(each.tempsEntrada);
            if (earlier != time && !starter.hasRead(trial_.at(), earlier))
                return {earlier};
        }
    return {};
}

}
