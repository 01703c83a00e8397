#include "timetrial/teams/team_rows.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/text/numbers.h"
#include "racedata/clubs/same_club.h"
#include "racedata/clubs/team_table.h"
#include "timetrial/teams/team_times.h"

#include <algorithm>
#include <set>

namespace timetrial {

using platform::leadingNumber;
using racedata::Starter;
using racedata::Starters;

namespace {

constexpr int linesOfTeam = 9;

void restore(Starter& team, const QStringList& saved)
{
    team.arribada = team.clasificacio = int(leadingNumber(saved[1]));
    team.dorsal = int(leadingNumber(saved[2]));
    team.orden = int(leadingNumber(saved[3]));
    team.tempsSortida = saved[4].trimmed();
    team.tempsArribada = saved[5].trimmed();
    team.temps = saved[6].trimmed();
    team.centesimes = int(leadingNumber(saved[7]));
    team.puntometro = leadingNumber(saved[8]);
    team.setTotal(team.time({}));
    team.retirat = team.total() ? racedata::Status::arrived : racedata::Status::notArrived;
}

/// A club that was entered after the draw must not share the bib of one that was drawn.
void giveFreeBibs(Starters& teams)
{
    std::set<int> taken;
    for (const Starter& team : teams)
        if (team.orden > 0)
            taken.insert(team.dorsal);
    for (Starter& team : teams)
        while (team.orden == 0 && !taken.insert(team.dorsal).second)
            ++team.dorsal;
}

}

QString fileOfTeams(const common::Race& race)
{
    return race.file(files::timedTeams);
}

void preparaTaulaEquips(common::Race& race)
{
    const QStringList saved = platform::linesIn(fileOfTeams(race));
    race.store(common::Change::places, [&](platform::Transaction& transaction) {
        transaction.run("DELETE FROM " + tables::teams);
        racedata::gravaEquips(transaction, race);
        racedata::carregaPuntsAdicionals(transaction, tables::riders, race.file(files::teamPoints));

        const Starters before = racedata::readStarters(transaction, tables::teams);
        Starters teams = before;
        for (qsizetype first = 1; first + linesOfTeam <= saved.size(); first += linesOfTeam)
            for (Starter& team : teams)
                if (racedata::sameClub(team.club, saved[first]))
                    restore(team, saved.mid(first, linesOfTeam));
        for (Starter& team : teams) // the file has no marks
            if (team.clasificacio > 0 && std::ranges::count(teams, team.clasificacio, &Starter::clasificacio) > 1)
                team.exequo = "*";
        giveFreeBibs(teams);
        racedata::storeStarters(transaction, tables::teams, before, teams);
        marcaEquipsClassificats(transaction);
    });
}

void marcaEquipsClassificats(platform::Transaction& transaction)
{
    // Team classifications compare this with their least number of riders.
    constexpr int ridersCounted = 3;
    transaction.run(
        "UPDATE " + tables::teams + " SET numeroClas=CASE temps WHEN '' THEN 0 ELSE ? END", {ridersCounted});
}

QStringList passaTempsAlsCorredors(platform::Transaction& transaction, const common::RegistreCursa& record,
    const Starters& before, const Starters& after)
{
    QStringList changed;
    for (const Starter& team : after) {
        const auto known = std::ranges::find(before, team.id, &Starter::id);
        const Starter former = known == before.end() ? Starter() : *known;
        if (team.club.isEmpty() || team.time({}) == former.time({}))
            continue;
        if (team.time({}))
            changed += giveTeamTime(transaction, record, former, team);
        else
            takeTeamTime(transaction, record, former);
    }
    return changed;
}

std::vector<int> teamsWithoutRidersOrder(const common::Race& race, const Starters& teams)
{
    const Starters riders = racedata::readStarters(race.database(), tables::riders);
    const auto isWaiting = [&](const Starter& team) {
        bool hasRiders = false;
        for (const Starter& rider : riders) {
            if (rider.retirat == racedata::Status::withdrawn || !racedata::sameClub(rider.club, team.club))
                continue;
            if (rider.orden > 0)
                return false;
            hasRiders = true;
        }
        return hasRiders;
    };
    std::vector<const Starter*> waiting;
    for (const Starter& team : teams)
        if (team.time({}) && isWaiting(team))
            waiting.push_back(&team);
    std::ranges::stable_sort(waiting, {}, [](const Starter* team) { return team->arrival({}); });
    std::vector<int> bibs;
    for (const Starter* team : waiting)
        bibs.push_back(team->dorsal);
    return bibs;
}

}
