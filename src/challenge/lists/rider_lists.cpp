#include "challenge/lists/rider_lists.h"

#include "challenge/lists/list_entries.h"
#include "challenge/lists/team_lists.h"
#include "common/values/names.h"
#include "racedata/categories/category_of_rider.h"

#include <map>
#include <set>

namespace challenge {

using common::Ordering;
using common::RegistreChallenge;
using racedata::Status;

namespace {

/// Whoever has only ridden races with one course belongs to the main one.
Course courseOf(const RiderStanding& rider)
{
    return Course(std::max(rider.numCursa, int(Course::longer)));
}

bool isSelected(const RiderStanding& rider, const Standings& standings, const Selection& selection)
{
    return isStillIn(rider, standings, selection.provisional) && isOfTheCup(rider, standings.settings)
        && isInScope(rider, standings.settings)
        && (selection.course == Course::any || courseOf(rider) == selection.course)
        && (selection.categories.isEmpty() || selection.categories.contains(rider.categoria))
        && racedata::isBornFrom(selection.bornFrom, rider);
}

void placeTeams(Standings& standings, TeamTable table, const RiderList& general)
{
    auto& teams = table == TeamTable::first ? standings.teams : standings.teams2;
    assignaPrimerClasEquips(teams, general);
    const TeamList list = classificaEquips(standings, table);
    for (TeamStanding& team : teams) {
        team.clasificacio = 0;
        team.exequo.clear();
    }
    for (const auto& team : list) {
        teams[team.row].clasificacio = team.place;
        teams[team.row].exequo = team.tieMark();
    }
}

}

Course mainCourse(const common::RegistreCursa& divided)
{
    return divided.repeatsCategories() ? Course::longer : Course::any;
}

std::vector<Course> coursesOf(const common::RegistreCursa& divided)
{
    if (mainCourse(divided) == Course::any)
        return {Course::any};
    std::vector<Course> courses;
    for (int number = 1; number <= std::max(int(Course::shorter), divided.numGrups); ++number)
        courses.push_back(Course(number));
    return courses;
}

Strand strandOfGeneral(const RegistreChallenge& settings)
{
    if (settings.isByTime() || settings.scoresInGeneral() || settings.scoresByGroups())
        return Strand::general;
    return settings.scoresByCategories() ? Strand::category
        : settings.scoresByLaps()        ? Strand::lapGroup
                                         : Strand::general;
}

double pointsIn(const RiderStanding& rider, Strand strand)
{
    return std::array{rider.punts, rider.puntsCat, rider.puntsVolta}[size_t(strand)];
}

const QString& placesIn(const RiderStanding& rider, Strand strand)
{
    return *std::array{&rider.llocs, &rider.llocsCat, &rider.llocsVolta}[size_t(strand)];
}

int lastPlaceIn(const RiderStanding& rider, Strand strand)
{
    return std::array{rider.ultimaClas, rider.UltimaclasCat, rider.UltimaclasVol}[size_t(strand)];
}

bool isStillIn(const RiderStanding& rider, const Standings& standings, bool provisional)
{
    return rider.retirat != Status::withdrawn || (provisional && rider.etapaRet == int(standings.races.size()));
}

bool isOfTheCup(const RiderStanding& rider, const RegistreChallenge& settings)
{
    return rider.copa == u"*" || settings.listsEverybody();
}

bool isInScope(const RiderStanding& rider, const RegistreChallenge& settings)
{
    return settings.totsCorredors != u"N" || rider.competicion == u"C";
}

SortKeys<RiderStanding> rankingKeys(const RegistreChallenge& settings, Strand strand)
{
    constexpr const char* byPoints[]
        = {"[punts] DESC,[llocs] DESC,Ultimaclas,dorsal;", "[puntsCat] DESC,[llocsCat] DESC,UltimaclasCat,dorsal;",
            "[puntsVolta] DESC,[llocsVolta] DESC,UltimaclasVol,dorsal;"};
    if (!settings.isByTime())
        return keysOf<RiderStanding>(Ordering::parse(byPoints[size_t(strand)]));
    auto keys = keysOf<RiderStanding>(Ordering::parse(settings.ordreGeneral));
    if (keys.empty())
        keys = keysOf<RiderStanding>(Ordering::parse("tempstotal,centesimestotals,puntometre,Ultimaclas,dorsal;"));
    // Times over different distances say nothing of each other.
    keys.insert(keys.begin(), keysOf<RiderStanding>(Ordering::parse("[nVoltes] DESC")).front());
    return keys;
}

SortKeys<RiderStanding> generalKeys(const RegistreChallenge& settings)
{
    return rankingKeys(settings, strandOfGeneral(settings));
}

RiderList seleccionaClassificats(const Standings& standings, const Selection& selection)
{
    const auto isListed = [&](const RiderStanding& rider) { return isSelected(rider, standings, selection); };
    return ranked(standings.riders, isListed, rankingKeys(standings.settings, selection.strand));
}

RiderList classificacioGeneral(const Standings& standings, Course course)
{
    return seleccionaClassificats(standings, {.strand = strandOfGeneral(standings.settings), .course = course});
}

RiderList classificaMarcats(const Standings& standings, int number)
{
    const RegistreChallenge& settings = standings.settings;
    const bool isOn = (number == 1 ? settings.marcaPrimer1 : settings.marcaPrimer2) == u"S";
    const auto isMarked = [&](const RiderStanding& rider) {
        return isOn && (number == 1 ? rider.clas1 : rider.clas2) == u"*" && isSelected(rider, standings, {});
    };
    return ranked(standings.riders, isMarked, generalKeys(settings));
}

RiderList classificacioPerCategoria(const Standings& standings, const common::RegistreCursa& divided)
{
    std::set<QString> codes;
    for (const RiderStanding& rider : standings.riders)
        codes.insert(rider.categoria.toUpper());
    codes.erase(QString());
    const Strand strand
        = standings.settings.scoresByCategories() ? Strand::category : strandOfGeneral(standings.settings);
    RiderList all;
    for (const Course course : coursesOf(divided))
        for (const QString& code : codes)
            std::ranges::copy(seleccionaClassificats(standings, {common::CategorySet({code}), strand, course}),
                std::back_inserter(all));
    return all;
}

RiderList cognomsDuplicats(const Standings& standings)
{
    std::map<std::pair<QString, QString>, std::multimap<QString, size_t>> bySurnames;
    for (size_t row = 0; row < standings.riders.size(); ++row) {
        const RiderStanding& rider = standings.riders[row];
        bySurnames[{common::nameKey(rider.cognom1), common::nameKey(rider.cognom2)}].emplace(
            common::nameKey(rider.nom), row);
    }
    RiderList list;
    for (const auto& [surnames, namesakes] : bySurnames)
        if (namesakes.size() > 1)
            for (const auto& [name, row] : namesakes) {
                const RiderStanding& rider = standings.riders[row];
                list.push_back({&rider, row, rider.clasificacio, rider.exequo == u"*"});
            }
    return list;
}

void rankStandings(
    Standings& standings, const common::RegistreCursa& divided, common::RaceKind kind, bool senseArribada)
{
    for (RiderStanding& rider : standings.riders) {
        rider.clasificacio = rider.clasChallenge = rider.clasChallengeCat = 0;
        rider.exequo.clear();
    }
    RiderList mainGeneral;
    for (Selection selection : generalSelections(standings, divided, kind)) {
        const RiderList general = seleccionaClassificats(standings, selection);
        for (const auto& placed : general) {
            RiderStanding& rider = standings.riders[placed.row];
            rider.clasificacio = rider.clasChallenge = placed.place;
            rider.exequo = placed.tieMark();
        }
        if (selection.course == mainCourse(divided))
            std::ranges::copy(general, std::back_inserter(mainGeneral));
        if (!senseArribada)
            continue;
        selection.provisional = true;
        for (const auto& placed : seleccionaClassificats(standings, selection))
            standings.riders[placed.row].clasChallenge = placed.place;
    }
    for (const TeamTable table : {TeamTable::first, TeamTable::second})
        placeTeams(standings, table, mainGeneral);
    for (const auto& placed : classificacioPerCategoria(standings, divided))
        standings.riders[placed.row].clasChallengeCat = placed.place;
}

}
