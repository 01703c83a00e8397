#include "screens/display/arrivals.h"

#include "platform/text/numbers.h"

#include <algorithm>

namespace screens {

using common::RaceTime;
using racedata::Rider;

namespace {

/// Of "12-Vidal , Oriol" the bib and the name as lists show it.
std::pair<int, QString> bibAndName(const QString& rider)
{
    const int bib = int(platform::leadingNumber(rider));
    QString name = bib > 0 ? rider.section(u'-', 1) : rider;
    return {bib, name.replace(" , ", ", ").trimmed()};
}

/// Those who have arrived in his race of the event.
const Riders& rankedWith(int bib, const ShownRace& race, const RankedLists& lists)
{
    static const Riders nobody;
    const auto rider = std::ranges::find(race.riders, bib, &Rider::dorsal);
    for (const ShownGroup& each : lists.races)
        if (each.title.isEmpty() || (rider != race.riders.end() && each.categories.contains(rider->categoria)))
            return each.race;
    return nobody;
}

/// A time that equals a ranked one takes the place after it.
int placeOf(RaceTime running, const Riders& ranked)
{
    const auto behind = std::find_if(ranked.begin(), ranked.end(), [running](const Rider& rider) {
        const auto time = RaceTime::stored(rider.temps);
        return time && running.seconds() < time->seconds();
    });
    return int(behind - ranked.begin()) + 1;
}

}

std::array<ArrivedRider, 2> arrivedRiders(const ShownRace& race, const RankedLists& lists)
{
    std::array<ArrivedRider, 2> riders;
    for (size_t i = 0; i < riders.size(); ++i) {
        const LastAndNext::Arrived& arrived = race.arrivals.arrived[i];
        const auto [bib, name] = bibAndName(arrived.rider);
        riders[i] = {arrived.dorsal > 0 ? arrived.dorsal : bib, name, arrived.time.left(8), arrived.time.mid(9)};
        const Riders& ranked = rankedWith(riders[i].dorsal, race, lists);
        const auto own = std::find_if(ranked.begin(), ranked.end(),
            [bib = riders[i].dorsal](const Rider& rider) { return bib > 0 && rider.dorsal == bib; });
        if (own != ranked.end())
            riders[i].place = own->clasificacio;
    }
    return riders;
}

std::array<ExpectedRider, 2> expectedRiders(
    const ShownRace& race, const RankedLists& lists, std::optional<RaceTime> clock)
{
    std::array<ExpectedRider, 2> riders;
    for (size_t i = 0; i < riders.size(); ++i) {
        const LastAndNext::Expected& expected = race.arrivals.expected[i];
        const auto [bib, name] = bibAndName(expected.rider);
        riders[i] = {bib, name, {}};
        const QString start = expected.start.trimmed();
        const auto since = start.isEmpty() ? std::nullopt : RaceTime::stored(start);
        if (name.isEmpty() || !clock || !since || *clock <= *since)
            continue;
        const Riders& ranked = rankedWith(bib, race, lists);
        const auto best = ranked.empty() ? std::nullopt : RaceTime::stored(ranked.front().tempsTotal);
        riders[i].running = *clock - *since;
        riders[i].isLate = best && *best > RaceTime() && *riders[i].running > *best;
        if (i == 0 && !ranked.empty())
            riders[i].place = placeOf(*riders[i].running, ranked);
    }
    return riders;
}

}
