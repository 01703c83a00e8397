#include "road/arrivals/neighbour_times.h"

#include "road/texts.h"

#include <algorithm>
#include <span>

namespace road {

using common::RaceTime;
using racedata::Arrivals;

namespace {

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

}

std::optional<RaceTime> timeOf(const Arrivals::Row& rider)
{
    return rider ? RaceTime::stored(rider->temps, rider->centesimesTotals) : std::nullopt;
}

std::vector<Crossing> crossingsOf(const Arrivals& race)
{
    std::vector<Crossing> crossings;
    if (!race.startsApart())
        for (const Arrivals::Row& row : race.arrived())
            if (const auto at = race.crossingOf(*row); at > RaceTime())
                crossings.push_back({row, *at, &race});
    return crossings;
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

Arrivals::Row latestOf(const std::vector<Crossing>& crossings)
{
    return crossings.empty() ? nullptr : std::ranges::max_element(crossings, {}, &Crossing::at)->rider;
}

bool mayLatestBeWrong(const std::vector<Crossing>& crossings)
{
    const auto latest = std::ranges::max_element(crossings, {}, &Crossing::at);
    const auto behind
        = std::find_if(latest, crossings.end(), [&](const Crossing& each) { return each.at < latest->at; });
    return behind != crossings.end()
        && std::all_of(behind, crossings.end(), [&](const Crossing& each) { return each.at == behind->at; })
        && std::all_of(crossings.begin(), latest, [&](const Crossing& each) { return each.at < behind->at; });
}

Arrivals::Row firstOfLastGroup(const std::vector<Crossing>& crossings)
{
    const auto isAhead = [&](const Crossing& each) { return each.at != crossings.back().at; };
    const auto ahead = std::find_if(crossings.rbegin(), crossings.rend(), isAhead);
    return crossings.empty() ? nullptr : ahead.base()->rider;
}

Arrivals::Row firstOfLastGroup(const Arrivals& race)
{
    const std::vector<Crossing> crossings = crossingsOf(race);
    return crossings.empty() ? race.last() : firstOfLastGroup(crossings);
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

}
