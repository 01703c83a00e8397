#include "common/values/times.h"
#include "racedata/ranking/distances.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/points.h"
#include "results/kind_rules.h"
#include "results/run/run_work.h"

#include <map>
#include <set>

/// The steps that rank whole races and tell how they went.
namespace results {

using common::RaceTime;
using racedata::Rider;

void forgetFormerRun(Work& work)
{
    const bool totalsStay = rules::storedTotalsAreKept.holdsFor(work.races.front().day->kind);
    for (Rider& rider : work.riders.all()) {
        rider.clasificacio = 0;
        rider.ClasCat = 0;
        rider.exequo.clear();
        rider.diferencia.clear();
        rider.Unitats.clear();
        if (!totalsStay)
            rider.tempsTotal.clear();
        rider.premiCategoria2 = 0;
        for (const auto prize : racedata::prizesOfRider)
            rider.*prize = 0;
    }
}

void keepOneOfEachBib(std::vector<Rider>& riders)
{
    racedata::sortBy(riders, common::Ordering::parse("dorsal,copa"));
    const auto end = std::unique(
        riders.begin(), riders.end(), [](const Rider& a, const Rider& b) { return a.dorsal == b.dorsal; });
    riders.erase(end, riders.end());
}

std::vector<Rider> rankedRiders(const Work& work, const RaceOfTheDay& day)
{
    auto riders = work.riders.those([&](const Rider& r) { return racedata::isRanked(r) && day.field.has(r); });
    if (rules::oneRowForATeam.holdsFor(day.kind))
        keepOneOfEachBib(riders);
    return riders;
}

std::set<int> finishersWithoutTime(const RaceAtWork& race, const std::vector<Rider>& finishers)
{
    if (race.result.isTrackMeeting)
        return {};
    std::set<int> without;
    for (const Rider& rider : finishers)
        if (racedata::lacksTime(rider, race.day->kind))
            without.insert(rider.id);
    const bool hasTimes = std::ranges::any_of(
        finishers, [](const Rider& rider) { return RaceTime::storedOrZero(rider.temps) > RaceTime(); });
    return hasTimes ? without : std::set<int>();
}

bool ridesInSomeRace(const Work& work, const Rider& rider)
{
    return std::ranges::any_of(work.races, [&](const RaceAtWork& race) { return race.day->field.has(rider); });
}

const RaceAtWork& raceOf(const Work& work, const Rider& rider)
{
    const auto race = std::find_if(
        work.races.begin(), work.races.end(), [&](const RaceAtWork& each) { return each.day->field.has(rider); });
    return race == work.races.end() ? work.races.front() : *race;
}

std::vector<RankedField> fieldsByDistance(const Work& work, const std::vector<Rider>& riders)
{
    std::map<racedata::RankedDistance, RankedField, std::greater<>> fields;
    for (const RaceAtWork& race : work.races) {
        std::vector<Rider> ofRace;
        ofRace.reserve(riders.size()); // a list that grew would move its large rows again and again
        std::ranges::copy_if(
            riders, std::back_inserter(ofRace), [&](const Rider& rider) { return race.day->field.has(rider); });
        const bool isTimed = std::ranges::any_of(
            ofRace, [](const Rider& rider) { return RaceTime::storedOrZero(rider.tempsTotal) > RaceTime(); });
        const auto& day = *race.day;
        const auto [field, isFirst] = fields.try_emplace(
            racedata::rankedDistance(day.record, day.kind, day.number, isTimed), RankedField{race.rules, {}});
        if (!isFirst)
            field->second.rules.order = common::Ordering::parse("voltes,tempsTotal,centesimesTotals,arribada");
        for (Rider& rider : ofRace)
            rider.arribada = work.arrivalsOfEvent.value(rider.id, rider.arribada);
        field->second.riders.reserve(field->second.riders.size() + ofRace.size());
        std::ranges::move(ofRace, std::back_inserter(field->second.riders));
    }
    std::vector<RankedField> longestFirst;
    for (auto& [distance, field] : fields)
        longestFirst.push_back(std::move(field));
    return longestFirst;
}

void classificaJunts(const Work& work, std::vector<Rider>& riders)
{
    std::erase_if(riders, [&](const Rider& rider) { return !ridesInSomeRace(work, rider); });
    if (work.races.size() == 1)
        return racedata::classifica(riders, work.races.front().rules);
    const auto isInTime = [](const Rider& rider) { return rider.retirat != racedata::Status::outsideLimit; };
    auto ahead = std::ptrdiff_t(0), aheadOfLate = std::ranges::count_if(riders, isInTime);
    std::vector<Rider> ranked;
    for (RankedField& field : fieldsByDistance(work, riders)) {
        racedata::classifica(field.riders, field.rules);
        const auto inTime = std::ranges::count_if(field.riders, isInTime);
        for (Rider& rider : field.riders) {
            const auto others = isInTime(rider) ? ahead : aheadOfLate - inTime;
            rider.clasificacio += int(others);
            rider.puntometro += double(others);
            rider.arribada = work.riders.now(rider).arribada;
            ranked.push_back(std::move(rider));
        }
        ahead += inTime;
        aheadOfLate += std::ssize(field.riders) - inTime;
    }
    std::ranges::stable_partition(ranked, isInTime);
    riders = std::move(ranked);
}

void classificacioGeneral(Work& work)
{
    for (RaceAtWork& race : work.races) {
        const RaceOfTheDay& day = *race.day;
        auto riders = rankedRiders(work, day);
        if (race.result.isTrackMeeting) // times can be left over from a road finish
            for (Rider& rider : riders)
                rider.temps.clear();
        // "00:00:00" would win.
        const std::set<int> withoutTime = finishersWithoutTime(race, riders);
        for (Rider& rider : riders)
            if (withoutTime.contains(rider.id))
                rider.temps = QString::fromUtf16(common::noTime);
        if (!rules::storedTotalsAreKept.holdsFor(day.kind))
            racedata::calculaTempsTotal(
                riders, racedata::TotalRules::of(day.record, day.kind, day.number, work.settings.countsBonuses));
        if (const auto percent = work.settings.timeLimits.ofRace(day.number)) {
            racedata::sortBy(riders, race.rules.order);
            racedata::foraDeControl(riders, *percent);
        }
        racedata::classifica(riders, race.rules);
        work.riders.keep(riders, &Rider::tempsTotal, &Rider::retirat, &Rider::clasificacio, &Rider::exequo,
            &Rider::puntometro, &Rider::diferencia, &Rider::Unitats);
        race.result.riders = std::move(riders);
    }
    // A series adds these up, whoever has them.
    for (Rider& rider : work.riders.all())
        if (rider.clasificacio == 0)
            rider.puntometro = 0;
    // In a stage race it is known later who left it when.
    const int stage = work.settings.record.numEtapa;
    for (Rider& rider : work.riders.all())
        if (rider.retirat == racedata::Status::notArrived || rider.retirat == racedata::Status::outsideLimit)
            rider.etapaRet = stage;
        else if (rider.retirat == racedata::Status::arrived)
            rider.etapaRet = 0;
}

namespace {

std::set<int> ridersAtPasses(const printing::ClassifiedRace& race)
{
    std::set<int> ids;
    for (const printing::PassResult& pass : race.passes)
        for (const auto& place : pass.places)
            ids.insert(place.rider);
    return ids;
}

/// How many were classified, withdrew or came too late, and who all those without a place are.
void countByStatus(RaceAtWork& race, const std::vector<Rider>& riders)
{
    printing::ClassifiedRace& result = race.result;
    common::RegistreCursa& record = result.record;
    record.inscrits = record.classificats = record.retirats = record.foraControl = 0;
    // Where a team has one row, it tells how all its riders ended.
    std::map<int, racedata::Status> ofTeam;
    if (rules::oneRowForATeam.holdsFor(race.day->kind))
        for (const Rider& team : result.riders)
            ofTeam[team.dorsal] = team.retirat;
    for (const Rider& rider : riders) {
        if (!race.day->field.has(rider))
            continue;
        ++record.inscrits;
        const auto team = ofTeam.find(rider.dorsal);
        const racedata::Status status = team == ofTeam.end() ? rider.retirat : team->second;
        int& count = status == racedata::Status::arrived ? record.classificats
            : status == racedata::Status::outsideLimit   ? record.foraControl
                                                         : record.retirats;
        ++count;
        if (status != racedata::Status::arrived)
            result.notClassified.push_back(rider);
    }
    std::stable_sort(result.notClassified.begin(), result.notClassified.end(), byIrmAndBib);
}

/// Over the whole distance, but without what is added or taken off afterwards: nobody is faster for it.
RaceTime riddenBy(Rider rider, const RaceOfTheDay& day)
{
    if (rules::storedTotalsAreKept.holdsFor(day.kind))
        return RaceTime::storedOrZero(rider.tempsTotal);
    rider.puntos = 0; // they may be seconds
    const auto totals = racedata::TotalRules::of(day.record, day.kind, day.number, false);
    return totals.totalOf(rider).value_or(RaceTime());
}

void enterTimes(RaceAtWork& race)
{
    const std::vector<Rider>& riders = race.result.riders;
    common::RegistreCursa& record = race.result.record;
    if (!riders.empty()) {
        record.tempsPrimer = riders.front().tempsTotal;
        record.tempsUltim = riders.back().tempsTotal;
    }
    const auto winner = std::find_if(
        riders.begin(), riders.end(), [](const Rider& r) { return r.retirat == racedata::Status::arrived; });
    const auto time = winner == riders.end() ? RaceTime() : RaceTime::storedOrZero(winner->tempsTotal);
    common::Grup& group = record.grupOfRace(race.day->number);
    // Riders may have been deleted, or have lost their times, since the last time.
    group.tempsGuanyador = time > RaceTime() ? time.text() : QString();
    group.mitjana = time > RaceTime() ? riddenBy(*winner, *race.day).cutTo(1000).speedOver(group.km) : 0;
}

}

bool byIrmAndBib(const Rider& a, const Rider& b)
{
    const int irm = a.IRM.compare(b.IRM, Qt::CaseInsensitive);
    return irm != 0 ? irm < 0 : a.dorsal < b.dorsal;
}

void mireDades(Work& work)
{
    const std::set<int> atPasses = ridersAtPasses(work.races.front().result);
    for (RaceAtWork& race : work.races) {
        printing::ClassifiedRace& result = race.result;
        // What later steps have brought to the riders belongs to their rows too.
        for (Rider& rider : result.riders)
            rider = work.riders.now(rider);
        countByStatus(race, work.riders.all());
        if (rules::bibsAreShared.holdsFor(race.day->kind) || result.record.dorsalsRepetits == 1) {
            result.sharingBibs = work.riders.those([&](const Rider& r) { return race.day->field.has(r); });
            racedata::sortBy(result.sharingBibs, common::Ordering::parse("dorsal,copa"));
        }
        result.atPasses = work.riders.those([&](const Rider& r) { return atPasses.contains(r.id); });
        enterTimes(race);
    }
}

}
