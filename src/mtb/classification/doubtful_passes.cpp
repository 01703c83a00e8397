#include "mtb/classification/doubtful_passes.h"

#include "mtb/classification/lap_results.h"
#include "mtb/classification/rider_paces.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/pass_registration.h"

namespace mtb {

using common::RaceTime;

using Doubt = DoubtfulPass::Doubt;

namespace {

/// Where he would stand if he was missed on the way to the end of that lap. Whoever had passed behind the winner then
/// would not have ridden on.
std::optional<Place> placeIfMissed(
    const LapRace& race, const RiderPaces& paces, const Course& course, const RiddenLaps& ridden, size_t lap)
{
    if (!paces.mayBeTwoLaps(course, lap))
        return {};
    const int list = ridden[lap].list, nextList = lap == 0 ? 1 : ridden[lap - 1].list + 1;
    return placeToInsert(race, std::min(nextList, list), list, paces.likelyEnd(course, lap), paces.endOfRace(course));
}

/// Those that he cannot have ridden so fast, unless a relay team has sent a faster rider. Where there are none, those
/// between which he may have been missed: any pass too many makes the others look long.
std::vector<DoubtfulPass> doubtfulLaps(
    const LapRace& race, const RiderPaces& paces, const Course& course, const RiddenLaps& ridden)
{
    const bool hasOneList = race.options().singleEntry;
    std::vector<DoubtfulPass> tooShort, asLongAsTwo;
    for (size_t lap = 0; lap < course.laps(); ++lap) {
        const int list = ridden[lap].list, count = int(lap) + 1;
        const Place place{list, ridden[lap].pass->Posicio};
        if (!race.timed().isRelay() && paces.isTooShort(course, lap)) {
            tooShort.push_back({place, course.dorsal, Doubt::tooMany, hasOneList ? count : list});
        } else if (const auto missing = placeIfMissed(race, paces, course, ridden, lap)) {
            const size_t missedBefore = std::min(asLongAsTwo.size(), course.due - course.laps() - 1);
            const int missedLap = hasOneList ? count + int(missedBefore) : missing->lap;
            asLongAsTwo.push_back({place, course.dorsal, Doubt::missedInLap, missedLap, *missing});
        }
    }
    return tooShort.empty() ? asLongAsTwo : tooShort;
}

int lapOfRaceAt(RaceTime time, const LapsByBib& byBib)
{
    int lap = 1;
    for (const RiddenLaps& ridden : byBib)
        for (const RiddenLap& each : ridden)
            if (each.seen && *each.seen <= time)
                lap = std::max(lap, each.lap);
    return lap;
}

/// It has a time, and is not just typed twice in a moment.
bool isNobodysLap(const LapRace& race, int list, const DadesPas& pass, const LapsByBib& byBib)
{
    const auto time = seenAt(pass);
    const Rider* rider = race.field().buscaCorredor(pass.Dorsal, list);
    if (!time || race.field().riderOfOtherRace(pass)
        || (rider && (rider->retirat == racedata::Status::withdrawn || lapEndedWith(pass, byBib) > 0)))
        return false;
    return std::ranges::none_of(race.book().lap(list), [&](const DadesPas& other) {
        return pass.Dorsal > 0 && &other != &pass && other.Dorsal == pass.Dorsal && isSameCrossing(time, other);
    });
}

/// Of a triathlon. Where there is a single taking, and most riders have passed at others too, any of them may be wrong.
std::vector<DoubtfulPass> doubtfulFinishes(const LapRace& race)
{
    const bool areAllDoubtful = race.timed().laps == 1 && !lapsRiddenOn(race.soFar()).empty();
    std::vector<DoubtfulPass> doubtful;
    for (const auto& [dorsal, ridden] : riddenLaps(race).asKeyValueRange())
        if (const Rider* rider = race.field().buscaCorredor(dorsal, 1); rider
            && rider->retirat != racedata::Status::withdrawn && !ridden.empty()
            && (areAllDoubtful || ridden.back().isDoubtful))
            doubtful.push_back(
                {{ridden.back().list, ridden.back().pass->Posicio}, dorsal, Doubt::tooMany, ridden.back().list});
    std::ranges::sort(doubtful, {}, &DoubtfulPass::place);
    return doubtful;
}

/// Half-way between his passes at the points around it.
Place placeAtPoint(const LapRace& race, const Rider& rider, const RiddenLaps& ridden, int point)
{
    const auto next = std::ranges::find_if(ridden, [point](const RiddenLap& lap) { return lap.lap > point; });
    const RaceTime before = next == ridden.begin() ? offsetOf(rider) : std::prev(next)->seen.value_or(RaceTime());
    const RaceTime both = before + next->seen.value_or(RaceTime());
    return placeToInsert(race, point, point, RaceTime(both.thousandths() / 2)).value_or(Place{point, 1});
}

/// The last passes of those who lack an earlier point, or whose bibs were typed for others.
std::vector<DoubtfulPass> passesWithoutPoint(const LapRace& race)
{
    std::vector<DoubtfulPass> doubtful;
    for (const auto& [dorsal, ridden] : riddenLaps(race).asKeyValueRange()) {
        const Rider* rider = race.field().buscaCorredor(dorsal, 1);
        if (!rider || rider->retirat == racedata::Status::withdrawn || ridden.empty())
            continue;
        const RiddenLap& last = ridden.back();
        int point = 1;
        while (point < last.lap
            && (race.book().lap(point).empty() || std::ranges::count(ridden, point, &RiddenLap::lap) > 0))
            ++point;
        if (point < last.lap && int(ridden.size()) < race.timed().lapsDue(*rider))
            doubtful.push_back({{last.list, last.pass->Posicio}, dorsal, Doubt::missedAtPoint, point,
                placeAtPoint(race, *rider, ridden, point)});
    }
    std::ranges::sort(doubtful, {}, &DoubtfulPass::place);
    return doubtful;
}

}

std::vector<DoubtfulPass> doubtfulPasses(const LapRace& race)
{
    if (rules::lapsAreLegs.holdsFor(race.timed().kind))
        return doubtfulFinishes(race);
    if (race.timed().hasPoints)
        return race.options().singleEntry ? std::vector<DoubtfulPass>() : passesWithoutPoint(race);
    // A chip is not misread, and goes on being read when its rider is home.
    const bool areTyped = race.options().source == 0;
    const bool isCopiedFromPaper
        = race.options().singleEntry && areTyped && race.options().tempsMinimVolta == RaceTime();
    if (race.options().withoutTimes || isCopiedFromPaper)
        return {};

    const LapsByBib byBib = riddenLaps(race);
    const RiderPaces paces(race, byBib);
    std::vector<DoubtfulPass> doubtful;
    for (const Course& course : paces.courses())
        std::ranges::copy(doubtfulLaps(race, paces, course, byBib[course.dorsal]), std::back_inserter(doubtful));
    for (int list = 1; list <= race.voltaActual() && areTyped; ++list)
        for (const DadesPas& pass : race.book().lap(list))
            if (isNobodysLap(race, list, pass, byBib) && paces.isPassMissing(*seenAt(pass)))
                doubtful.push_back({{list, pass.Posicio}, pass.Dorsal, Doubt::tooMany,
                    race.options().singleEntry ? lapOfRaceAt(*seenAt(pass), byBib) : list});
    std::ranges::sort(doubtful, {}, &DoubtfulPass::place);
    return doubtful;
}

}
