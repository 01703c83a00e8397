#include "road/neighbour_times.h"

#include "road/texts.h"

#include <algorithm>

namespace road {

using common::RaceTime;
using racedata::Arrivals;

namespace {

/// `step` is -1 for the arrival ahead, 1 for the one behind.
Arrivals::Row beside(const Arrivals& race, int id, int step)
{
    const Arrivals::Rows rows = race.arrived();
    const auto own = std::ranges::find(rows, id, [](const Arrivals::Row& row) { return row->id; });
    const auto place = own - rows.begin() + step;
    return own != rows.end() && place >= 0 && place < std::ssize(rows) ? rows[size_t(place)] : nullptr;
}

}

std::optional<RaceTime> timeOf(const Arrivals::Row& rider)
{
    return rider ? RaceTime::stored(rider->temps, rider->centesimesTotals) : std::nullopt;
}

Arrivals::Row neighbourInFrontOf(const Arrivals& race, int id)
{
    const auto ahead = beside(race, id, -1);
    return ahead ? ahead : race.find(id);
}

RaceTime offsetTakenOff(const racedata::Finisher& rider)
{
    const auto time = RaceTime::stored(rider.temps, rider.centesimes);
    return time && !rider.tempsArribada.isEmpty() ? RaceTime::storedOrZero(rider.tempsArribada) - *time : RaceTime();
}

bool isBeforeTheLast(const Arrivals& race, int dorsal, RaceTime time)
{
    Arrivals::Rows rows = race.arrived();
    if (const auto last = race.last())
        rows.push_back(last); // where he is tied, a higher bib may stand behind him
    const auto last = std::find_if(rows.rbegin(), rows.rend(), [&](const auto& row) { return row->dorsal != dorsal; });
    const auto before = last == rows.rend() ? std::nullopt : timeOf(*last);
    return before && time.seconds() < before->seconds();
}

const platform::Text* doubtOnCorrection(const Arrivals& race, int id, RaceTime time, Neighbours compared)
{
    if (const auto ahead = timeOf(beside(race, id, -1)); ahead && time.seconds() < ahead->seconds())
        return &text::aquestTempsEsInferiorAAnterior;
    const auto behind = compared == Neighbours::both ? timeOf(beside(race, id, 1)) : std::nullopt;
    return behind && time.seconds() > behind->seconds() ? &text::aquestTempsEsSuperiorAlPosterior : nullptr;
}

Arrivals::Row arrivalBehind(const Arrivals& race, int id)
{
    return beside(race, id, 1);
}

}
