#include "mtb/classification/lap_results.h"

#include "mtb/classification/lap_pace.h"
#include "mtb/kind_rules.h"
#include "mtb/race/lap_shares.h"
#include "racedata/ranking/bonuses.h"

#include <QSet>

#include <map>

namespace mtb {

using common::RaceTime;
using racedata::Status;

namespace {

void clearResults(Rider& rider)
{
    rider.retirat = Status::notArrived;
    rider.etapaRet = rider.clasificacio = rider.ClasCat = rider.arribada = rider.voltes = rider.voltesG = 0;
    rider.centesimes = rider.centesimesTotals = 0;
    for (QString* text :
        {&rider.exequo, &rider.temps, &rider.tempsTotal, &rider.tempsArribada, &rider.diferencia, &rider.Unitats})
        text->clear();
}

/// A pass from before the rider's own start gives no time: it must not win the race.
void takePass(Rider& rider, const DadesPas& pass, const QString& withoutTime)
{
    if (const auto time = pass.time()) {
        const RaceTime ridden = time->cutTo(1000) - offsetOf(rider);
        rider.temps = common::storedText(ridden.isNegative() ? std::nullopt : std::optional(ridden));
    } else {
        rider.temps = withoutTime;
    }
    rider.tempsTotal = rider.temps;
    rider.centesimes = rider.centesimesTotals = pass.Centesimes;
    rider.arribada = pass.Posicio;
}

/// Which lap the race is in; where one list holds all passes, that of its head.
int lapInWork(const std::vector<Rider>& riders, const LapsByBib& byBib, const LapBook& book, const LapOptions& options)
{
    if (!options.singleEntry)
        return book.voltaActual();
    int laps = 0;
    for (const Rider& rider : riders)
        if (const auto ridden = byBib.constFind(rider.dorsal);
            ridden != byBib.cend() && rider.retirat != Status::withdrawn && rider.dorsal > 0)
            laps = std::max(laps, ridden->back().lap);
    return laps;
}

/// A lap at whose end a rider was not seen seems much longer than his others. Of a single one nobody can tell.
bool mayLackPass(const RiddenLaps& ridden, RaceTime start)
{
    RaceTime before = start, shortest = common::wholeDay, longest;
    for (const RiddenLap& lap : ridden) {
        if (!lap.seen)
            return true;
        shortest = std::min(shortest, *lap.seen - before);
        longest = std::max(longest, *lap.seen - before);
        before = *lap.seen;
    }
    return ridden.size() == 1 || !shares::lackingPass.isMissed(longest, shortest);
}

/// By group, the order of the lap with which its winner has come in.
std::map<int, int> finishesOfWinners(const std::vector<Rider>& riders, const LapsByBib& byBib, const TimedRace& timed)
{
    std::map<int, int> finishes;
    const auto arrives = [&](int group, int order) {
        const auto winner = finishes.try_emplace(group, order).first;
        winner->second = std::min(winner->second, order);
    };
    const auto comesIn = [&](const Rider& rider, const RiddenLap& last) {
        arrives(timed.groupOf(rider), last.order);
        if (timed.lapsDue(rider) == timed.laps)
            arrives(0, last.order); // riders of no group ride these laps
    };
    for (const Rider& rider : riders)
        if (const auto laps = byBib.constFind(rider.dorsal); laps != byBib.cend() && rider.dorsal > 0)
            for (const RiddenLap& ridden : *laps)
                if (ridden.isFinish)
                    comesIn(rider, ridden);
    for (const auto& [rider, last] : leadersAtFinish(riders, byBib, timed))
        comesIn(*rider, *last);
    return finishes;
}

void giveResults(Rider& rider, const RiddenLaps& ridden, int lapInWork, const std::map<int, int>& winners,
    const TimedRace& timed, const LapOptions& options)
{
    const bool countsLaps = timed.laps > 0;
    const int due = countsLaps ? timed.lapsDue(rider) : 0;
    const auto winner = winners.find(timed.groupOf(rider));
    const bool isWon = winner != winners.end();
    // A race whose laps were too few at first may be won though it has fewer lists.
    const int lap = isWon ? due : std::min(lapInWork, due);
    const int laps = int(ridden.size());
    // Without several laps to count, a second pass replaces the first.
    rider.voltesG = timed.laps <= 1 ? std::min(laps, timed.laps) : laps;
    rider.voltes = lap - rider.voltesG;

    if (ridden.empty() || ridden.back().pass->Temps == u"00:00:00")
        return;
    const DadesPas& last = *ridden.back().pass;
    // The leader of a longer race opens the lists: who is laps behind may stand in that of his last lap too early.
    const bool isBehindWinner = isWon && ridden.back().lap >= due && ridden.back().order >= winner->second;
    // Past points on the course nobody is lapped: whoever stands in the last list has come home, and nobody else.
    const bool isHome = timed.hasPoints ? ridden.back().lap >= due : isBehindWinner || ridden.back().mayBeFinish;
    if (lap < due) {
        takePass(rider, last, {});
    } else if (options.classifiesAll || isHome) {
        takePass(rider, last, RaceTime().text());
        rider.retirat = Status::arrived;
        rider.tempsArribada = last.Temps + u':' + QString::number(last.Centesimes);
    }
}

/// Of a relay team only one member has its laps.
bool isOnHisLap(const Rider& rider, const RiddenLaps& ridden, RaceTime now)
{
    if (rider.retirat != Status::notArrived || rider.arribada > 0 || rider.voltesG == 0 || ridden.empty())
        return false;
    const auto seen = ridden.back().seen;
    return seen
        && shares::stillRiding.isMissed(RaceTime(rider.voltesG * (now - *seen).thousandths()), *seen - offsetOf(rider));
}

/// Each list counts its places from 1. Of riders with the same laps, whoever has passed last in an earlier one comes
/// first.
void numberThroughLaps(std::vector<Rider>& riders, const LapsByBib& byBib)
{
    const auto lastPass = [&](const Rider& rider) {
        const auto ridden = byBib.constFind(rider.dorsal);
        return ridden == byBib.cend() ? Place() : Place{ridden->back().list, ridden->back().pass->Posicio};
    };
    std::map<std::pair<int, Place>, std::vector<Rider*>> inOrder; // several share a bib
    for (Rider& rider : riders)
        if (rider.arribada > 0 && rider.retirat != Status::withdrawn)
            inOrder[{rider.voltes, lastPass(rider)}].push_back(&rider);
    int number = 0;
    for (const auto& [order, arrived] : inOrder) {
        ++number;
        for (Rider* rider : arrived)
            rider->arribada = number;
    }
}

/// Where times are taken at all, a pass without one must not come before them.
void putUntimedBehind(std::vector<Rider>& riders, const LapsByBib& byBib)
{
    const auto isUntimed
        = [](const RiddenLaps& ridden) { return !ridden.empty() && ridden.back().pass->Temps.isEmpty(); };
    if (std::ranges::all_of(byBib, isUntimed))
        return;
    for (Rider& rider : riders)
        if (rider.arribada > 0 && rider.retirat != Status::withdrawn && isUntimed(byBib.value(rider.dorsal)))
            rider.temps = rider.tempsTotal = common::storedText({});
}

}

RaceTime totalTime(RaceTime ridden, const Rider& rider, const TimedRace& timed)
{
    return timed.countsBonuses ? std::max(ridden + racedata::addedToTime(rider), RaceTime()) : ridden;
}

Leaders leadersAtFinish(const std::vector<Rider>& riders, const LapsByBib& byBib, const TimedRace& timed)
{
    std::map<int, Leaders::value_type> heads; // by list
    for (const Rider& rider : riders)
        if (const auto laps = byBib.constFind(rider.dorsal); laps != byBib.cend() && rider.dorsal > 0)
            for (const RiddenLap& ridden : *laps) {
                auto& head = heads[std::min(ridden.list, ridden.lap)]; // who was told late stands in a later one
                if (!head.first || ridden.order < head.second->order)
                    head = {&rider, &ridden};
            }
    Leaders leaders;
    for (const auto& [list, head] : heads)
        if (const auto& [rider, last] = head;
            last->lap == timed.lapsDue(*rider) && mayLackPass(byBib[rider->dorsal], offsetOf(*rider)))
            leaders.push_back(head);
    return leaders;
}

std::vector<const DadesPas*> passesByLap(const RiddenLaps& ridden, int due, const LapOptions& options)
{
    if (ridden.empty())
        return {};
    const int last = due > 0 ? std::min(ridden.back().lap, due) : ridden.back().lap;
    std::vector<const DadesPas*> laps(options.singleEntry ? ridden.size() : std::max(ridden.size(), size_t(last)));
    // Of several in one list the earlier ones belong to the laps before.
    size_t free = laps.size();
    for (size_t i = ridden.size(); i-- > 0;) {
        free = std::clamp(size_t(ridden[i].lap), i + 1, free) - 1;
        laps[free] = ridden[i].pass;
    }
    return laps;
}

void calculaResultatsVoltes(std::vector<Rider>& riders, const LapsByBib& byBib, const LapBook& book,
    const TimedRace& timed, const LapOptions& options)
{
    const int lap = lapInWork(riders, byBib, book, options);
    const std::map<int, int> winners = finishesOfWinners(riders, byBib, timed);
    const RidersOfLap riding(riders, timed, book.voltaActual());
    for (Rider& rider : riders) {
        if (rider.retirat == Status::withdrawn || rider.dorsal <= 0)
            continue;
        clearResults(rider);
        if (riding.has(rider))
            giveResults(rider, byBib.value(rider.dorsal), lap, winners, timed, options);
        if (const auto ridden = RaceTime::stored(rider.temps); ridden && !rider.temps.isEmpty())
            rider.tempsTotal = totalTime(*ridden, rider, timed).text();
    }
    numberThroughLaps(riders, byBib);
    putUntimedBehind(riders, byBib);
}

std::vector<Rider> ridersExpected(const std::vector<Rider>& riders, const LapsByBib& byBib, RaceTime now)
{
    std::vector<Rider> expected;
    if (!isOfAnotherDay(now, byBib))
        std::ranges::copy_if(riders, std::back_inserter(expected),
            [&](const Rider& rider) { return isOnHisLap(rider, byBib.value(rider.dorsal), now); });
    return expected;
}

void leavePlacesFree(std::vector<Rider>& ranked, const std::vector<Rider>& expected, bool longerRaceLeads)
{
    // On the lap that he has still to end, a rider counts as one lap behind.
    const auto standing
        = [=](const Rider& rider) { return std::pair(longerRaceLeads ? -rider.nVoltes : 0, rider.voltes); };
    for (Rider& rider : ranked)
        if (rider.retirat == Status::arrived)
            rider.clasificacio += int(std::ranges::count_if(
                expected, [&](const Rider& other) { return standing(other) <= standing(rider); }));
}

racedata::LapsRiddenOn lapsRiddenOn(const RaceSoFar& race)
{
    const auto& [riders, book, timed, options] = race;
    std::vector<Rider> ridingOn = riders;
    for (Rider& rider : ridingOn)
        rider.nVoltes = 0;
    TimedRace endless = timed;
    endless.laps = std::numeric_limits<int>::max();
    LapOptions unasked = options; // behind the last lap nobody asks whether another one begins
    unasked.warnsOfLapChange = options.warnsOfLapChange && book.voltaActual() < timed.laps;
    const LapsByBib byBib = riddenLaps({ridingOn, book, endless, unasked}, ShortestLap({riders, book, timed, unasked}));
    const LapPace pace(race);
    const bool areLegs = rules::lapsAreLegs.holdsFor(timed.kind);
    const int dropped = takingsDropped(book, timed);
    racedata::LapsRiddenOn riddenOn;
    qsizetype rodeOn = 0;
    for (const Rider& rider : riders) {
        const RiddenLaps laps = byBib.value(rider.dorsal);
        const int set = timed.lapsDue(rider);
        int ridden = int(laps.size());
        // Whoever is read on his way home has ridden no lap since.
        while (ridden > std::max(set, 1)
            && pace.isLessThanLapBetween(*laps[size_t(ridden) - 2].pass, *laps[size_t(ridden) - 1].pass))
            --ridden;
        // The mat may also read who leaves the transition area between two legs.
        if (ridden > (areLegs ? 2 * set - 1 : set) + dropped && rider.retirat != Status::withdrawn) {
            riddenOn[set] = std::max(riddenOn[set], ridden);
            ++rodeOn;
        }
    }
    // All pass at each taking of a triathlon. Afterwards some fetch their bicycles over the mat.
    if (areLegs && 2 * rodeOn < byBib.size())
        return {};
    return riddenOn;
}

void tempsParcials(
    std::vector<Rider>& riders, const LapsByBib& byBib, const TimedRace& timed, const LapOptions& options)
{
    LapOptions byLegs = options; // which ones the passes have ended is told, in a single list too
    byLegs.singleEntry = options.singleEntry && !rules::lapsAreLegs.holdsFor(timed.kind);
    for (Rider& rider : riders) {
        rider.tempsTotals.clear();
        auto legs = passesByLap(byBib.value(rider.dorsal), timed.lapsDue(rider), byLegs);
        if (legs.empty())
            continue;
        legs.resize(size_t(timed.laps));
        std::optional<RaceTime> begin = offsetOf(rider);
        for (const DadesPas* pass : legs) {
            const auto passed = pass ? pass->time() : std::nullopt;
            const auto end = passed ? std::optional(passed->cutTo(1000)) : std::nullopt;
            rider.tempsTotals += (begin && end && *end >= *begin ? (*end - *begin).text() : QString(8, u' ')) + u'-';
            begin = end;
        }
    }
}

std::vector<Rider> withResults(common::Sport sport, const RaceSoFar& race, const LapsByBib& byBib)
{
    std::vector<Rider> riders = race.riders;
    calculaResultatsVoltes(riders, byBib, race.book, race.timed, race.options);
    if (hasLegs(sport) || (rules::lapsAreLegs.holdsFor(race.timed.kind) && race.timed.laps > 1))
        tempsParcials(riders, byBib, race.timed, race.options);
    return riders;
}

}
