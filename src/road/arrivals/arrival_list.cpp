#include "road/arrivals/arrival_list.h"

#include <algorithm>

namespace road {

ArrivalList::ArrivalList(const ArrivalBook& book, const std::vector<int>& inOrder)
{
    std::map<int, size_t> crossed;
    for (const int id : inOrder)
        crossed.emplace(id, crossed.size() + 1);
    for (const Arrivals& race : book.lists()) {
        const Rows riders = race.arrived();
        std::map<int, size_t> crossedWithBib; // a team has one, and was entered by one of its riders
        for (const Row& rider : riders)
            if (const auto found = crossed.find(rider->id); found != crossed.end())
                crossedWithBib.insert({rider->dorsal, found->second});
        size_t latest = 0; // whoever was entered elsewhere stands right behind the one before him
        for (const Row& rider : riders) {
            if (const auto found = crossedWithBib.find(rider->dorsal); found != crossedWithBib.end())
                latest = std::max(latest, found->second);
            lines_.push_back({rider, race.race().number, latest});
        }
    }
    std::ranges::stable_sort(lines_, {}, &Line::crossed);
}

ArrivalList::Rows ArrivalList::rows() const
{
    Rows rows;
    std::ranges::transform(lines_, std::back_inserter(rows), &Line::rider);
    return rows;
}

ArrivalList::Lines::const_iterator ArrivalList::find(int id) const
{
    return std::ranges::find_if(lines_, [&](const Line& line) { return line.rider->id == id; });
}

bool ArrivalList::areInOrder(const Line& one, const Line& other)
{
    return one.race == other.race || (one.crossed > 0 && other.crossed > 0);
}

ArrivalList::Row ArrivalList::ahead(int id) const
{
    const auto own = find(id);
    if (own == lines_.end())
        return nullptr;
    const auto isKnown = [&](const Line& line) { return areInOrder(*own, line); };
    const auto ahead = std::find_if(std::reverse_iterator(own), lines_.rend(), isKnown);
    return ahead == lines_.rend() ? nullptr : ahead->rider;
}

ArrivalList::Row ArrivalList::behind(int id) const
{
    const auto own = find(id);
    if (own == lines_.end())
        return nullptr;
    const auto behind = std::find_if(own + 1, lines_.end(), [&](const Line& line) { return areInOrder(*own, line); });
    return behind == lines_.end() ? nullptr : behind->rider;
}

ArrivalList::Rows ArrivalList::inOrderWith(int id) const
{
    Rows rows;
    if (const auto own = find(id); own != lines_.end())
        for (const Line& line : lines_)
            if (areInOrder(*own, line))
                rows.push_back(line.rider);
    return rows;
}

ArrivalList::Rows ArrivalList::behindPlace(int before, const Arrivals& race) const
{
    const auto place = find(before);
    if (place == lines_.end())
        return {nullptr};
    if (place->crossed == 0)
        return {place->rider};
    const auto behind = std::ranges::find(place, lines_.end(), race.race().number, &Line::race);
    return behind == lines_.end() ? Rows() : Rows{behind->rider};
}

}
