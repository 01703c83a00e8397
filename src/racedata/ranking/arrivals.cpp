#include "racedata/ranking/arrivals.h"

#include "common/stored_names.h"
#include "racedata/kind_rules.h"
#include "racedata/ranking/bonuses.h"
#include "racedata/timing/time_text.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

bool isMarked(const Finisher& rider)
{
    return rider.exequoArr.startsWith(u'*');
}

/// The less the better: laps behind, then the time. Whoever has no time comes last.
std::tuple<int, bool, RaceTime> resultOf(const Finisher& rider)
{
    const auto time = RaceTime::stored(rider.temps, rider.centesimes);
    return {rider.voltes, !time, time.value_or(RaceTime())};
}

/// In the list those who crossed together stand by bib.
std::pair<int, int> shownPlace(const Finisher& rider)
{
    return {rider.arribada, rider.dorsal};
}

}

Arrivals Arrivals::read(const platform::Database& database, const EventRace& race, common::RaceKind kind,
    TiedPoints points, TotalRule totals)
{
    Arrivals arrivals;
    arrivals.race_ = race;
    arrivals.points_ = points;
    arrivals.isRelay_ = rules::isRelay.holdsFor(kind.type);
    arrivals.ridesInTeams_ = rules::bibsAreShared.holdsFor(kind.type);
    arrivals.startsApart_ = rules::startsApart.holdsFor(kind);
    arrivals.hasSprints_ = rules::byPoints.holdsFor(kind.type);
    arrivals.storesTotals_ = rules::storedTotalsAreKept.holdsFor(kind);
    arrivals.totals_ = totals;
    const Condition field = race.condition();
    auto riders = readRows<Finisher>(
        database, tables::riders, allColumns<Finisher>(), field.where() + " ORDER BY dorsal,id", field.values);
    for (Finisher& rider : riders) {
        if (rider.hasArrived())
            arrivals.order_.push_back(arrivals.riders_.size());
        arrivals.riders_.push_back(std::make_shared<Finisher>(std::move(rider)));
    }
    if (!arrivals.hasSecondRun())
        arrivals.totals_.run = TotalRule::betterRun;
    arrivals.sortByNumber();
    arrivals.together_ = arrivals.sharingNumbers();
    return arrivals;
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

Arrivals::Rows Arrivals::onTheRoad() const
{
    Rows rows;
    for (size_t i = 0; i < riders_.size(); ++i)
        if (riders_[i]->isOnTheRoad() && arrivesFor(i))
            rows.push_back(riders_[i]);
    return rows;
}

Arrivals::Rows Arrivals::withdrawn() const
{
    Rows rows;
    std::copy_if(
        riders_.begin(), riders_.end(), std::back_inserter(rows), [](const Row& row) { return row->hasWithdrawn(); });
    return rows;
}

Arrivals::Row Arrivals::find(int id) const
{
    const auto found = std::find_if(riders_.begin(), riders_.end(), [&](const Row& row) { return row->id == id; });
    return found == riders_.end() ? nullptr : *found;
}

Arrivals::Rows Arrivals::withDorsal(int dorsal) const
{
    Rows rows;
    for (const size_t index : carrying(dorsal))
        rows.push_back(riders_[index]);
    return rows;
}

Arrivals::Rows Arrivals::crossingWith(int dorsal) const
{
    Rows rows;
    for (const size_t index : crossing(dorsal))
        rows.push_back(riders_[index]);
    return rows;
}

std::vector<size_t> Arrivals::crossing(int dorsal) const
{
    auto team = carrying(dorsal);
    const auto hasWithdrawn = [this](size_t index) { return riders_[index]->hasWithdrawn(); };
    if (ridesInTeams_ && !isRelay_ && !std::ranges::all_of(team, hasWithdrawn))
        std::erase_if(team, hasWithdrawn);
    return team;
}

std::vector<size_t> Arrivals::carrying(int dorsal) const
{
    std::vector<size_t> places;
    // Riders without a bib are never meant by one.
    if (dorsal <= 0)
        return places;
    const auto first = std::lower_bound(
        riders_.begin(), riders_.end(), dorsal, [](const Row& row, int wanted) { return row->dorsal < wanted; });
    for (auto row = first; row != riders_.end() && (*row)->dorsal == dorsal; ++row)
        places.push_back(size_t(row - riders_.begin()));
    return places;
}

std::vector<size_t> Arrivals::sharing(int id) const
{
    const auto rider = std::ranges::find(riders_, id, [](const Row& row) { return row->id; });
    if (rider == riders_.end())
        return {};
    if (!ridesInTeams_ || (*rider)->dorsal <= 0)
        return {size_t(rider - riders_.begin())};
    auto team = carrying((*rider)->dorsal);
    std::erase_if(team, [&](size_t index) { return riders_[index]->hasWithdrawn() != (*rider)->hasWithdrawn(); });
    return team;
}

std::vector<size_t> Arrivals::arrivedWith(int id) const
{
    auto places = sharing(id);
    std::erase_if(places, [this](size_t index) { return !riders_[index]->hasArrived(); });
    return places;
}

bool Arrivals::arrivesFor(size_t index) const
{
    if (!isRelay_)
        return true;
    const auto team = carrying(riders_[index]->dorsal);
    return std::none_of(
        team.begin(), team.end(), [&](size_t other) { return riders_[other]->copa > riders_[index]->copa; });
}

template <class Change>
void Arrivals::change(size_t index, Change change)
{
    auto changed = std::make_shared<Finisher>(*riders_[index]);
    change(*changed);
    if (!(*changed == *riders_[index]))
        riders_[index] = std::move(changed);
}

void Arrivals::setTime(Finisher& rider, std::optional<RaceTime> time) const
{
    rider.temps = common::storedText(time);
    rider.centesimes = rider.centesimesTotals = time ? time->fraction() : 0;
    // The time trial works times out again from start and arrival, and must come to this one.
    if (!rider.tempsArribada.isEmpty())
        rider.tempsArribada
            = time ? (timeOfText(rider.tempsSortida).value_or(RaceTime()) + *time).textWithThousandths() : QString();
    setTotal(rider);
}

void Arrivals::setTotal(Finisher& rider) const
{
    if (!storesTotals_)
        return;
    const auto total = totalOfRuns(timeOfText(rider.temps, rider.centesimes),
        timeOfText(rider.temps2, rider.centesimes2), addedToTime(rider), totals_);
    rider.tempsTotal = common::storedText(total);
    rider.centesimesTotals = total ? total->fraction() : 0;
}

bool Arrivals::hasSecondRun() const
{
    return storesTotals_
        && std::ranges::any_of(riders_, [](const Row& rider) { return timeOfText(rider->temps2).has_value(); });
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
    const auto timeOf = [this](size_t i) { return RaceTime::stored(riders_[i]->temps, riders_[i]->centesimesTotals); };
    const auto hasSameTime = [&](size_t i) { return timeOf(i) == timeOf(team.front()); };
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

void Arrivals::takeOut(size_t index)
{
    std::erase(order_, index);
}

void Arrivals::setNumber(const std::vector<size_t>& team, int number)
{
    for (const size_t index : team)
        change(index, [&](Finisher& rider) { rider.arribada = number; });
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

void Arrivals::cross(int dorsal, const Finish& finish, int before)
{
    std::vector<size_t> team = crossing(dorsal);
    for (const size_t index : team)
        change(index, [&](Finisher& rider) {
            setTime(rider, finish.time);
            rider.voltes = rider.voltesP = finish.laps;
            if (arrivesFor(index))
                rider.retirat = Status::arrived;
        });
    std::erase_if(team, [this](size_t index) { return !arrivesFor(index); });
    mark(team, finish.tied);
    putIn(team, before);
    if (finish.tied && !finish.isFirstOfTied)
        joinNeighbour(team, Neighbour::ofSameTime);
}

void Arrivals::posaArribada(int dorsal, const Finish& finish, int before)
{
    cross(dorsal, finish, before);
    renumber();
}

void Arrivals::posaArribades(const std::vector<std::pair<int, Finish>>& finishes)
{
    for (const auto& [dorsal, finish] : finishes)
        cross(dorsal, finish, 0);
    renumber();
}

void Arrivals::move(int id, int before)
{
    const auto team = arrivedWith(id);
    mark(team, false);
    putIn(team, before);
    renumber();
}

std::vector<int> Arrivals::joinByTime(const std::vector<std::set<int>>& races)
{
    constexpr int mostArrivals = 100'000; // so far apart are the numbers of two races
    std::vector<std::vector<size_t>> joining;
    for (const std::set<int>& ids : races)
        std::ranges::copy_if(order_, std::back_inserter(joining.emplace_back()),
            [&](size_t index) { return ids.contains(riders_[index]->id); });
    for (const auto& race : joining)
        std::ranges::for_each(race, [&](size_t index) { takeOut(index); });
    std::set<size_t> level;
    for (int number = 0; const auto& race : joining) {
        number += mostArrivals;
        for (const size_t index : race) {
            const auto result = resultOf(*riders_[index]);
            const auto ahead = std::find_if(
                order_.rbegin(), order_.rend(), [&](size_t other) { return resultOf(*riders_[other]) <= result; });
            const bool isLevel = ahead != order_.rend() && resultOf(*riders_[*ahead]) == result;
            // Among themselves those of one race have their order.
            if (isLevel && (std::ranges::find(race, *ahead) == race.end() || level.contains(*ahead)))
                level.insert(index);
            order_.insert(ahead.base(), index);
            change(index, [number](Finisher& rider) { rider.arribada += number; });
            together_[index] = isMarked(*riders_[index]);
        }
    }
    renumber();
    std::vector<int> bibs;
    std::ranges::transform(level, std::back_inserter(bibs), [this](size_t index) { return riders_[index]->dorsal; });
    return bibs;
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

void Arrivals::posaTemps(int id, std::optional<RaceTime> time)
{
    for (const size_t index : sharing(id))
        change(index, [&](Finisher& rider) { setTime(rider, time); });
}

void Arrivals::posaVoltes(int id, int laps)
{
    for (const size_t index : sharing(id))
        change(index, [&](Finisher& rider) { rider.voltes = rider.voltesP = laps; });
}

void Arrivals::posaBonifManual(int id, const QString& bonus)
{
    for (const size_t index : sharing(id))
        change(index, [&](Finisher& rider) {
            rider.bonifManual = bonus;
            sumaBonificacions(rider);
            setTotal(rider);
        });
}

void Arrivals::posaPenalTemps(int id, const QString& penalty)
{
    for (const size_t index : sharing(id))
        change(index, [&](Finisher& rider) {
            rider.penalTemps = penalty;
            setTotal(rider);
        });
}

void Arrivals::retiraCorredor(int dorsal, int etapa)
{
    for (const size_t index : crossing(dorsal)) {
        change(index, [&](Finisher& rider) {
            rider.retirat = Status::withdrawn;
            rider.etapaRet = etapa;
        });
        takeOut(index);
    }
    renumber();
}

void Arrivals::esborraCorredor(int id)
{
    auto team = sharing(id);
    // A team that has withdrawn comes back without who did not start; he is taken out of the withdrawn alone.
    const Row chosen = find(id);
    if (!isRelay_)
        std::erase_if(team, [&](size_t index) { return riders_[index]->didNotStart() != chosen->didNotStart(); });
    for (const size_t index : team) {
        change(index, [this](Finisher& rider) {
            if (rider.didNotStart())
                rider.IRM.clear();
            rider.retirat = Status::notArrived;
            for (QString* text : {&rider.exequoArr, &rider.exequo, &rider.temps, &rider.tempsArribada,
                     &rider.tempsTotal, &rider.bonifTemps, &rider.bonifManual, &rider.penalTemps})
                text->clear();
            for (int* number : {&rider.arribada, &rider.etapaRet, &rider.centesimes, &rider.centesimesTotals,
                     &rider.clasificacio, &rider.ClasCat})
                *number = 0;
            rider.puntometro = 0;
            if (!hasSprints_)
                for (int* number :
                    {&rider.voltes, &rider.voltesP, &rider.puntos, &rider.Pllocs, &rider.Sllocs, &rider.Tllocs})
                    *number = 0;
        });
        takeOut(index);
    }
    renumber();
}

std::optional<RaceTime> Arrivals::totalOf(const Finisher& rider, const TotalRules& rules) const
{
    return storesTotals_ ? RaceTime::stored(rider.tempsTotal) : rules.totalOf(rider);
}

void Arrivals::foraDeControlTemps(std::optional<RaceTime> latest, const TotalRules& rules)
{
    for (const size_t index : order_) {
        const auto total = totalOf(*riders_[index], rules);
        const Status status = latest && total && *total > *latest ? Status::outsideLimit : Status::arrived;
        if (riders_[index]->retirat != status)
            change(index, [&](Finisher& rider) { rider.retirat = status; });
    }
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

}
