#include "racedata/timing/timed_results.h"

#include "common/stored_names.h"
#include "racedata/ranking/bonuses.h"

#include <algorithm>
#include <tuple>

namespace racedata {

using common::RaceTime;

std::optional<RaceTime> elapsed(std::optional<RaceTime> start, std::optional<RaceTime> arrival)
{
    constexpr RaceTime tooLong = RaceTime::ofSeconds(100 * 3600);
    if (!arrival)
        return {};
    const RaceTime time = *arrival - start.value_or(RaceTime());
    return time.isNegative() || time >= tooLong ? std::nullopt : std::optional(time);
}

std::optional<RaceTime> totalOfRuns(
    std::optional<RaceTime> first, std::optional<RaceTime> second, RaceTime added, TotalRule rule)
{
    const bool countsSecond = rule.run == TotalRule::secondRun || !first || (second && *second < *first);
    const auto run = countsSecond ? second : first;
    return run && rule.withBonuses ? std::max(*run + added, RaceTime()) : run;
}

void posaTempsTotal(Starter& starter, int serie, TotalRule rule)
{
    const auto second = serie == 0 ? std::nullopt : starter.time({2});
    starter.setTotal(totalOfRuns(starter.time({1}), second, addedToTime(starter), rule));

    // The classification ranks whoever has arrived, and would put one without a time first.
    if (!starter.total() && starter.retirat != Status::withdrawn)
        starter.retirat = Status::notArrived;
    else if (starter.total() && starter.retirat == Status::notArrived)
        starter.retirat = Status::arrived;
}

void desaTempsCorredor(Starter& starter, TimingPoint at, std::optional<RaceTime> arrival, TotalRule rule)
{
    starter.setArrival(at, arrival);
    starter.setTime(at, elapsed(starter.start(at.serie), arrival));
    if (at.point > 0)
        return;
    if (starter.time(at))
        starter.retirat = Status::arrived;
    posaTempsTotal(starter, at.serie, rule);
    starter.arribada = 0;
}

void calculaTempsCursa(Starter& starter, int serie, TotalRule rule)
{
    const auto workOut
        = [&](TimingPoint where) { starter.setTime(where, elapsed(starter.start(serie), starter.arrival(where))); };
    for (int point = 1; point <= intermediatePoints; ++point)
        if (starter.arrival({serie, point}))
            workOut({serie, point});
    if (!starter.arrival({1}) && !starter.arrival({2}))
        return;
    // Without an arrival in this run his time may be one that was typed in another window.
    if (starter.arrival({serie}))
        workOut({serie});
    posaTempsTotal(starter, serie, rule);
}

std::array<int, intermediatePoints> comptaPasosIntermedis(const Starters& starters)
{
    std::array<int, intermediatePoints> counts = {};
    for (const Starter& starter : starters)
        for (int point = 1; point <= intermediatePoints; ++point)
            counts[size_t(point - 1)] += starter.time({0, point}).has_value();
    return counts;
}

void posaSeries(platform::Transaction& transaction)
{
    const auto run = [](const char* time, const char* thousandths) {
        return QString("substr(%1,-5)||','||substr('000'||%2,-3)").arg(time, thousandths);
    };
    transaction.run("UPDATE " + tables::riders + " SET serie1=" + run("temps", "centesimes")
        + ",serie2=" + run("temps2", "centesimes2") + ",millorserie=" + run("tempsTotal", "centesimesTotals"));
}

TeamTime teamTimeOf(const common::RegistreCursa& record)
{
    return TeamTime(std::clamp(record.modeTempsEquipCRE, 0, 2));
}

void renumeraArribades(Starters& riders, const common::RegistreCursa& record)
{
    const bool onlyForTheTeam = teamTimeOf(record) == TeamTime::onlyForTheTeam;
    std::vector<Starter*> timed;
    for (Starter& rider : riders)
        if (!rider.temps.isEmpty() || (onlyForTheTeam && rider.retirat == Status::arrived))
            timed.push_back(&rider);
    // Riders who are level keep the order that they had; whoever is new comes behind them.
    const auto key = [](const Starter* rider) {
        return std::tuple(rider->temps, rider->centesimesTotals, rider->orden, rider->arribada == 0, rider->arribada);
    };
    std::ranges::stable_sort(timed, {}, key);
    int arrival = 0;
    for (Starter* rider : timed) {
        rider->arribada = ++arrival;
        if (onlyForTheTeam)
            rider->temps = rider->tempsTotal = "00:00:00";
        if (onlyForTheTeam || record.senseCentesimesGeneral)
            rider->centesimes = rider->centesimesTotals = 0;
    }
}

}
