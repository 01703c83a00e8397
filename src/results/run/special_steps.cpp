#include "common/values/scales.h"
#include "platform/files/paths.h"
#include "platform/row_of.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/points.h"
#include "racedata/ranking/sprint_points.h"
#include "racedata/ranking/sprints_by_race.h"
#include "results/kind_rules.h"
#include "results/run/run_work.h"
#include "results/texts.h"
#include "setup/ties/tie_breaks.h"
#include "stored/texts.h"

#include <algorithm>
#include <limits>

/// The steps for what is won on the way: passes, regularity, special classifications.
namespace results {

using racedata::PassColumns;
using racedata::Rider;
using racedata::Special;

namespace {

/// A list of its own, ranked by points, then by places won, then as the race decides.
struct SpecialRules {
    Special kind;
    QString common::RegistreCursa::*order;
    const char* points;
    const char* places; ///< nothing for the regularity
    const char* lastPass;
    std::optional<platform::Text> prizes; ///< names the scale, in the edition's language
};

const SpecialRules specialRules[] = {
    {Special::regularitat, &common::RegistreCursa::ordreRegularitat, "puntsRegularitat", nullptr, nullptr, {}},
    {Special::muntanya, &common::RegistreCursa::ordreMuntanya, "puntsMunt", "llocsCatPort", "ultimpasMunt",
        text::muntanya},
    {Special::metesVolants, &common::RegistreCursa::ordreMetesVolants, "puntsMV", "llocsMV", "ultimpasMV",
        text::metesVolants556},
    {Special::esprintsEspecials, &common::RegistreCursa::ordreSprintsEspecials, "puntsES", "llocsES", "ultimpasES",
        text::esprintsEspecials557},
    {Special::interVolta, &common::RegistreCursa::ordreInterVolta, "puntsIV", "llocsIV", "ultimpasIV",
        text::interVolta534},
    {Special::especial, &common::RegistreCursa::ordreClasEspecial, "puntsCS", "llocsCS", "ultimpasCS",
        text::classificacioEspecial},
};

/// Riders equal in these share a place.
QStringList tieColumns(const SpecialRules& rules, const common::RegistreCursa& record)
{
    if (!rules.places)
        return {rules.points, "arribada"};
    const bool lastPassDecides = setup::PassTieBreak::parse(record.codiPassos).perUltimPas;
    return {rules.points, rules.places, lastPassDecides ? rules.lastPass : "arribada"};
}

common::Ordering orderOf(const SpecialRules& rules, const common::RegistreCursa& record)
{
    const auto own = common::Ordering::parse(record.*rules.order);
    if (!own.keys.empty())
        return own;
    common::Ordering order;
    for (const QString& column : tieColumns(rules, record))
        order.keys.push_back({column, column != "arribada"});
    return order;
}

/// What the places of a race give for the regularity of its series; nothing where it does not count for one, nor
/// against the clock as a team, whose riders share a place.
std::optional<common::PointsScale> regularityScale(const RunSettings& settings)
{
    const common::RegistreCursa& record = settings.record;
    if (!record.isInSeries() || record.prolog != 0 || settings.series.marcaRegularitat != "S"
        || rules::isTeamTimeTrial.holdsFor(settings.races.front().kind))
        return {};
    return common::PointsScale::parse(
        record.puntsSectorRegularitat != 0 ? record.puntsRegularitatSector : record.puntsRegularitatEtapa);
}

bool isHeld(const RunSettings& settings, Special kind)
{
    return kind == Special::regularitat ? regularityScale(settings).has_value()
                                        : racedata::isHeld(settings.record, kind);
}

/// On a circuit these races have laps in place of passes.
bool hasPasses(const RaceOfTheDay& day)
{
    return !day.kind.circuit || !rules::withLapGroups.holdsFor(day.kind.category);
}

/// A choice of competition or popular riders leaves nobody out on the way.
bool ridesIn(const RaceAtWork& race, const Rider& rider)
{
    return racedata::Entrants{race.day->field.categories, race.day->field.race, {}}.has(rider);
}

printing::PassResult passResult(const racedata::RacePass& pass, racedata::PassOrder order, Work& work)
{
    const RunSettings& settings = work.settings;
    printing::PassResult result;
    result.repeated = order.takeOutRepeated();
    result.kind = pass.kind;
    result.title = racedata::titleOf(pass, settings.record, settings.language);
    std::set<int> races;
    for (const auto& place : order.places) {
        const auto riders = racedata::ridersAt(order, place, work.riders.all(), settings.record);
        for (const RaceAtWork& race : work.races)
            if (std::ranges::any_of(riders, [&](const Rider* rider) { return ridesIn(race, *rider); }))
                races.insert(race.day->number);
        result.places.push_back({place.dorsal.toInt(), place.points, riders.empty() ? 0 : riders.front()->id});
    }
    result.race = order.race == 0 && races.size() == 1 ? *races.begin() : order.race;
    return result;
}

/// Each race needs passes of its own. Its riders may have been entered nowhere, or those of another race at its pass.
void remarkOnRacesWithoutPoints(Work& work, const SpecialRules& rules)
{
    bool isAnyWon = false;
    QStringList without;
    for (const RaceAtWork& race : work.races) {
        const bool isWon = std::ranges::any_of(work.riders.all(), [&](const Rider& rider) {
            return race.day->field.has(rider) && racedata::pointsOf(rider, rules.kind) > 0;
        });
        isAnyWon = isAnyWon || isWon;
        if (!isWon && !race.result.riders.empty())
            without.append(racedata::nameOfRace(work.settings.record, race.day->kind, race.day->number));
    }
    if (isAnyWon && !without.isEmpty())
        work.remarks.append(text::nobodyOfRaceHasPoints.with(*rules.prizes, without.join(", ")));
}

/// Ties are broken by the places of the finish, where penalties and bonuses change nothing. The order in which riders
/// were entered says less: some are typed late, with their times.
std::map<int, int> placesAtTheFinish(const Work& work, const RaceAtWork& race)
{
    auto riders = work.riders.those([&](const Rider& r) { return racedata::isRanked(r) && race.day->field.has(r); });
    if (!rules::startsApart.holdsFor(race.day->kind))
        for (Rider& rider : riders)
            rider.tempsTotal = rider.temps;
    racedata::classifica(riders, race.rules);
    std::map<int, int> places;
    for (const Rider& rider : riders)
        places[rider.id] = rider.clasificacio;
    return places;
}

/// An event of one race has everybody.
std::vector<Rider> ridersWithPoints(const Work& work, const RaceAtWork& race, Special kind)
{
    return work.riders.those([&](const Rider& rider) {
        const bool counts = work.provisional ? rider.retirat != racedata::Status::withdrawn
                                             : rider.retirat == racedata::Status::arrived;
        return counts && racedata::pointsOf(rider, kind) > 0 && (work.races.size() == 1 || ridesIn(race, rider));
    });
}

void rankByPoints(
    std::vector<Rider>& riders, const SpecialRules& rules, const Work& work, const std::map<int, int>& atTheFinish)
{
    const common::RegistreCursa& record = work.settings.record;
    constexpr int last = std::numeric_limits<int>::max(); // who is on the road comes behind those who have arrived
    for (Rider& rider : riders)
        if (!racedata::hasCrossedTheLine(rider.retirat))
            rider.arribada = last;
        else if (const auto place = atTheFinish.find(rider.id); place != atTheFinish.end())
            rider.arribada = place->second;
    racedata::sortBy(riders, orderOf(rules, record));
    const auto tied = racedata::columnsNamed<Rider>(tieColumns(rules, record));
    racedata::marcarExequo(riders, tied);
    racedata::posarClassificacio(riders, tied, {});
    for (Rider& rider : riders)
        rider.arribada = work.riders.now(rider).arribada;
}

/// The bibs in the sprints of each race.
racedata::PlacedBibs placedInSprints(const Work& work)
{
    racedata::PlacedBibs placed;
    for (const RaceAtWork& race : work.races) {
        std::set<int> bibs;
        if (const auto own = work.settings.sprints.find(race.day->number); own != work.settings.sprints.end())
            for (const auto& sprint : own->second.esprints)
                if (sprint)
                    bibs.insert(sprint->begin(), sprint->end());
        bibs.erase(0);
        // Where the event was divided anew they may be those of another race.
        if (std::ranges::any_of(work.riders.all(),
                [&](const Rider& rider) { return race.day->field.has(rider) && bibs.contains(rider.dorsal); }))
            placed[race.day->number] = std::move(bibs);
    }
    return placed;
}

}

/// Whoever was put into another race has what he won in the sprints there. The others keep the points that they were
/// given when the sprints were entered.
void countOwnSprints(Work& work)
{
    const auto placed = placedInSprints(work);
    const auto isPlacedElsewhere = [&](const Rider& rider) {
        return racedata::eachRaceHasSprints(placed)
            && std::ranges::any_of(placed, [&](const auto& race) { return race.second.contains(rider.dorsal); });
    };
    QStringList changed;
    for (const RaceAtWork& race : work.races) {
        const auto sprints = work.settings.sprints.find(race.day->number);
        if (sprints == work.settings.sprints.end())
            continue;
        const auto own = placed.find(race.day->number);
        const auto hasOtherPoints = [&](const Rider& rider) {
            return own == placed.end() ? rider.puntos != 0 && isPlacedElsewhere(rider)
                                       : own->second.contains(rider.dorsal) != (rider.puntos != 0);
        };
        auto riders = work.riders.those([&](const Rider& rider) {
            return racedata::isRanked(rider) && race.day->field.has(rider) && hasOtherPoints(rider);
        });
        racedata::awardSprints(riders, sprints->second, work.settings.sprintScale);
        for (const Rider& rider : riders)
            if (rider.puntos != work.riders.now(rider).puntos)
                changed.append(QString::number(rider.dorsal));
        work.riders.keep(riders, &Rider::puntos, &Rider::Pllocs, &Rider::Sllocs, &Rider::Tllocs);
    }
    if (!changed.isEmpty())
        work.remarks.append(text::sprintsOfOwnRaceCount.with(changed.join(", ")));
}

void calculaPassosEspecials(Work& work)
{
    const common::RegistreCursa& record = work.settings.record;
    const bool counted = hasPasses(*work.races.front().day);
    for (const PassColumns& columns : racedata::passColumns) {
        if (!counted || !racedata::isHeld(record, columns.kind)) {
            racedata::esborraPuntsPasos(work.riders.all(), columns);
            continue;
        }
        racedata::calculaPuntsPasos(work.riders.all(), record, columns.kind, work.settings.folder);
        const auto passes = racedata::passesOf(record, columns.kind);
        for (const auto& pass : passes)
            if (const auto order = racedata::orderAt(pass, work.settings.folder))
                for (RaceAtWork& race : work.races)
                    race.result.passes.push_back(passResult(pass, *order, work));
        if (passes.size() > 1)
            remarkOnRacesWithoutPoints(work, platform::rowOf(specialRules, columns.kind, &SpecialRules::kind));
    }
}

void puntsRegularitat(Work& work)
{
    racedata::esborraColumna(work.riders.all(), &Rider::puntsRegularitat);
    const auto scale = regularityScale(work.settings);
    if (!scale)
        return;
    for (RaceAtWork& race : work.races) {
        auto riders = work.riders.those(
            [&](const Rider& r) { return r.retirat == racedata::Status::arrived && race.day->field.has(r); });
        racedata::classifica(riders, race.rules);
        for (Rider& rider : riders)
            rider.puntsRegularitat = scale->of(rider.clasificacio);
        work.riders.keep(riders, &Rider::puntsRegularitat);
    }
    for (Rider& rider : work.riders.all()) {
        if (rider.retirat != racedata::Status::arrived)
            continue;
        if (work.settings.series.metesARegularitat == 1)
            rider.puntsRegularitat += rider.puntsMV;
        if (work.settings.series.muntanyaARegularitat == 1)
            rider.puntsRegularitat += rider.puntsMunt;
    }
}

void calculaClassificacionsEspecials(Work& work)
{
    for (RaceAtWork& race : work.races) {
        const std::map<int, int> places = placesAtTheFinish(work, race);
        for (const SpecialRules& rules : specialRules) {
            if (!isHeld(work.settings, rules.kind))
                continue;
            printing::PointsClassification list = {rules.kind, ridersWithPoints(work, race, rules.kind)};
            rankByPoints(list.riders, rules, work, places);
            if (rules.prizes) {
                const auto prize = racedata::passColumnsOf(rules.kind)->premi;
                work.pay(list.riders, *rules.prizes, prize);
                work.riders.keep(list.riders, prize);
            }
            race.result.byPoints.push_back(std::move(list));
        }
    }
}

}
