// Who stands where among the arrivals, who is tied, and the numbers that both give.
#include "racedata/arrivals/arrivals.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

bool isMarked(const Finisher& rider)
{
    return rider.exequoArr.startsWith(u'*');
}

/// In the list those who crossed together stand by bib.
std::pair<int, int> shownPlace(const Finisher& rider)
{
    return {rider.arribada, rider.dorsal};
}

}

std::tuple<int, bool, RaceTime> Arrivals::resultOf(const Finisher& rider) const
{
    const auto crossed = storesTotals_ ? RaceTime::stored(rider.tempsTotal, rider.centesimesTotals) : crossingOf(rider);
    return {rider.voltes, !crossed, crossed.value_or(RaceTime())};
}

Arrivals::Rows Arrivals::arrived() const
{
    Rows rows;
    rows.reserve(order_.size());
    for (const size_t index : order_)
        rows.push_back(riders_[index]);
    std::ranges::stable_sort(rows, {}, [](const Row& row) { return shownPlace(*row); });
    return rows;
}

void Arrivals::renumber()
{
    struct Number {
        int arribada = 0;
        double puntometro = 0;
    };
    std::vector<Number> numbers(order_.size());
    posarPuntometro(
        numbers, [&](size_t a, size_t b) { return areTogether(order_[a], order_[b]); }, points_);
    for (size_t i = 0; i < order_.size(); ++i) {
        const Number& number = numbers[i];
        const Finisher& rider = *riders_[order_[i]];
        if (rider.arribada != number.arribada || rider.puntometro != number.puntometro)
            change(order_[i], [&](Finisher& changed) {
                changed.arribada = number.arribada;
                changed.puntometro = number.puntometro;
            });
    }
    const auto together = sharingNumbers();
    // Only for them: a downhill that passes for another kind of race has the starts of its second run there.
    for (size_t i = 0; i < order_.size(); ++i)
        if (together[order_[i]] && !startsApart_)
            change(order_[i], [&](Finisher& rider) { rider.orden2 = int(i) + 1 - rider.arribada; });
    sortByNumber();
    // Whom somebody else's correction has left alone is tied no longer.
    for (size_t i = 0; i < riders_.size(); ++i)
        if (together_[i] && !together[i])
            change(i, [](Finisher& rider) { rider.exequoArr = QString(); });
    together_ = together;
}

void Arrivals::sortByNumber()
{
    std::ranges::sort(order_, {}, [this](size_t index) {
        const Finisher& rider = *riders_[index];
        return std::tuple(rider.arribada, startsApart_ ? 0 : rider.orden2, index);
    });
}

bool Arrivals::areTogether(size_t before, size_t after) const
{
    const Finisher& a = *riders_[before];
    const Finisher& b = *riders_[after];
    if (ridesInTeams_ && a.dorsal > 0 && a.dorsal == b.dorsal)
        return true;
    if (a.arribada != b.arribada)
        return false;
    return (isMarked(a) && isMarked(b))
        || (startsApart_ && together_[before] && together_[after] && resultOf(a) == resultOf(b));
}

std::vector<bool> Arrivals::sharingNumbers() const
{
    std::vector<bool> sharing(riders_.size());
    for (size_t i = 1; i < order_.size(); ++i)
        if (riders_[order_[i]]->arribada == riders_[order_[i - 1]]->arribada)
            sharing[order_[i]] = sharing[order_[i - 1]] = true;
    return sharing;
}

void Arrivals::takeOut(size_t index)
{
    std::erase(order_, index);
}

void Arrivals::putIn(const std::vector<size_t>& team, int before)
{
    const Row behind = find(before);
    const auto isListed = [&](size_t index) { return std::ranges::find(order_, index) != order_.end(); };
    const bool isOfTeam = std::ranges::any_of(team, [&](size_t index) { return riders_[index] == behind; });
    if (team.empty() || (isOfTeam && std::ranges::all_of(team, isListed)))
        return; // in front of himself he keeps his place, and the others theirs
    for (const size_t index : team)
        takeOut(index);
    setNumber(team, -1 - int(team.front())); // nobody else's, until all are numbered again
    const auto isAhead = [&](size_t index) {
        return !behind || !behind->hasArrived() || shownPlace(*riders_[index]) < shownPlace(*behind);
    };
    order_.insert(std::ranges::stable_partition(order_, isAhead).begin(), team.begin(), team.end());
}

void Arrivals::setNumber(const std::vector<size_t>& team, int number)
{
    for (const size_t index : team)
        change(index, [&](Finisher& rider) { rider.arribada = number; });
}

void Arrivals::mark(const std::vector<size_t>& team, bool tied)
{
    for (const size_t index : team) {
        change(index, [&](Finisher& rider) { rider.exequoArr = tied ? "*" : ""; });
        together_[index] = false;
    }
}

