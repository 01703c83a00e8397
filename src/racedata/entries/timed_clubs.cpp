#include "racedata/entries/timed_clubs.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "platform/files/paths.h"
#include "racedata/entries/same_club.h"
#include "racedata/entries/team_table.h"
#include "racedata/ranking/team_results.h"
#include "racedata/texts.h"

#include <set>

namespace racedata {

namespace {

std::vector<Team> clubsWithStart(const platform::Database& database)
{
    return readRows<Team>(database, tables::teams, columnsNamed<Team>({"club", "temps"}), "WHERE orden>0 ORDER BY id");
}

/// The other one may have a row since the list was left before.
void takeAlong(platform::Transaction& riders, const QString& from, const QString& to)
{
    const Condition row = Condition::club(to);
    riders.run("DELETE FROM " + tables::teams + row.where(), row.values);
    canviaNomEquip(riders, from, to);
    canviaNomEquip(platform::folderOf(riders.database().path()), from, to);
}

std::map<int, QString> clubsOfRiders(const platform::Database& database)
{
    std::map<int, QString> clubs;
    database.each("SELECT id,club FROM " + tables::riders, {},
        [&](const platform::Row& row) { clubs.emplace(row.number(0), row.text(1)); });
    return clubs;
}

}

TimedClubs::TimedClubs(platform::Transaction& riders)
    : riders_(riders)
{
    if (common::isRaceDatabase(riders.database().path()) && !clubsWithStart(riders).empty())
        before_ = clubsOfRiders(riders);
}

QString TimedClubs::follow()
{
    if (before_.empty())
        return {};
    const std::map<int, QString> now = clubsOfRiders(riders_);
    const std::vector<Team> teams = clubsWithStart(riders_);
    std::set<QString> haveRiders, haveStart;
    for (const auto& [id, club] : now)
        haveRiders.insert(clubKey(club));
    for (const Team& team : teams)
        haveStart.insert(clubKey(team.club));

    std::map<QString, std::map<QString, QString>> successors; // of a club those to which its riders have gone
    for (const auto& [id, club] : before_)
        if (const QString key = clubKey(club); haveStart.contains(key) && !haveRiders.contains(key)) {
            const auto rider = now.find(id);
            const QString other = rider == now.end() ? QString() : rider->second;
            successors[key].emplace(clubKey(other), other);
        }
    QStringList withoutRiders;
    for (const Team& team : teams) {
        const auto& clubs = successors[clubKey(team.club)];
        if (clubs.size() == 1 && isTeam(clubs.begin()->second) && haveStart.insert(clubs.begin()->first).second)
            takeAlong(riders_, team.club, clubs.begin()->second);
        else if (!clubs.empty() && !team.temps.isEmpty())
            withoutRiders.append(team.club);
    }
    return withoutRiders.isEmpty() ? QString() : text::timedTeamsWithoutRiders.with(withoutRiders.join(", "));
}

}
