#include "road/imports/former_finishes.h"

#include "road/texts.h"

#include <algorithm>
#include <map>

namespace road {

using common::RaceTime;
using racedata::Arrivals;
using riders::ImportReport;

namespace {

/// Which of these numbers stand in their order: as many as can.
std::set<int> leftInOrder(const std::vector<int>& numbers)
{
    std::vector<size_t> ends; // of the rows of each length, each with the least number that it can end in
    std::vector<std::optional<size_t>> before(numbers.size());
    for (size_t i = 0; i < numbers.size(); ++i) {
        const auto end = std::ranges::lower_bound(ends, numbers[i], {}, [&](size_t at) { return numbers[at]; });
        if (end != ends.begin())
            before[i] = *std::prev(end);
        if (end == ends.end())
            ends.push_back(i);
        else
            *end = i;
    }
    std::set<int> kept;
    for (auto at = ends.empty() ? std::nullopt : std::optional(ends.back()); at; at = before[*at])
        kept.insert(numbers[*at]);
    return kept;
}

}

BesidesTheFile::BesidesTheFile(const ArrivalBook& book, const std::vector<TakenFinish>& taken)
{
    std::set<int> inFile, passed;
    for (const TakenFinish& each : taken)
        if (inFile.insert(each.dorsal).second && book.isInRace(each.dorsal))
            races.insert(book.numberOf(each.dorsal));
    for (const auto& rider : book.arrived()) {
        const int race = book.numberOf(rider->dorsal);
        if (inFile.contains(rider->dorsal)) {
            passed.insert(race);
        } else if (races.contains(race)) {
            dorsals.insert(rider->dorsal);
            if (passed.contains(race) && !book.raceOf(*rider).startsApart()) // there the timing numbers by time
                last = rider->dorsal;
        }
    }
    areMost = dorsals.size() > inFile.size();
}

void nameOtherFinishes(
    const ArrivalBook& book, const Arrivals::Rows& before, const std::vector<TakenFinish>& taken, ImportReport& report)
{
    std::map<int, int> placeOf; // in `before`, of a bib
    for (int place = 0; const auto& rider : before)
        placeOf.try_emplace(rider->dorsal, place++);
    std::map<int, riders::ImportLine> lineOf;
    for (const TakenFinish& each : taken)
        if (placeOf.contains(each.dorsal))
            lineOf.try_emplace(each.dorsal, each.line);
    const Arrivals::Rows after = book.arrived();
    std::vector<int> places;
    for (const auto& rider : after)
        if (lineOf.contains(rider->dorsal))
            places.push_back(placeOf.at(rider->dorsal));

    const std::set<int> kept = leftInOrder(places);
    const bool hadTimes = std::ranges::any_of(
        before, [](const auto& rider) { return RaceTime::storedOrZero(rider->temps).seconds() > 0; });
    std::vector<riders::ImportNote> withOtherTime;
    for (const auto& rider : after) {
        const auto line = lineOf.find(rider->dorsal);
        if (line == lineOf.end())
            continue;
        const int place = placeOf.at(rider->dorsal);
        const auto& former = *before[size_t(place)];
        const Arrivals& race = book.raceOf(*rider);
        QStringList had;
        if (!kept.contains(place) && !race.startsApart()) // there the timing numbers by time
            had << text::hadArrival.with(former.arribada);
        if (former.voltes != rider->voltes)
            had << text::hadLostLaps.with(former.voltes);
        if (former.exequoArr != rider->exequoArr)
            had << text::wasTied;
        auto& concerned = had.isEmpty() ? withOtherTime : report.undone;
        if (hadTimes && race.crossingOf(former) != race.crossingOf(*rider)) // start offsets may have been taken off
            had << text::hadTime.with(former.temps);
        if (!had.isEmpty())
            concerned.push_back({line->second.number, line->second.text, had.join(u' ')});
        lineOf.erase(line); // a relay team has one bib
    }
    const bool isOtherClock = withOtherTime.size() * 2 > places.size(); // nobody has decided that
    auto& notes = isOtherClock ? report.remarks : report.undone;
    notes.insert(isOtherClock ? notes.begin() : notes.end(), withOtherTime.begin(), withOtherTime.end());
}

}
