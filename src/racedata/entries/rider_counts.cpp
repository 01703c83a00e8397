#include "racedata/entries/rider_counts.h"

#include "common/race/race_kind.h"
#include "common/stored_names.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/timing/start_offsets.h"

#include <algorithm>
#include <set>

namespace racedata {

namespace {

/// One member comes in for all. Another race of the event may have a team with the same bib.
int ridersOfTeamsThatArrived(const common::Race& event)
{
    auto riders = readRows<Rider>(
        event.database(), tables::riders, columnsNamed<Rider>({"dorsal", "copa", "categoria", "numCursa", "retirat"}));
    const EntryRules rules = EntryRules::of(event);
    takeFromFirstLeg(riders, rules);
    const auto teamOf = [&](const Rider& rider) { return std::pair(rider.dorsal, rules.raceOf(rider)); };
    std::set<std::pair<int, const EventRace*>> arrived;
    for (const Rider& rider : riders)
        if (rider.retirat == Status::arrived)
            arrived.insert(teamOf(rider));
    return int(std::ranges::count_if(riders, [&](const Rider& rider) { return arrived.contains(teamOf(rider)); }));
}

}

void countRiders(common::Race& race)
{
    const auto count
        = [&](const QString& which) { return race.database().number("SELECT count(*) FROM master WHERE " + which); };
    const bool byTeam = common::rules::oneRowForATeam.holdsFor(race.kind());
    const int riders = count("1");
    const int arrived = byTeam ? ridersOfTeamsThatArrived(race) : count("retirat=''");
    const int late = count("retirat='F'");
    race.changeRecord([&](common::RegistreCursa& record) {
        record.inscrits = riders;
        record.classificats = arrived;
        record.foraControl = late;
        record.retirats = riders - arrived - late;
    });
}

bool anybodyHasArrived(const common::Race& race)
{
    return race.database().number("SELECT count(*) FROM master WHERE retirat=''") > 0;
}

}
