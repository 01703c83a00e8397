#include "racedata/ranking/classification.h"

#include "common/values/times.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/kind_rules.h"

#include <span>

namespace racedata {

using common::RaceTime;

bool Entrants::has(const Rider& rider) const
{
    return (categories.isEmpty() || categories.contains(rider.categoria)) && (race == 0 || rider.numCursa == race)
        && ((competicio != "C" && competicio != "P") || rider.competicion == competicio) && isBornFrom(bornFrom, rider);
}

bool isRanked(const Rider& rider)
{
    return hasCrossedTheLine(rider.retirat);
}

bool hasRiddenHeat(const Rider& rider, common::RaceKind kind)
{
    return rules::heatsReplaceTimes.holdsFor(kind) && RaceTime::storedOrZero(rider.tempsTotal) == RaceTime();
}

namespace {

Columns<Rider> tieColumns(common::RaceKind kind, const common::Ordering& order)
{
    if (rules::tiedByPointsAndLaps.holdsFor(kind)) {
        QStringList names = {"voltes", "arribada", "puntos"};
        for (const auto& key : order.keys) // the places at sprints are counted even where they break no ties
            if (key.column == u"Pllocs" || key.column == u"Sllocs")
                names << key.column;
        if (rules::sprintsTakeSecondsOff.holdsFor(kind))
            names << "tempsTotal"; // with the penalties
        return columnsNamed<Rider>(names);
    }
    if (rules::tiedByTotalTime.holdsFor(kind))
        return columnsNamed<Rider>({"tempsTotal", "centesimesTotals"});
    if (rules::neverTied.holdsFor(kind))
        return {};
    return columnsNamed<Rider>({"voltes", "arribada", "centesimesTotals", "tempsTotal"});
}

/// Sorted by time the riders of the heats lead the list, all with the same total, and must neither be tied by it nor be
/// what the gaps of the others begin with. Their places stand in `arribada`.
void placeWithHeats(std::vector<Rider>& inOrder, const RankingRules& rules)
{
    const auto firstTimed = std::find_if_not(
        inOrder.begin(), inOrder.end(), [&](const Rider& rider) { return hasRiddenHeat(rider, rules.kind); });
    std::vector<Rider> ofHeats(inOrder.begin(), firstTimed);
    std::vector<Rider> timed(firstTimed, inOrder.end());
    const auto place = columnsNamed<Rider>({"arribada"});
    marcarExequo(ofHeats, place);
    posarClassificacio(ofHeats, place, rules.points);
    marcarExequo(timed, rules.tied);
    posarClassificacio(timed, rules.tied, rules.points);
    for (Rider& rider : ofHeats)
        rider.diferencia = rider.Unitats = QString();
    calculaDiferencies(timed, rules.kind, rules.lapsWord);

    // While the first heat is still to come, its riders stand in front of those of the second.
    const auto behind = timed.begin() + std::ranges::count_if(timed, [&](const Rider& rider) {
        return !ofHeats.empty() && rider.arribada < ofHeats.front().arribada;
    });
    const auto moveDown = [](auto riders, std::ptrdiff_t places) {
        for (Rider& rider : riders) {
            rider.clasificacio += int(places);
            rider.puntometro += double(places);
        }
    };
    moveDown(std::span(ofHeats), behind - timed.begin());
    moveDown(std::span(behind, timed.end()), std::ssize(ofHeats));
    auto next = std::move(timed.begin(), behind, inOrder.begin());
    next = std::move(ofHeats.begin(), ofHeats.end(), next);
    std::move(behind, timed.end(), next);
}

}

bool ranksByArrival(const common::Ordering& order)
{
    return !order.keys.empty() && !order.keys.front().descending
        && order.keys.front().column.compare("arribada", Qt::CaseInsensitive) == 0;
}

common::Ordering orderByLapsAndTime()
{
    return common::Ordering::parse("voltes,tempstotal,centesimesTotals,arribada,dorsal;");
}

common::Ordering stageOrder(common::Ordering order, bool startsApart)
{
    const bool byArrival = ranksByArrival(order);
    if (byArrival && startsApart)
        return orderByLapsAndTime();
    if (byArrival)
        order.keys.insert(order.keys.begin(), {"voltes"});
    return order;
}

RankingRules RankingRules::of(
    const common::RegistreCursa& record, common::RaceKind kind, const common::PrintTitles& titles)
{
    RankingRules rules;
    rules.kind = kind;
    rules.order = stageOrder(common::Ordering::parse(record.ordreGeneral));
    rules.tied = tieColumns(kind, rules.order);
    rules.points = tiedPoints(record);
    rules.lapsWord = titles[common::Title::lapsBehind];
    return rules;
}

void classifica(std::vector<Rider>& riders, const RankingRules& rules)
{
    sortBy(riders, rules.order);
    std::ranges::stable_partition(riders, [](const Rider& rider) { return rider.retirat != Status::outsideLimit; });
    posaLlocs(riders, rules);
}

void posaLlocs(std::vector<Rider>& inOrder, const RankingRules& rules)
{
    if (rules::heatsReplaceTimes.holdsFor(rules.kind))
        return placeWithHeats(inOrder, rules);
    marcarExequo(inOrder, rules.tied);
    posarClassificacio(inOrder, rules.tied, rules.points);
    calculaDiferencies(inOrder, rules.kind, rules.lapsWord);
}

void foraDeControl(std::vector<Rider>& riders, double percent)
{
    const auto limit
        = riders.empty() ? std::nullopt : tancamentControl(RaceTime::stored(riders.front().tempsTotal), percent);
    for (Rider& rider : riders)
        if (const auto own = RaceTime::stored(rider.tempsTotal))
            rider.retirat = limit && *own > *limit ? Status::outsideLimit : Status::arrived;
}

}
