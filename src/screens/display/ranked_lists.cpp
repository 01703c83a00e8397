#include "screens/display/ranked_lists.h"

#include "racedata/event_race.h"
#include "racedata/ranking/classification.h"
#include "results/texts.h"
#include "screens/kind_rules.h"
#include "screens/texts.h"

namespace screens {

using racedata::columnsNamed;
using racedata::Rider;
using racedata::Status;

namespace {

/// Of up to six groups those of the first are shown, unless the operator has chosen another one.
common::CategorySet categoriesOf(const ShownRace& race)
{
    const common::RegistreCursa& record = race.record;
    const bool isSplit = record.numGrups >= 2 && record.numGrups <= 6;
    return common::CategorySet::parse(isSplit ? record.grupOfRace(race.race).categories : record.categoriesProva);
}

/// Those of an event that is split into races, else the race itself.
setup::CategorySelection racesOf(const ShownRace& race)
{
    const common::RegistreCursa& record = race.record;
    // Of a lap race several groups may ride in one.
    const bool joinsGroups = rules::withLapGroups.holdsFor(race.kind) && record.numGrups > record.particioProves;
    setup::CategorySelection races;
    if (race.race == 0 && (joinsGroups || record.numGrups == record.particioProves))
        for (int number = 1; number <= record.particioProves; ++number)
            if (const auto categories = common::CategorySet::parse(
                    joinsGroups ? record.categoriesParticio.at(size_t(number - 1)) : record.grup(number).categories);
                !categories.isEmpty())
                races.push_back({racedata::nameOfRace(number, false), categories});
    return races.size() > 1 ? races : setup::CategorySelection{{{}, categoriesOf(race)}};
}

template <class Holds>
Riders chosen(const Riders& riders, Holds holds)
{
    Riders some;
    std::copy_if(riders.begin(), riders.end(), std::back_inserter(some), holds);
    return some;
}

Riders ridingIn(const common::CategorySet& categories, const Riders& riders)
{
    return chosen(
        riders, [&](const Rider& rider) { return categories.isEmpty() || categories.contains(rider.categoria); });
}

/// Nobody has classified a race whose riders have no totals.
void completeTotals(Riders& riders)
{
    for (Rider& rider : riders)
        if (rider.tempsTotal.isEmpty()) {
            rider.tempsTotal = rider.temps;
            rider.centesimesTotals = rider.centesimes;
        }
}

/// The row of a relay team is that of one of its riders.
void nameTeams(Riders& riders)
{
    for (Rider& rider : riders) {
        rider.cognom1 = rider.publicitat.trimmed().isEmpty() ? rider.club : rider.publicitat;
        rider.nom.clear();
    }
}

/// With a total and a name for each row.
Riders placedRiders(const ShownRace& race)
{
    Riders placed = chosen(race.riders, [&](const Rider& rider) {
        return (race.isTrack() ? rider.clasificacio : rider.arribada) > 0 && rider.retirat != Status::withdrawn
            && (race.race == 0 || rider.numCursa == race.race);
    });
    completeTotals(placed);
    if (rules::oneRowForATeam.holdsFor(race.kind))
        nameTeams(placed);
    return placed;
}

Riders ridersInGeneral(const ShownRace& race)
{
    return chosen(race.general, [&](const Rider& rider) {
        return rider.retirat != Status::withdrawn && !rider.tempsGen.isEmpty()
            && (race.course == 0 || rider.numCursa == race.course);
    });
}

/// By one text, as the runs of a downhill hold their times: "04:31,250", and ",000" without one.
Riders rankedByRun(Riders riders, QString Rider::*run, const char* column)
{
    std::erase_if(
        riders, [run](const Rider& rider) { return (rider.*run).isEmpty() || (rider.*run).startsWith(u','); });
    racedata::sortBy(riders, {{{column}}});
    const auto key = columnsNamed<Rider>({column});
    racedata::marcarExequo(riders, key);
    racedata::posarClassificacio(riders, key, {});
    racedata::calculaDiferencies(riders, &Rider::tempsTotal, &Rider::diferencia, &Rider::Unitats);
    return riders;
}

/// With the times of that run alone.
Riders rankedInSecondRun(Riders riders)
{
    for (Rider& rider : riders) {
        rider.temps = rider.tempsTotal = rider.temps2;
        rider.centesimes = rider.centesimesTotals = rider.centesimes2;
    }
    return rankedByRun(std::move(riders), &Rider::serie2, "serie2");
}

/// Only in a points race or an elimination has somebody a place who still rides.
bool isStillRiding(const Rider& rider)
{
    return rider.retirat == Status::notArrived;
}

/// As the event has been judged. Riders who are still level without a point have no place to show, but keep the others
/// from theirs.
Riders rankedByPlace(Riders riders)
{
    const auto place = columnsNamed<Rider>({"clasificacio"});
    racedata::sortBy(riders, {{{"clasificacio"}}});
    const Riders judged = riders;
    racedata::marcarExequo(riders, place);
    racedata::posarClassificacio(riders, place, {});
    Riders shown;
    for (size_t i = 0; i < riders.size(); ++i)
        if (!isStillRiding(judged[i]) || judged[i].puntos != 0 || judged[i].exequo.isEmpty())
            shown.push_back(std::move(riders[i]));
    return shown;
}

Riders rankedAsRace(Riders riders, const ShownRace& race)
{
    if (race.isTrack())
        return rankedByPlace(std::move(riders));
    auto rules = racedata::RankingRules::of(race.record, race.kind, {});
    rules.lapsWord = text::vts;
    if (rules.order.keys.empty())
        rules.order = {{{"arribada"}}};
    racedata::classifica(riders, rules);
    return riders;
}

Riders rankedAsGeneral(Riders riders)
{
    const auto key = columnsNamed<Rider>({"tempsGen", "centesimesGen", "puntometroGen", "ultimaClas"});
    racedata::sortBy(riders, {{{"tempsGen"}, {"centesimesGen"}, {"puntometroGen"}, {"ultimaClas"}}});
    racedata::marcarExequo(riders, key);
    racedata::posarClassificacio(riders, key, {});
    racedata::calculaDiferencies(riders, &Rider::tempsGen, &Rider::diferencia, &Rider::Unitats);
    return riders;
}

/// A series by time, from its second race on. Only a hand-over works the general out: a race's own folder has none.
bool hasGeneral(const ShownRace& race, const Riders& placed)
{
    if (race.record.numEtapa <= 1 || race.series.isByPoints() || (race.general.empty() && !placed.empty()))
        return false;
    return race.record.isStageRace() || (race.record.isChallenge() && race.series.isByTime());
}

/// In the second run of a downhill: that run, and beside it the better one of both.
void addRuns(RankedLists& lists, ShownGroup run)
{
    lists.groups.push_back(
        {text::classificacioGeneralDescens2733, {}, rankedByRun(run.race, &Rider::millorserie, "millorserie"), {}});
    run.race = rankedInSecondRun(std::move(run.race));
    lists.races.push_back(std::move(run));
}

/// Races in which nobody has arrived yet are passed over, as long as another one can be shown.
void passOverEmpty(std::vector<ShownGroup>& races)
{
    const auto empty = std::ranges::stable_partition(races, [](const ShownGroup& each) { return !each.race.empty(); });
    races.erase(std::max(empty.begin(), races.begin() + 1), races.end());
}

/// Where laps are counted down, whoever has more of them to go than the leader has not come round yet.
Riders comeRound(const Riders& placed, const ShownRace& race, const Riders& ranked)
{
    if (!rules::withLapGroups.holdsFor(race.kind) || rules::byPoints.holdsFor(race.kind))
        return placed;
    const int leadersLaps = ranked.empty() ? 0 : ranked.front().voltes;
    return chosen(placed, [&](const Rider& rider) { return rider.voltes <= leadersLaps; });
}

/// Unless nobody of it has come round.
void addGroup(RankedLists& lists, ShownGroup group)
{
    if (group.race.empty())
        return;
    if (const Rider& best = group.race.front(); best.clasificacio == 1) { // else the first are still riding
        lists.leaders.push_back(best);
        lists.leaders.back().categoria = group.title;
    }
    lists.groups.push_back(std::move(group));
}

}

RankedLists RankedLists::of(const ShownRace& race)
{
    const Riders placed = placedRiders(race);
    RankedLists lists;
    lists.hasGeneral = screens::hasGeneral(race, placed);
    const Riders inGeneral = lists.hasGeneral ? ridersInGeneral(race) : Riders();
    const setup::CategorySelection races = racesOf(race);
    const bool isSecondRun = race.at.serie == 2;
    for (const auto& [title, categories] : races) {
        const Riders riders = race.isTrack() ? placed : ridingIn(categories, placed);
        const Riders general = rankedAsGeneral(ridingIn(categories, inGeneral));
        if (isSecondRun)
            addRuns(lists, {title, categories, riders, general});
        else
            lists.races.push_back({title, categories, rankedAsRace(riders, race), general});
    }
    if (isSecondRun)
        return lists;

    passOverEmpty(lists.races);
    const Riders shown = comeRound(placed, race, lists.races.front().race);
    for (const setup::CategoryEntry& entry : race.groups) {
        const Riders general = rankedAsGeneral(ridingIn(entry.categories, inGeneral));
        for (const auto& [title, categories] : setup::dividedByRaces({entry}, races))
            addGroup(lists, {title.trimmed(), categories, rankedAsRace(ridingIn(categories, shown), race), general});
    }
    return lists;
}

}
