#include "racedata/ranking/team_results.h"

#include "common/values/names.h"
#include "common/values/times.h"
#include "racedata/clubs/same_club.h"

#include <limits>
#include <map>

namespace racedata {

using common::RaceTime;

bool hasTeam(const Rider& rider)
{
    return isTeam(rider.club);
}

bool isTeam(const QString& club)
{
    static const QStringList none = {clubKey(noClub), clubKey("SIN CLUB"), clubKey("SENSE CLUB"), clubKey("SIN EQUIPO"),
        clubKey("SENSE EQUIP"), clubKey("INDEPENDIENTE"), clubKey("INDEPENDENT")};
    const QString key = clubKey(club);
    const bool isNamed = std::ranges::any_of(key, [](QChar character) { return character.isLetterOrNumber(); });
    return isNamed && !none.contains(key);
}

std::vector<Team> equipsDe(
    const std::vector<Rider>& riders, const std::function<bool(const Rider&)>& counts, const std::vector<Team>& before)
{
    std::map<QString, Team> clubs;
    for (const Rider& rider : riders) {
        if (!hasTeam(rider) || !counts(rider))
            continue;
        Team& team = clubs[clubKey(rider.club)];
        if (team.numeroCorredors++ == 0) {
            team.club = rider.club;
            team.publicitat = rider.publicitat;
        }
    }
    std::vector<Team> teams;
    const auto add = [&](const Team& known, const Team& counted) {
        teams.push_back(known);
        teams.back().numeroCorredors = counted.numeroCorredors;
        teams.back().publicitat = counted.publicitat;
    };
    for (const Team& known : before)
        if (const auto club = clubs.find(clubKey(known.club)); club != clubs.end()) {
            add(known, club->second);
            clubs.erase(club);
        }
    int number = 0;
    for (const Team& team : before)
        number = std::max(number, team.dorsal);
    for (const auto& [club, team] : clubs) {
        add(team, team);
        teams.back().dorsal = ++number;
    }
    std::ranges::sort(teams, {}, [](const Team& team) { return common::nameKey(team.club); });
    return teams;
}

void sumaResultatsEquips(std::vector<Team>& teams, const std::vector<Rider>& riders, int counting)
{
    std::map<QString, std::vector<const Rider*>> counted;
    for (const Rider& rider : riders)
        if (auto& best = counted[clubKey(rider.club)]; int(best.size()) < counting)
            best.push_back(&rider);
    for (Team& team : teams) {
        std::optional<RaceTime> sum = RaceTime(0);
        team.puntometro = 0;
        team.primerClas = 0;
        const auto& best = counted[clubKey(team.club)];
        for (const Rider* rider : best) {
            const auto time = RaceTime::stored(rider->tempsTotal);
            sum = sum && time ? std::optional(*sum + *time) : std::nullopt;
            team.puntometro += rider->puntometro;
        }
        if (!best.empty())
            team.primerClas = best.front()->clasificacio;
        team.temps = common::storedText(sum);
        team.centesimes = 0;
        team.numeroClas = int(best.size());
    }
}

void classificaEquips(std::vector<Team>& teams, const common::Ordering& order, int Team::*place)
{
    // Without a rider among the placed ones a team comes last of those who are tied.
    constexpr int last = std::numeric_limits<int>::max();
    const auto replace = [&](int from, int to) {
        for (Team& team : teams)
            for (const auto first : {&Team::primerClas, &Team::primerClas2})
                if (team.*first == from)
                    team.*first = to;
    };
    Columns<Team> columns;
    for (const auto& key : order.keys)
        if (const auto* column = findColumn<Team>(key.column))
            columns.push_back(column);
    replace(0, last);
    sortBy(teams, order);
    marcarExequo(teams, columns);
    posarClassificacio(teams, columns, {}, place);
    replace(last, 0);
}

}
