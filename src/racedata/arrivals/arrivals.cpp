#include "racedata/arrivals/arrivals.h"

#include "common/stored_names.h"
#include "racedata/kind_rules.h"
#include "racedata/ranking/bonuses.h"
#include "racedata/timing/time_text.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

/// Of the laps that the sprints have counted as lost, those that everybody has lost stay: who has gained them may have
/// withdrawn.
void setLaps(Finisher& rider, int behind)
{
    rider.voltesP = std::max(0, rider.voltesP + behind - rider.voltes);
    rider.voltes = behind;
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
    arrivals.hasSprints_ = rules::withSprintsEntry.holdsFor(kind);
    arrivals.countsLapsInSprints_ = rules::byPoints.holdsFor(kind.type);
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

Arrivals::Rows Arrivals::onTheRoad() const
{
    Rows rows;
    for (size_t i = 0; i < riders_.size(); ++i)
        if (statusOf(*riders_[i]) == Status::notArrived && arrivesFor(i))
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

Status Arrivals::statusOf(const Finisher& rider) const
{
    if (isRelay_)
        for (const size_t index : carrying(rider.dorsal))
            if (riders_[index]->hasArrived())
                return riders_[index]->retirat;
    return rider.retirat;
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

std::optional<RaceTime> Arrivals::crossingOf(const Finisher& rider) const
{
    const bool hasLostOffset = !startsApart_ && !rider.tempsArribada.isEmpty();
    return hasLostOffset ? RaceTime::stored(rider.tempsArribada) : RaceTime::stored(rider.temps, rider.centesimes);
}

bool Arrivals::showsRiddenTimes() const
{
    return std::ranges::any_of(order_, [this](size_t index) {
        const Finisher& rider = *riders_[index];
        if (rider.tempsArribada.isEmpty())
            return false;
        const auto time = RaceTime::stored(rider.temps), crossed = crossingOf(rider);
        return time && crossed && time->seconds() != crossed->seconds();
    });
}

bool Arrivals::lacksStart(const Finisher& rider) const
{
    const auto hasStart = [](const Row& other) { return timeOfText(other->tempsSortida).has_value(); };
    return startsApart_ && !timeOfText(rider.tempsSortida) && std::ranges::any_of(riders_, hasStart);
}

void Arrivals::setTime(Finisher& rider, std::optional<RaceTime> time) const
{
    rider.temps = common::storedText(time);
    rider.centesimes = rider.centesimesTotals = time ? time->fraction() : 0;
    // Times are worked out again from start and arrival, and must come to this one, whatever start he is given yet.
    if (lacksStart(rider)) {
        rider.tempsArribada.clear();
    } else if (!rider.tempsArribada.isEmpty()) {
        const RaceTime start = timeOfText(rider.tempsSortida).value_or(offsetOf(rider));
        rider.tempsArribada = time ? (start + *time).textWithThousandths() : QString();
    }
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

void Arrivals::setCrossing(Finisher& rider, RaceTime crossed) const
{
    setTime(rider, rider.riddenAt(crossed));
    rider.tempsArribada = crossed.textWithThousandths();
}

void Arrivals::setFinish(Finisher& rider, const Finish& finish) const
{
    if (finish.losesOffset && finish.time)
        return setCrossing(rider, *finish.time);
    const bool isTimedFromStart = startsApart_ && !rider.tempsSortida.isEmpty();
    if (!isTimedFromStart)
        rider.tempsArribada.clear(); // the start offset is still to be taken off
    setTime(rider, finish.time);
}

void Arrivals::cross(int dorsal, const Finish& finish, int before)
{
    std::vector<size_t> team = crossing(dorsal);
    for (const size_t index : team) {
        change(index, [&](Finisher& rider) {
            setFinish(rider, finish);
            setLaps(rider, finish.laps);
            rider.retirat = arrivesFor(index) ? Status::arrived : Status::notArrived;
        });
        if (!arrivesFor(index))
            takeOut(index); // the laps may have had another member come in
    }
    std::erase_if(team, [this](size_t index) { return !arrivesFor(index); });
    mark(team, finish.tie != Finish::Tie::none);
    putIn(team, before);
    if (finish.tie == Finish::Tie::withPrevious)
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

void Arrivals::posaTemps(int id, std::optional<RaceTime> time)
{
    for (const size_t index : sharing(id))
        change(index, [&](Finisher& rider) { setTime(rider, time); });
}

void Arrivals::correctCrossing(int id, RaceTime crossed)
{
    for (const size_t index : sharing(id))
        change(index, [&](Finisher& rider) { setCrossing(rider, crossed); });
}

void Arrivals::posaVoltes(int id, int laps)
{
    for (const size_t index : sharing(id))
        change(index, [&](Finisher& rider) { setLaps(rider, laps); });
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
    if (chosen && chosen->hasWithdrawn() && hasTimesOfHisOwn(*chosen))
        return returnWithTimes(team);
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
                rider.puntos = rider.Pllocs = rider.Sllocs = rider.Tllocs = 0;
            if (!countsLapsInSprints_)
                rider.voltes = rider.voltesP = 0;
        });
        takeOut(index);
    }
    renumber();
}

bool Arrivals::hasTimesOfHisOwn(const Finisher& rider) const
{
    return startsApart_ && (!rider.temps.isEmpty() || !rider.temps2.isEmpty());
}

void Arrivals::returnWithTimes(const std::vector<size_t>& team)
{
    std::set<int> arrived;
    for (const size_t index : team) {
        const Finisher& was = *riders_[index];
        // Of two runs the one that counts may be missing.
        const bool hasResult = !(storesTotals_ ? was.tempsTotal : was.temps).isEmpty();
        if (hasResult) {
            arrived.insert(was.id);
            order_.push_back(index);
        }
        change(index, [hasResult](Finisher& rider) {
            if (rider.didNotStart())
                rider.IRM.clear();
            rider.retirat = hasResult ? Status::arrived : Status::notArrived;
            rider.etapaRet = 0;
        });
    }
    joinByTime({arrived});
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

}