/// Those who crossed together are marked and have one number: another group may stand beside them.
void Arrivals::joinNeighbour(const std::vector<size_t>& team, Neighbour neighbour)
{
    if (team.empty())
        return;
    const auto hasSameTime = [&](size_t i) { return crossingOf(*riders_[i]) == crossingOf(*riders_[team.front()]); };
    const auto placeOf = [this](size_t i) { return std::ranges::find(order_, i) - order_.begin(); };
    std::vector<size_t> marked;
    for (const auto place : {placeOf(team.front()) - 1, placeOf(team.back()) + 1})
        if (place >= 0 && place < std::ssize(order_) && isMarked(*riders_[order_[size_t(place)]]))
            marked.push_back(order_[size_t(place)]);
    const auto isAlone = [&](size_t i) {
        return std::ranges::count(order_, riders_[i]->arribada, [&](size_t o) { return riders_[o]->arribada; }) == 1;
    };
    // Better one with the same time; better one who is alone, as he waits for somebody.
    const auto joined
        = std::ranges::min_element(marked, {}, [&](size_t i) { return std::pair(!hasSameTime(i), !isAlone(i)); });
    if (joined != marked.end() && (neighbour == Neighbour::any || hasSameTime(*joined)))
        setNumber(team, riders_[*joined]->arribada);
}

void Arrivals::move(int id, int before)
{
    const auto team = arrivedWith(id);
    mark(team, false);
    putIn(team, before);
    renumber();
}

void Arrivals::posaExequoArribada(int id, bool tied)
{
    const auto team = arrivedWith(id);
    mark(team, tied);
    if (tied) {
        joinNeighbour(team, Neighbour::any);
    } else if (startsApart_ && !team.empty()) {
        // Nobody crossed between others there: those who stay tied stay together.
        const auto numberOf = [this](size_t index) { return riders_[index]->arribada; };
        std::ranges::stable_partition(std::ranges::equal_range(order_, numberOf(team.front()), {}, numberOf),
            [&](size_t index) { return std::ranges::find(team, index) == team.end(); });
    }
    renumber();
}

bool Arrivals::takeBackTies(const Arrivals& before, const Arrivals& after)
{
    const auto place = [](const Row& rider) {
        return std::tuple(rider->id, rider->hasArrived(), rider->arribada, rider->exequoArr, rider->orden2);
    };
    if (!std::ranges::equal(riders_, after.riders_, {}, place, place))
        return false;
    for (size_t i = 0; i < riders_.size(); ++i)
        change(i, [&was = *before.riders_[i]](Finisher& rider) {
            rider.arribada = was.arribada;
            rider.puntometro = was.puntometro;
            rider.exequoArr = was.exequoArr;
            rider.orden2 = was.orden2;
        });
    sortByNumber();
    together_ = sharingNumbers();
    return true;
}

void Arrivals::shareFirstPlace(const std::vector<size_t>& race, QHash<int, int>& placesAtLine) const
{
    for (size_t i = 1; i < race.size(); ++i)
        if (areTogether(race[i - 1], race[i]))
            placesAtLine[riders_[race[i]]->id] = placesAtLine.value(riders_[race[i - 1]]->id);
}

/// Behind whoever has a better result, or the same and crossed before him.
std::vector<size_t>::const_iterator Arrivals::placeByTime(size_t index, const QHash<int, int>& placesAtLine) const
{
    const Finisher& rider = *riders_[index];
    const auto result = resultOf(rider);
    const int crossed = placesAtLine.value(rider.id);
    const auto hasCrossedLater = [&](size_t place) {
        const Finisher& other = *riders_[place];
        return resultOf(other) == result && crossed && placesAtLine.value(other.id) > crossed;
    };
    const auto isAhead = [&](size_t place) { return resultOf(*riders_[place]) <= result && !hasCrossedLater(place); };
    const auto behindThem = std::find_if(order_.rbegin(), order_.rend(), isAhead).base();
    // Somebody who was given a better time than he came in with may stand behind those with the time of this rider.
    return std::find_if(order_.begin(), behindThem, hasCrossedLater);
}

std::vector<int> Arrivals::joinByTime(const std::vector<std::set<int>>& races, QHash<int, int> placesAtLine)
{
    constexpr int mostArrivals = 100'000; // so far apart are the numbers of two races
    std::vector<std::vector<size_t>> joining;
    for (const std::set<int>& ids : races)
        std::ranges::copy_if(order_, std::back_inserter(joining.emplace_back()),
            [&](size_t index) { return ids.contains(riders_[index]->id); });
    for (const auto& race : joining) {
        std::ranges::for_each(race, [&](size_t index) { takeOut(index); });
        shareFirstPlace(race, placesAtLine);
    }
    shareFirstPlace(order_, placesAtLine);
    std::set<size_t> guessed;
    for (int number = 0; const auto& race : joining) {
        // Among themselves those of one race have their order. Who is tied may be so with riders of another one.
        const auto isOrderKnown = [&](size_t ahead, size_t index) {
            return std::ranges::find(race, ahead) != race.end()
                || (placesAtLine.value(riders_[index]->id) && placesAtLine.value(riders_[ahead]->id)
                    && !isMarked(*riders_[index]));
        };
        number += mostArrivals;
        for (const size_t index : race) {
            const auto place = placeByTime(index, placesAtLine);
            if (place != order_.begin()) {
                const size_t ahead = *std::prev(place);
                const bool areLevel = resultOf(*riders_[ahead]) == resultOf(*riders_[index]);
                if (areLevel && (!isOrderKnown(ahead, index) || guessed.contains(ahead)))
                    guessed.insert(index);
            }
            order_.insert(place, index);
            change(index, [number](Finisher& changed) { changed.arribada += number; });
            together_[index] = isMarked(*riders_[index]);
        }
    }
    renumber();
    std::vector<int> bibs;
    std::ranges::transform(guessed, std::back_inserter(bibs), [this](size_t index) { return riders_[index]->dorsal; });
    return bibs;
}

}
