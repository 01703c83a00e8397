#include "mtb/classification/leg_readings.h"

#include <algorithm>
#include <cmath>

namespace mtb::legs {

namespace {

constexpr double spreadOfLegs = 0.1; ///< share by which a rider is faster or slower on a single one
constexpr double spreadOfTimes = 0.25; ///< minutes: the same for short ones, such as a change of shoes
constexpr double shortest = 0.02;

double logOf(double time)
{
    return std::log(std::max(time, shortest));
}

}

Usual Usual::of(double time)
{
    const double spread = spreadOfLegs + spreadOfTimes / std::max(time, shortest);
    return {logOf(time), spread, std::log(spread)};
}

double Usual::strangeness(double logTaken, double pace) const
{
    const double slower = (logTaken - log - pace) / spread;
    return logOfSpread + (slower > 0 ? std::min(slower, rare + slower / 3) : -slower);
}

Plan::Plan(size_t legs, std::vector<double> endsOfLegs, double timeOfStay)
    : legsOfRace(legs)
    , ends(std::move(endsOfLegs))
    , stay(timeOfStay)
    , usualStay(Usual::of(timeOfStay))
{
    for (size_t from = 0; from < ends.size(); ++from)
        for (size_t to = from + 1; to <= ends.size(); ++to)
            usual[from][to] = Usual::of(ends[to - 1] - (from > 0 ? ends[from - 1] : 0));
}

const Reading& likeliest(const Readings& readings)
{
    return *std::ranges::min_element(readings, {}, &Reading::strange);
}

Reader::Reader(const Triathlete& rider, const Plan& plan)
    : rider_(rider)
    , plan_(plan)
    , passes_(rider.passed.size())
{
    for (size_t from = 0; from < passes_; ++from)
        for (size_t to = from + 1; to <= passes_; ++to)
            logs_[from][to] = logOf(rider.at(to) - rider.at(from));
}

Readings Reader::readings() const
{
    Readings readings;
    for (int tenths = -6; tenths <= 7; ++tenths) {
        const Table table = tableFor(tenths / 10.);
        for (size_t pass = 0; pass <= passes_; ++pass)
            for (size_t leg = 0; leg <= plan_.ends.size(); ++leg)
                if (const double strange = table[pass][leg].strange; std::isfinite(strange))
                    takeEnd({strange, pass, leg, tenths / 10.}, readings);
    }
    return readings;
}

std::vector<std::pair<size_t, size_t>> Reader::takings(const Reading& reading) const
{
    const Table table = tableFor(reading.pace);
    std::vector<std::pair<size_t, size_t>> takings;
    for (std::pair last(reading.pass, reading.leg); last.second > 0;) {
        takings.push_back(last);
        const Step& step = table[last.first][last.second];
        last = {step.passBefore, step.legBefore};
    }
    std::ranges::reverse(takings);
    return takings;
}

/// For a rider of that pace.
Reader::Table Reader::tableFor(double pace) const
{
    Table table;
    table[0][0].strange = std::abs(pace) / spreadOfPaces;
    for (size_t to = 1; to <= passes_; ++to)
        for (size_t from = 0; from < to; ++from)
            for (size_t leg = 0; leg < plan_.ends.size(); ++leg) {
                const double before = table[from][leg].strange;
                if (!std::isfinite(before))
                    continue;
                const bool lacksRead = plan_.stay > 0 && leg > 0 && to == from + 1; // when he left the transition area
                const double between = (lacksRead ? rare : 0)
                    + strangenessOfFurther({before, from, leg, pace}, to - from - 1, rider_.further.onTheWay);
                for (size_t next = leg + 1; next <= plan_.ends.size(); ++next) {
                    const double strange = before + between + rare * double(next - leg - 1)
                        + plan_.usual[leg][next].strangeness(logs_[from][to], pace);
                    if (strange < table[to][next].strange)
                        table[to][next] = {strange, from, leg};
                }
            }
    return table;
}

/// Of so many passes behind the last one that has ended a leg. The first may be that of who leaves the transition area.
double Reader::strangenessOfFurther(const Reading& last, size_t count, double each) const
{
    const double strange = double(count) * each;
    if (plan_.stay <= 0 || last.leg == 0 || count == 0)
        return strange;
    const double stayed = logs_[last.pass][last.pass + 1];
    return strange + std::min(rare, plan_.usualStay.strangeness(stayed, last.pace) - each);
}

/// Nothing more was ended than that.
void Reader::takeEnd(const Reading& last, Readings& readings) const
{
    const auto take = [&](size_t finish, double strange, bool isOnTheWay) {
        if (last.strange + strange < readings[finish].strange)
            readings[finish] = {last.strange + strange, last.pass, last.leg, last.pace, finish, isOnTheWay};
    };
    const size_t further = passes_ - last.pass;
    if (last.leg == plan_.legsOfRace) {
        take(last.pass, double(further) * rider_.further.atHome, false);
        return;
    }
    take(0, rare + strangenessOfFurther(last, further, rider_.further.afterGivingUp), false);
    if (!rider_.now)
        return;
    double late = 0;
    if (last.leg < plan_.ends.size()) {
        const Usual& next = plan_.usual[last.leg][last.leg + 1];
        late = std::max(0., (logOf(*rider_.now - rider_.at(last.pass)) - next.log - last.pace) / next.spread);
    }
    take(0, late + strangenessOfFurther(last, further, rider_.further.onTheWay), true);
}

}
