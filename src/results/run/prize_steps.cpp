#include "platform/files/paths.h"
#include "racedata/event_race.h"
#include "results/prizes.h"
#include "results/run/run_work.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/scales/prize_list.h"
#include "setup/texts.h"

#include <algorithm>
#include <ranges>

/// The steps that pay the riders of whole races and of their prize groups.
namespace results {

using racedata::Rider;

namespace {

/// Where a category may ride in several races, each of them is paid apart.
std::vector<int> racesOfCategories(const Work& work)
{
    std::vector<int> races;
    for (const RaceAtWork& race : work.races)
        if (races.empty() || race.day->field.race > 0)
            races.push_back(race.day->field.race);
    return races;
}

/// The riders of a group may have ridden different races. It has one first prize, and whoever wins another of these
/// races gets less, or nothing.
void remarkOnRacesWithoutFirstPrize(Work& work, const QString& group, const std::vector<Rider>& riders)
{
    const auto highestOf = [](auto&& paid) {
        double highest = 0;
        for (const Rider& rider : paid)
            highest = std::max(highest, rider.premiCategoria2);
        return highest;
    };
    const double first = highestOf(riders);
    QStringList races;
    for (const RaceAtWork& race : work.races) {
        auto ofRace = riders | std::views::filter([&](const Rider& rider) { return race.day->field.has(rider); });
        if (!ofRace.empty() && highestOf(ofRace) < first)
            races.append(racedata::nameOfRace(work.settings.record, race.day->kind, race.day->number));
    }
    if (!races.isEmpty())
        work.remarks.append(text::firstPrizeWonInOtherRace.with(group, races.join(", ")));
}

/// Licence lists and the entry by hand have riders under 21 among the SUB23.
void remarkOnUnder21(Work& work, const setup::PrizeTable& group, int season)
{
    constexpr int oldest = 20;
    const auto isOfAge = [&](const Rider& rider) {
        const auto born = racedata::anyNaixement(rider.codiUCI);
        return rider.categoria == "SUB23" && racedata::isRanked(rider) && born && season - *born <= oldest;
    };
    const auto& riders = work.riders.all();
    if (group.categories == common::CategorySet({"SUB21"}) && std::ranges::any_of(riders, isOfAge)
        && std::ranges::count(riders, "SUB21", &Rider::categoria) == 0
        && setup::totalOf(work.settings.folder, group) > 0)
        work.remarks.append(text::nobodyIsUnder21.with(group.nom, text::cambiarCategoriaSegonsElCodiUci));
}

/// Each prize group ranks its riders among themselves, whatever race they rode in, and pays its
/// prizes once; a rider of several groups collects the prizes of all.
void repartirPremisCategories(Work& work)
{
    const auto prizes = setup::PrizeList::read(work.settings.folder);
    const int season = seasonOfCategories(work.settings.record, work.settings.seriesFolder);
    for (const setup::PrizeTable& group : prizes.value_or(setup::PrizeList()).taules) {
        const common::CategorySet categories = withUnder21(group.nom, group.categories, work.settings.record);
        if (categories.isEmpty())
            continue;
        const int bornFrom = group.bornFrom(season);
        for (const int race : racesOfCategories(work)) {
            const racedata::Entrants field = {categories, race, work.settings.record.competicio, bornFrom};
            auto riders = work.riders.those([&](const Rider& r) { return racedata::isRanked(r) && field.has(r); });
            classificaJunts(work, riders);
            work.pay(riders, group.nom, &Rider::premiCategoria2);
            work.riders.keep(riders, &Rider::premiCategoria2);
            remarkOnRacesWithoutFirstPrize(work, group.nom, riders);
        }
        remarkOnUnder21(work, group, season);
        const QStringList withoutAge = addPrizesOfGroup(work.riders.all());
        if (bornFrom > 0 && !withoutAge.isEmpty())
            work.remarks.append(text::firstYearsWithoutAge.with(group.nom, withoutAge.join(", ")));
    }
}

/// Not even a prize of his category.
bool winsNothing(Work& work, const RaceAtWork& race)
{
    const auto winners
        = work.riders.those([&](const Rider& r) { return r.clasificacio == 1 && race.day->field.has(r); });
    return std::ranges::any_of(winners, [](const Rider& winner) { return winner.premiCategoria == 0; });
}

void remarkOnRacesWithoutGeneralPrizes(Work& work)
{
    const auto others = work.races | std::views::drop(1);
    const auto winnerWinsNothing = [&](const RaceAtWork& race) { return winsNothing(work, race); };
    if (std::ranges::none_of(others, winnerWinsNothing)
        || setup::totalOf(work.settings.folder, {setup::generalIndividual, {}}) == 0)
        return;
    work.remarks.append(text::generalPrizesOfFirstRace.with(
        racedata::nameOfRace(work.settings.record, work.races.front().day->kind, work.races.front().day->number)));
    if (work.races.size() == 2)
        work.remarks.append(text::generalPrizesForBothRaces.with(text::dividirElsPremisPerDos, text::particioDeCursa));
}

/// Of several races the first one has the general prizes, unless each of two pays its half.
void repartirPremisGeneral(Work& work)
{
    const bool areAllPaid = work.settings.record.halvesPrizes();
    for (RaceAtWork& race : work.races)
        if (areAllPaid || &race == &work.races.front()) {
            work.pay(race.result.riders, setup::generalIndividual, &Rider::premiGeneral);
            work.riders.keep(race.result.riders, &Rider::premiGeneral);
        }
    if (!areAllPaid)
        remarkOnRacesWithoutGeneralPrizes(work);
}

}

void repartirPremis(Work& work)
{
    const common::RegistreCursa& record = work.settings.record;
    const common::RaceCategory category = work.races.front().day->kind.category;
    if (!setup::paysPlacesOfRiders(category)) {
        // They may have been entered all the same, and stand in the prize money of the race.
        if (const QStringList names = setup::prizesNotPaid(work.settings.folder, category); !names.isEmpty())
            work.remarks.append(text::prizesNotPaid.with(names.join(", ")));
    } else if (paysPrizes(record)) {
        repartirPremisCategories(work);
        repartirPremisGeneral(work);
    }
    const auto allowances = setup::Allowances::read(work.settings.folder);
    for (Rider& rider : work.riders.all())
        posaPremiDieta(rider, allowances, rider.retirat == racedata::Status::arrived && rider.clasificacio > 0);
}

void enterTotalsWon(Work& work)
{
    enterTotalsWon(work.riders.all());
    if (platform::fileNames(work.settings.folder, "*.prm").isEmpty())
        work.missingPrizes.clear();
    work.missingPrizes.removeDuplicates();
}

}
