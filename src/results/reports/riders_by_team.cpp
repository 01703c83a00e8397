#include "results/reports/riders_by_team.h"

#include "common/stored_names.h"
#include "racedata/clubs/same_club.h"
#include "racedata/ranking/ranking.h"

namespace results {

void addPrizes(std::vector<racedata::Team>& teams, const std::vector<racedata::Team>& paid)
{
    for (const racedata::Team& winner : paid)
        for (racedata::Team& team : teams)
            if (racedata::sameClub(team.club, winner.club))
                team.premiClub += winner.premiClub;
}

printing::RidersByTeam ridersByTeam(
    const std::vector<printing::ClassifiedRace>& races, const platform::Database& database)
{
    const printing::ClassifiedRace& race = races.front();
    printing::RidersByTeam event;
    event.record = race.record;
    event.challenge = race.challenge;
    event.kind = race.kind;
    event.titles = race.titles;
    event.language = race.language;
    event.folder = race.folder;
    event.riders = racedata::readRows<racedata::Rider>(database, tables::riders);
    racedata::sortBy(event.riders, common::Ordering::parse("dorsal,club,cognom1,cognom2,nom"));
    event.teams = racedata::readRows<racedata::Team>(database, tables::teams);
    // Their table has only the prizes of the first race, and those of everybody when only some riders are ranked.
    for (racedata::Team& team : event.teams)
        team.premiClub = 0;
    for (const printing::ClassifiedRace& each : races)
        if (each.paysTeams)
            addPrizes(event.teams, each.teams);
    return event;
}

}
