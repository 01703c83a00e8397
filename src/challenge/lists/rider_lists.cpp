#include "challenge/lists/rider_lists.h"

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
        && (selection.course == Course::any || courseOf(rider) == selection.course) && selection.isFor(rider.categoria)
        && racedata::isBornFrom(selection.bornFrom, rider);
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
    return rider.*strandColumns[size_t(strand)].punts;
}

const QString& placesIn(const RiderStanding& rider, Strand strand)
{
    return rider.*strandColumns[size_t(strand)].llocs;
}

int lastPlaceIn(const RiderStanding& rider, Strand strand)
{
    return rider.*strandColumns[size_t(strand)].ultimaClas;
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

RiderList classificaMarcats(const Standings& standings, const MarkedClassification& marked)
{
    const auto isListed = [&](const RiderStanding& rider) {
        return marked.isHeld(standings.settings) && marked.has(rider) && isSelected(rider, standings, {});
    };
    return ranked(standings.riders, isListed, generalKeys(standings.settings));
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

}
