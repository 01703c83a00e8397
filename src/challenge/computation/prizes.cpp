#include "challenge/computation/prizes.h"

#include "challenge/lists/special_lists.h"
#include "challenge/lists/team_lists.h"
#include "challenge/texts.h"
#include "racedata/ranking/points.h"
#include "results/prizes.h"
#include "results/texts.h"
#include "setup/series/series_prizes.h"
#include "setup/texts.h"

#include <cmath>
#include <ranges>

namespace challenge {

namespace {

/// Adds to what the rows have: a rider of two groups collects the prizes of both. `list()` is only ranked when there
/// is something to pay.
template <class Row, class List, class Prize>
void pay(std::vector<Row>& rows, const std::optional<setup::Scale>& scale, Prize prize, List list)
{
    if (!scale)
        return;
    const std::vector<Placed<Row>> ranked = list();
    const std::vector<double> prizes = results::prizesOf(*scale, placesOf(ranked));
    for (size_t i = 0; i < ranked.size(); ++i)
        rows[ranked[i].row].*prize += prizes[i];
}

/// In a series on points a place without a point wins nothing.
bool winsByPlace(const RiderStanding& rider, const common::RegistreChallenge& settings, Strand strand)
{
    return settings.isByTime() || pointsIn(rider, strand) > 0;
}

RiderList scorers(RiderList list, const common::RegistreChallenge& settings, Strand strand)
{
    std::erase_if(list, [&](const auto& rider) { return !winsByPlace(*rider.entry, settings, strand); });
    return list;
}

/// A group is ranked as the lists of its categories are, and pays each course. Gives what is to be told of it.
QStringList reparteixPremisCategoria(Standings& standings, const common::RegistreCursa& divided, const QString& folder)
{
    QStringList remarks;
    const SeriesSelections lists = SeriesSelections::read(folder);
    const int season = results::seasonOfCategories(divided, folder);
    for (const setup::PrizeTable& group : setup::PrizeList::read(folder).value_or(setup::PrizeList()).taules) {
        if (group.categories.isEmpty())
            continue;
        const Strand strand = strandOf(group.categories, standings.settings, divided, lists);
        Selection selection = {group.categories, strand};
        selection.bornFrom = group.bornFrom(season);
        for (const Course course : coursesOf(divided)) {
            selection.course = course;
            pay(standings.riders, setup::prizeScale(folder, group.nom), &RiderStanding::premiCategoria2,
                [&] { return scorers(seleccionaClassificats(standings, selection), standings.settings, strand); });
        }
        const QStringList withoutAge = results::addPrizesOfGroup(standings.riders);
        if (selection.bornFrom > 0 && !withoutAge.isEmpty())
            remarks.append(text::firstYearsWithoutAge.with(group.nom, withoutAge.join(", ")));
    }
    return remarks;
}

void paySpecials(Standings& standings, const QString& folder)
{
    for (const Special kind : allSpecials)
        if (isHeld(standings.settings, kind))
            pay(standings.riders, setup::prizeScale(folder, kind), prizeOf(kind),
                [&] { return classificaEspecial(standings, kind); });
}

void payMarkedRiders(Standings& standings, const QString& folder)
{
    const common::RegistreChallenge& settings = standings.settings;
    for (const MarkedClassification& marked : markedClassifications)
        pay(standings.riders, setup::prizeScale(folder, marked.name(settings)), marked.premi,
            [&] { return scorers(classificaMarcats(standings, marked), settings, strandOfGeneral(settings)); });
}

/// By place in the general, or in that of his lap group or course; to nobody before somebody has one.
void payAllowancesOfRiders(Standings& standings, const QString& folder)
{
    if (std::ranges::all_of(standings.riders, [](const RiderStanding& rider) { return rider.clasificacio == 0; }))
        return;
    const common::RegistreChallenge& settings = standings.settings;
    const auto allowances = setup::Allowances::read(folder);
    for (RiderStanding& rider : standings.riders)
        if (isOfTheCup(rider, settings) && isInScope(rider, settings))
            results::posaPremiDieta(
                rider, allowances, rider.clasificacio > 0 && winsByPlace(rider, settings, strandOfGeneral(settings)));
}

/// The fund goes to the classified teams that came to enough races with enough riders.
void payAllowancesOfTeams(Standings& standings, const QString& folder)
{
    const auto allowances = results::TeamAllowances::from(setup::Allowances::read(folder));
    const TeamList teams = classificaEquips(standings, TeamTable::first);
    const auto cameWithEnough
        = [&](const TeamResult& race) { return race.hasCome(standings.settings.minCorredorsEquip); };
    std::vector<int> racesOfTeams;
    for (const auto& team : teams)
        racesOfTeams.push_back(int(std::ranges::count_if(team->results, cameWithEnough)));
    const std::vector<double> amounts = allowances.of(racesOfTeams, int(standings.races.size()));
    for (size_t i = 0; i < teams.size(); ++i)
        standings.teams[teams[i].row].dietas = amounts[i];
}

/// As in each of the races, the first general has the prizes, be it of a lap group or of a course. That is told as long
/// as another one has won nothing.
QStringList remarkOnOtherGenerals(const Standings& standings, const DividedRace& divided, const QString& folder)
{
    const std::vector<ListEntry> generals = generalsOf(standings, divided);
    const auto isLeftOut = [&](const ListEntry& general) {
        const RiderList riders = seleccionaClassificats(standings, general.selection);
        return !riders.empty()
            && std::ranges::none_of(riders, [](const auto& rider) { return rider->premiCategoria > 0; });
    };
    if (!setup::prizeScale(folder, setup::generalIndividual)
        || std::ranges::none_of(generals | std::views::drop(1), isLeftOut))
        return {};
    const platform::Text& advice = mainCourse(divided.record) == Course::any ? text::generalPrizesOfFirstGroup
                                                                             : text::generalPrizesOfFirstCourse;
    return {advice.with(
        setup::generalIndividual, generals.front().caption(), text::dadesDeLaChallenge, text::jerseysAndPrizes)};
}

/// Points by category say nothing across two lists, and yet their riders have shared the general prizes.
QStringList remarkOnCategories(const Standings& standings, const common::RegistreCursa& divided, const QString& folder)
{
    if (strandOfGeneral(standings.settings) != Strand::category)
        return {};
    const auto lists = listEntries(standings.settings, divided, SeriesSelections::read(folder));
    const auto hasAllWinners = [&](const ListEntry& list) {
        return std::ranges::all_of(standings.riders, [&](const RiderStanding& rider) {
            return rider.premiGeneral == 0 || list.selection.categories.contains(rider.categoria);
        });
    };
    if (lists.size() < 2 || std::ranges::any_of(lists, hasAllWinners))
        return {};
    return {text::generalPrizesAcrossCategories.with(
        setup::generalIndividual, text::dadesDeLaChallenge, text::jerseysAndPrizes)};
}

void sumPrizes(RiderStanding& rider)
{
    rider.totalPremis = std::nearbyint((racedata::totalWon(rider) + rider.premiRegularitat) * 1000) / 100;
}

}

QStringList repartirPremis(Standings& standings, const DividedRace& divided, const QString& seriesFolder)
{
    const QStringList remarks = reparteixPremisCategoria(standings, divided.record, seriesFolder);
    paySpecials(standings, seriesFolder);
    payMarkedRiders(standings, seriesFolder);
    pay(standings.riders, setup::prizeScale(seriesFolder, setup::generalIndividual), &RiderStanding::premiGeneral, [&] {
        return scorers(seleccionaClassificats(standings, generalsOf(standings, divided).front().selection),
            standings.settings, strandOfGeneral(standings.settings));
    });
    pay(standings.teams, setup::prizeScale(seriesFolder, setup::equips), &TeamStanding::premiClub,
        [&] { return classificaEquips(standings, TeamTable::first); });
    payAllowancesOfRiders(standings, seriesFolder);
    payAllowancesOfTeams(standings, seriesFolder);
    std::ranges::for_each(standings.riders, sumPrizes);
    return remarks + remarkOnOtherGenerals(standings, divided, seriesFolder)
        + remarkOnCategories(standings, divided.record, seriesFolder);
}

}
