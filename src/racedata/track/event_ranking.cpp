#include "racedata/track/event_ranking.h"

#include <QHash>

#include <algorithm>
#include <limits>

namespace racedata {

namespace {

/// A rider with his time, which is read from its text once.
struct Timed {
    Entrant* entrant;
    qint64 time;
};
constexpr qint64 noTime = std::numeric_limits<qint64>::max();

std::vector<Timed> withTimes(std::span<Entrant*> entrants)
{
    std::vector<Timed> timed;
    timed.reserve(entrants.size());
    for (Entrant* entrant : entrants) {
        const auto time = entrant->time();
        timed.push_back({entrant, time ? time->thousandths() : noTime});
    }
    return timed;
}

/// Less when the first is the better one.
std::strong_ordering compared(const Timed& first, const Timed& second, Criterion criterion)
{
    const Entrant& a = *first.entrant;
    const Entrant& b = *second.entrant;
    switch (criterion) {
    case Criterion::fewerLaps:
        return a.voltes <=> b.voltes;
    case Criterion::morePoints:
        return b.puntos <=> a.puntos;
    case Criterion::moreFirsts:
        return b.Pllocs <=> a.Pllocs;
    case Criterion::moreSeconds:
        return b.Sllocs <=> a.Sllocs;
    case Criterion::higherMarks:
        return b.VictoriesVelo.compare(a.VictoriesVelo) <=> 0;
    case Criterion::lessTime:
        return first.time <=> second.time;
    case Criterion::earlierArrival:
        return a.arribada <=> b.arribada;
    case Criterion::laterOut:
        return b.arribada <=> a.arribada;
    case Criterion::earlierStart:
        return a.orden <=> b.orden;
    case Criterion::lowerBib:
        break;
    }
    return a.dorsal <=> b.dorsal;
}

std::strong_ordering compared(const Timed& first, const Timed& second, const std::vector<Criterion>& criteria)
{
    for (const Criterion criterion : criteria)
        if (const auto order = compared(first, second, criterion); std::is_neq(order))
            return order;
    return std::strong_ordering::equal;
}

void sortTimed(std::vector<Timed>& timed, const std::vector<Criterion>& order)
{
    std::stable_sort(
        timed.begin(), timed.end(), [&](const Timed& a, const Timed& b) { return std::is_lt(compared(a, b, order)); });
}

/// In a bunch finish a rider whose time was not taken stays behind the one who crossed the line before him, lapped
/// riders aside.
void lendTimes(std::vector<Timed>& timed)
{
    sortTimed(timed, {Criterion::earlierArrival, Criterion::lessTime}); // of a dead heat, too, one may have no time
    QHash<int, qint64> before;
    for (Timed& each : timed) {
        qint64& ofSameLap = before[each.entrant->voltes];
        if (each.time == noTime)
            each.time = ofSameLap;
        ofSameLap = each.time;
    }
}

}

void sortEntrants(std::span<Entrant*> entrants, const std::vector<Criterion>& order)
{
    std::vector<Timed> timed = withTimes(entrants);
    sortTimed(timed, order);
    std::transform(timed.begin(), timed.end(), entrants.begin(), [](const Timed& each) { return each.entrant; });
}

void countFromLeader(std::span<Entrant* const> placed, const PointsRules& rules)
{
    int ofLeader = 0;
    if (rules.codiVoltes != PointsRules::Laps::areWorthPoints)
        for (const Entrant* entrant : placed)
            ofLeader = std::min(ofLeader, entrant->voltes);
    for (Entrant* entrant : placed)
        entrant->voltes = std::max(0, entrant->voltes - ofLeader);
}

std::vector<Entrant*> finishersOf(std::vector<Entrant>& entrants)
{
    std::vector<Entrant*> finishers;
    for (Entrant& entrant : entrants)
        if (entrant.hasResult())
            finishers.push_back(&entrant);
    std::stable_sort(finishers.begin(), finishers.end(), [](const Entrant* a, const Entrant* b) {
        return std::tie(a->arribada, a->orden2, a->dorsal) < std::tie(b->arribada, b->orden2, b->dorsal);
    });
    return finishers;
}

void ordenaProva(std::span<Entrant*> entrants, const Discipline& discipline, const PointsRules& rules)
{
    std::vector<Criterion> order = discipline.order;
    std::vector<Criterion> ties = discipline.ties;
    if (discipline.isRiddenForPoints()) {
        order = ties = rules.order();
        order.push_back(Criterion::lowerBib);
    }

    std::vector<Timed> timed = withTimes(entrants);
    if (discipline == Discipline::Name::scratch)
        lendTimes(timed);
    sortTimed(timed, order);

    for (size_t i = 0; i < timed.size(); ++i) {
        Entrant& entrant = *(entrants[i] = timed[i].entrant);
        entrant.clasificacio = int(i + 1);
        entrant.exequo.clear();
        if (i > 0 && std::is_eq(compared(timed[i - 1], timed[i], ties))) {
            entrant.clasificacio = entrants[i - 1]->clasificacio;
            entrant.exequo = entrants[i - 1]->exequo = "*";
        }
    }
}

}
