#include "results/reports/riders_by_team.h"

#include "common/stored_names.h"
#include "racedata/ranking/ranking.h"

namespace results {

printing::RidersByTeam ridersByTeam(const printing::ClassifiedRace& race, const platform::Database& database)
{
    printing::RidersByTeam event;
    event.record = race.record;
    event.challenge = race.challenge;
    event.kind = race.kind;
    event.titles = race.titles;
    event.folder = race.folder;
    event.riders = racedata::readRows<racedata::Rider>(database, tables::riders);
    racedata::sortBy(event.riders, common::Ordering::parse("dorsal,club,cognom1,cognom2,nom"));
    event.teams = racedata::readRows<racedata::Team>(database, tables::teams);
    return event;
}

}
