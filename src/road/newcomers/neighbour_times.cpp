#include "road/newcomers/neighbour_times.h"

#include "road/texts.h"

#include <algorithm>
#include <span>

namespace road {

using common::RaceTime;
using racedata::Arrivals;

namespace {

/// A typed time, taken as that of the clock or as the list shows it.
struct Sense {
    bool fits; ///< between those who crossed before and after him
    RaceTime change; ///< of what the box has shown; most are small
};

bool isMuchNearer(const Sense& one, const Sense& other)
{
    return one.change + one.change + one.change < other.change;
}

/// The clock is read for who comes in now. Where it does not fit, the one before him may have been typed too late: only
/// whoever has kept the beginning of a listed time means another one of these.
bool isListed(const Sense& listed, const Sense& clock, const NeighbourTimes& around, ShownTime shown)
{
    if (around.isNext)
        return shown == ShownTime::changedAtItsEnd && listed.fits && !clock.fits && isMuchNearer(listed, clock);
    // Those around an arrival may be about to be corrected as well: a small change says more than they do, and none at
    // all is not what anybody types.
    const bool isPlain = around.isHisPlace && clock.change > RaceTime()
        && (isMuchNearer(listed, clock) || isMuchNearer(clock, listed));
    return isPlain || listed.fits == clock.fits ? listed.change < clock.change : listed.fits;
}

bool cameInOneAfterTheOther(std::span<const Crossing> crossings)
{
    return std::ranges::adjacent_find(crossings, std::less(), &Crossing::at) != crossings.end();
}

/// Others have come in behind him one after the other, and after all who were there before him. Riders who were only
/// forgotten have crossed before some of these.
bool areLaterWithoutHim(std::span<const Crossing> before, std::span<const Crossing> behind)
{
    return cameInOneAfterTheOther(behind)
        && std::ranges::all_of(before, [&](const Crossing& each) { return each.at <= behind.front().at; });
}

/// Of those who have a time. Where all start apart, none.
std::vector<Crossing> crossingsOf(const Arrivals& race)
{
    std::vector<Crossing> crossings;
    if (!race.startsApart())
        for (const Arrivals::Row& row : race.arrived())
            if (const auto at = race.crossingOf(*row); at > RaceTime())
                crossings.push_back({row, *at});
    return crossings;
}

/// Though it was taken as listed. Where it does not fit, he may have been put a row too low.
bool mayBeClock(const Sense& listed, const Sense& clock)
{
    return clock.fits ? !isMuchNearer(listed, clock) : clock.change < listed.change;
}

}

std::optional<RaceTime> timeOf(const Arrivals::Row& rider)
{
    return rider ? RaceTime::stored(rider->temps, rider->centesimesTotals) : std::nullopt;
}

Arrivals::Row latestByClock(const Arrivals& race)
{
    Arrivals::Row latest = race.last();
    if (!race.startsApart())
        for (const Arrivals::Row& row : race.arrived())
            if (race.crossingOf(*row) > race.crossingOf(*latest))
                latest = row;
    return latest;
}

Arrivals::Row lastToCross(std::vector<Crossing> crossings)
{
    if (crossings.empty())
        return nullptr;
    const auto latest = std::ranges::max_element(crossings, {}, &Crossing::at);
    const Crossing first = *latest;
    const auto hasHisTime = [&](const Crossing& each) { return each.at == first.at; };
    const auto lastWithIt = std::find_if(crossings.rbegin(), crossings.rend(), hasHisTime).base();
    // Whoever was given his time with Enter alone does not speak for it. Behind others who came in one after the other
    // nobody is given it: there it was typed again.
    const auto between = std::remove_if(latest, lastWithIt, hasHisTime);
    if (cameInOneAfterTheOther({latest, between}))
        return first.rider;
    const auto others = std::move(lastWithIt, crossings.end(), between);
    return areLaterWithoutHim({crossings.begin(), latest}, {latest, others}) ? lastToCross({crossings.begin(), others})
                                                                             : first.rider;
}

Arrivals::Row lastToCross(const Arrivals& race)
{
    const std::vector<Crossing> crossings = crossingsOf(race);
    return crossings.empty() ? race.last() : lastToCross(crossings);
}

Arrivals::Row firstOfLastGroup(const Arrivals& race)
{
    const std::vector<Crossing> crossings = crossingsOf(race);
    const auto isAhead = [&](const Crossing& each) { return each.at != crossings.back().at; };
    const auto ahead = std::find_if(crossings.rbegin(), crossings.rend(), isAhead);
    return crossings.empty() ? race.last() : ahead.base()->rider;
}

NeighbourTimes NeighbourTimes::inFrontOf(const Arrivals& race, int before, int dorsal)
{
    if (race.startsApart())
        return {};
    Arrivals::Rows rows = race.arrived();
    if (const auto last = race.last(); last && before == 0)
        rows.push_back(last); // where he is tied, a higher bib may stand behind him
    const auto place = std::ranges::find(rows, before, [](const Arrivals::Row& row) { return row->id; });
    // Times may be typed behind the bibs: whoever has none yet says nothing.
    const auto isOther = [&](const Arrivals::Row& row) {
        return row->dorsal != dorsal && timeOf(row).value_or(RaceTime()) > RaceTime();
    };
    const auto ahead = std::find_if(std::reverse_iterator(place), rows.rend(), isOther);
    const auto behind = std::find_if(place, rows.end(), isOther);
    return {ahead == rows.rend() ? std::nullopt : race.crossingOf(**ahead),
        behind == rows.end() ? std::nullopt : race.crossingOf(**behind), before == 0,
        place != rows.end() && (*place)->dorsal == dorsal};
}

const platform::Text* NeighbourTimes::doubtAbout(std::optional<RaceTime> crossed) const
{
    if (crossed && ahead && crossed->seconds() < ahead->seconds())
        return &text::aquestTempsEsInferiorAAnterior;
    return crossed && behind && crossed->seconds() > behind->seconds() ? &text::aquestTempsEsSuperiorAlPosterior
                                                                       : nullptr;
}

std::optional<RaceTime> timeBeside(
    const Arrivals& race, const racedata::Finisher& rider, const racedata::Finisher& other)
{
    const auto crossed = race.crossingOf(other);
    return crossed && race.showsRiddenTimes() ? rider.riddenAt(*crossed) : crossed;
}

bool crossedTogether(const Arrivals& race, const racedata::Finisher& one, const racedata::Finisher& other)
{
    return common::storedText(race.crossingOf(one)) == common::storedText(race.crossingOf(other));
}

TypedTime TypedTime::understood(const Arrivals& race, const racedata::Finisher& rider, std::optional<RaceTime> typed,
    const Box& box, const NeighbourTimes& around)
{
    if (!typed || !race.showsRiddenTimes())
        return {typed};
    const RaceTime offset = racedata::offsetOf(rider);
    if (offset == RaceTime())
        return {typed, true};
    const RaceTime asRidden = *typed + offset, ridden = rider.riddenAt(*typed);
    const bool isShown = typed->text() == box.shown, isHis = typed->text() == rider.temps;
    // Nobody types what an Enter would have kept, unless he means the clock.
    const bool isTypedOver = box.became == ShownTime::typedOver;
    const bool isRepeated = isShown && isTypedOver && (around.isNext || isHis);
    if (!isRepeated && (isHis || (isShown && !isTypedOver)))
        return {asRidden, true};
    const RaceTime before = RaceTime::parse(box.shown).value_or(ridden);
    const Sense clock{!around.doubtAbout(typed), (ridden - before).magnitude()};
    const Sense listed{!around.doubtAbout(asRidden), isRepeated ? clock.change : (*typed - before).magnitude()};
    // Whoever keeps the beginning of his own listed time means another one of these, whatever the others have.
    const bool isHisCorrected = around.isHisPlace && box.became == ShownTime::changedAtItsEnd;
    if (isHisCorrected || isListed(listed, clock, around, box.became))
        return {asRidden, true, text::typedAsRidden.with(rider.dorsal, typed->text(), offset.text()),
            !isHisCorrected && mayBeClock(listed, clock) ? &text::timeOfClockOrRidden : nullptr};
    const bool mayBeListed = isRepeated || (around.isHisPlace && listed.change < clock.change);
    // Whoever types what is his already wants another time: his start may be wrong.
    const QString remark = ridden.text() == rider.temps
        ? text::hisTimeByClock.with(rider.dorsal, ridden.text(), typed->text(), offset.text(), asRidden.text())
        : text::typedByClock.with(rider.dorsal, ridden.text(), typed->text(), offset.text());
    return {typed, true, remark, mayBeListed ? &text::timeOfClockOrRidden : nullptr};
}

}
