#include "challenge/lists/team_lists.h"

namespace challenge {

using common::RegistreChallenge;

SortKeys<TeamStanding> teamKeys(const RegistreChallenge& settings)
{
    auto keys = keysOf<TeamStanding>(settings.teamOrder());
    if (keys.empty())
        keys = keysOf<TeamStanding>(
            common::Ordering::parse(settings.isByTime() ? "tempstotal,centesimestotals,[llocs] DESC,primerClas;"
                                                        : "[punts] DESC,[llocs] DESC,primerClas;"));
    // As in each race, the least time wins only among teams with as many riders.
    if (settings.isByTime())
        keys.insert(keys.begin(), keysOf<TeamStanding>(common::Ordering::parse("[numeroClas] DESC")).front());
    return keys;
}

TeamList classificaEquips(const Standings& standings, TeamTable table)
{
    const RegistreChallenge& settings = standings.settings;
    const bool first = table == TeamTable::first;
    const bool onlyOfTheCup
        = first ? !settings.isByTime() && !settings.llistaEquips.isEmpty() : !settings.listsEverybody();
    // Points and penalties may come to 0.
    const auto hasScored = [](const TeamStanding& team) {
        return team.punts != 0
            || std::ranges::any_of(team.results, [](const TeamResult& race) { return race.points != 0; });
    };
    const auto isListed = [&](const TeamStanding& team) {
        return team.retirat != racedata::Status::withdrawn && (settings.isByTime() || hasScored(team))
            && (!onlyOfTheCup || team.copa == u"*");
    };
    return ranked(first ? standings.teams : standings.teams2, isListed, teamKeys(settings));
}

bool hasTeamClassification(const RegistreChallenge& settings, const common::RegistreCursa& lastRace, TeamTable table)
{
    return table == TeamTable::first ? !(settings.isByTime() && lastRace.prolog == 1)
                                     : settings.hasTwoTeamClassifications();
}

}
