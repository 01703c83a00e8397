#include "challenge/computation/places.h"

#include "challenge/lists/team_lists.h"
#include "racedata/clubs/same_club.h"

#include <QHash>

namespace challenge {

namespace {

/// Gives each team the best place that a rider of it has in the general; `noPlace` to one without a rider there.
void assignaPrimerClasEquips(std::vector<TeamStanding>& teams, const RiderList& general)
{
    QHash<QString, int> firstOfClub;
    for (const auto& rider : general) { // lap groups have places of their own, one behind the other
        int& first = firstOfClub[racedata::clubKey(rider->club)];
        first = first > 0 ? std::min(first, rider.place) : rider.place;
    }
    for (TeamStanding& team : teams)
        team.primerClas = firstOfClub.value(racedata::clubKey(team.club), noPlace);
}

void placeTeams(Standings& standings, TeamTable table, const RiderList& general)
{
    auto& teams = table == TeamTable::first ? standings.teams : standings.teams2;
    assignaPrimerClasEquips(teams, general);
    for (TeamStanding& team : teams) {
        team.clasificacio = 0;
        team.exequo.clear();
    }
    for (const auto& placed : classificaEquips(standings, table)) {
        teams[placed.row].clasificacio = placed.place;
        teams[placed.row].exequo = placed.tieMark();
    }
}

}

void rankStandings(Standings& standings, const DividedRace& divided)
{
    for (RiderStanding& rider : standings.riders) {
        rider.clasificacio = rider.clasChallenge = rider.clasChallengeCat = 0;
        rider.exequo.clear();
    }
    RiderList mainGeneral;
    for (const ListEntry& each : generalsOf(standings, divided)) {
        Selection selection = each.selection;
        const RiderList general = seleccionaClassificats(standings, selection);
        for (const auto& placed : general) {
            RiderStanding& rider = standings.riders[placed.row];
            rider.clasificacio = rider.clasChallenge = placed.place;
            rider.exequo = placed.tieMark();
        }
        if (selection.course == mainCourse(divided.record))
            std::ranges::copy(general, std::back_inserter(mainGeneral));
        if (!standings.races.back().senseArribada)
            continue;
        selection.provisional = true;
        for (const auto& placed : seleccionaClassificats(standings, selection))
            standings.riders[placed.row].clasChallenge = placed.place;
    }
    for (const TeamTable table : {TeamTable::first, TeamTable::second})
        placeTeams(standings, table, mainGeneral);
    for (const auto& placed : classificacioPerCategoria(standings, divided.record))
        standings.riders[placed.row].clasChallengeCat = placed.place;
}

}
