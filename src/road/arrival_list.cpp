#include "road/arrival_list.h"

#include <algorithm>

namespace road {

ArrivalList::ArrivalList(const ArrivalBook& book, const std::vector<int>& entered)
{
    std::map<int, size_t> crossed;
    for (const int id : entered)
        crossed.emplace(id, crossed.size() + 1);
    for (const Arrivals& race : book.lists()) {
        Lines lines;
        for (const Row& rider : race.arrived()) {
            const auto found = crossed.find(rider->id);
            lines.push_back({rider, race.race().number, found == crossed.end() ? 0 : found->second});
        }
        auto first = std::ranges::find_if(lines, [](const Line& line) { return line.crossed > 0; });
        while (first != lines.begin() && first != lines.end()
            && std::prev(first)->rider->dorsal == first->rider->dorsal) // a team
            --first;
        // Whoever was put in between others of his race stands right in front of the next one.
        size_t next = crossed.size() + 1;
        for (auto line = lines.end(); line != first;) {
            --line;
            next = line->crossed > 0 ? std::min(next, line->crossed) : next;
            line->crossed = next;
        }
        lines_.insert(lines_.end(), lines.begin(), lines.end());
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

ArrivalList::Row ArrivalList::behind(int id) const
{
    const auto own = find(id);
    if (own == lines_.end())
        return nullptr;
    const auto next = std::find_if(own + 1, lines_.end(), [&](const Line& line) { return areInOrder(*own, line); });
    return next == lines_.end() ? nullptr : next->rider;
}

ArrivalList::Neighbours ArrivalList::aroundPlace(int before, const Races& races) const
{
    const auto place = find(before);
    if (place == lines_.end())
        return {};
    const auto isNeighbour = [&](const Line& line) { return areInOrder(*place, line) && races.contains(line.race); };
    const auto ahead = std::find_if(std::reverse_iterator(place), lines_.rend(), isNeighbour);
    const auto behind = std::find_if(place, lines_.end(), isNeighbour);
    return {ahead == lines_.rend() ? nullptr : ahead->rider, behind == lines_.end() ? nullptr : behind->rider};
}

ArrivalList::Rows ArrivalList::behindPlace(int before, const Arrivals& race) const
{
    const auto place = find(before);
    if (place == lines_.end())
        return {nullptr};
    if (place->crossed == 0)
        return {place->rider};
    const Row behind = aroundPlace(before, {race.race().number}).behind;
    return behind ? Rows{behind} : Rows();
}

}
