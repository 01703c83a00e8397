#include "racedata/clubs/timed_clubs.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/clubs/same_club.h"
#include "racedata/clubs/team_table.h"
#include "racedata/kind_rules.h"
#include "racedata/ranking/team_results.h"
#include "racedata/texts.h"

#include <algorithm>
#include <set>

namespace racedata {

namespace {

QString clubsOf(const QString& copy)
{
    return copy + "Equips";
}

const Columns<Team>& timedColumns()
{
    static const auto columns = columnsNamed<Team>(
        {"club", "dorsal", "retirat", "orden", "tempsSortida", "sortit1", "tempsArribada", "temps", "centesimes",
            "tempsTotal", "centesimesTotals", "arribada", "clasificacio", "exequo", "puntometro", "numeroClas"});
    return columns;
}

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
}

bool isTimed(const Team& team)
{
    return !team.temps.isEmpty();
}

bool wasTimedSince(const ReturningClub& club)
{
    return isTimed(club.now) && !isTimed(club.then);
}

/// None from before the first time.
std::vector<ReturningClub> clubsOfCopy(const common::Race& event, const QString& copy)
{
    const platform::Database& race = event.database();
    if (!common::rules::isTeamTimeTrial.holdsFor(event.kind()) || !race.hasTable(clubsOf(copy)))
        return {};
    const std::vector<Team> copied = readRows<Team>(race, clubsOf(copy), timedColumns());
    if (std::ranges::none_of(copied, isTimed))
        return {};
    std::map<QString, Team> listed;
    for (const Team& team : readRows<Team>(race, tables::teams, timedColumns()))
        listed.emplace(clubKey(team.club), team);
    std::vector<ReturningClub> clubs;
    for (const Team& then : copied)
        clubs.push_back({listed[clubKey(then.club)], then});
    return clubs;
}

std::map<int, QString> clubsOfRiders(const platform::Database& database)
{
    std::map<int, QString> clubs;
    database.each("SELECT id,club FROM " + tables::riders, {},
        [&](const platform::Row& row) { clubs.emplace(row.number(0), row.text(1)); });
    return clubs;
}

}

void desaEquipsRavod(const QString& folder, const Starters& teams)
{
    using platform::numberLine;
    const auto list = startListOf(teams, 0);
    QStringList lines = {numberLine(double(list.size()))};
    for (const Starter* team : list)
        lines += {team->club, numberLine(team->clasificacio), numberLine(team->dorsal), numberLine(team->orden),
            team->tempsSortida, team->tempsArribada, team->temps, numberLine(team->centesimes),
            numberLine(team->puntometro)};
    platform::writeLines(platform::joined(folder, files::timedTeams), lines);
}

void forgetTimedClubs(platform::Transaction& riders)
{
    if (std::ranges::none_of(clubsWithStart(riders), isTimed))
        return;
    riders.run("DELETE FROM " + tables::teams);
    platform::removeTogether(riders, {files::timedTeams});
}

void copyTimedClubs(platform::Transaction& riders, const QString& table, const QString& copy)
{
    if (table != tables::riders || !common::isRaceDatabase(riders.database().path()))
        return;
    riders.run("DROP TABLE IF EXISTS " + clubsOf(copy));
    if (!clubsWithStart(riders).empty())
        riders.run("CREATE TABLE " + clubsOf(copy) + " AS SELECT * FROM " + tables::teams + " WHERE orden>0");
}

std::vector<ReturningClub> returningClubs(const common::Race& event, const QString& copy)
{
    auto clubs = clubsOfCopy(event, copy);
    std::erase_if(clubs, wasTimedSince);
    return clubs;
}

QString returnTimedClubs(platform::Transaction& riders, const common::Race& event, const QString& copy)
{
    QStringList startingAsNow;
    for (const ReturningClub& club : clubsOfCopy(event, copy))
        if (wasTimedSince(club) && club.now.tempsSortida != club.then.tempsSortida)
            startingAsNow.append(club.now.club.trimmed());
    const auto clubs = returningClubs(event, copy);
    if (clubs.empty())
        return {};
    for (const auto& [now, then] : clubs) {
        Team team = then;
        team.id = now.id;
        if (team.id > 0)
            changeRow(riders, tables::teams, now, team, timedColumns());
        else
            addRow(riders, tables::teams, team, timedColumns());
    }
    platform::changeTogether(riders, {files::timedTeams});
    desaEquipsRavod(platform::folderOf(riders.database().path()), readStarters(riders, tables::teams));
    return startingAsNow.isEmpty() ? QString() : text::clubsKeepStart.with(startingAsNow.join(", "));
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
