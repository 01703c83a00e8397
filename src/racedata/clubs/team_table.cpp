#include "racedata/clubs/team_table.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/clubs/same_club.h"
#include "racedata/entries/tidied.h"
#include "racedata/kind_rules.h"
#include "racedata/rider.h"
#include "racedata/timing/chip_reads.h"

#include <QMap>

#include <algorithm>

namespace racedata {

using platform::Transaction;

namespace {

const Columns<Team>& directorColumns()
{
    static const auto columns
        = columnsNamed<Team>({"club", "llicencia", "nomDirector", "cognomDirector", "mobilDirector"});
    return columns;
}

/// A name with a comma may stand in quotes; older files have none.
QString clubIn(const QString& line)
{
    return line.startsWith(u'"') ? platform::itemsOf(line).value(0) : line;
}

/// The riders of each club, which is spelt as its first rider has it.
QMap<QString, Team> teamsOf(const platform::Database& database, const Condition& riders = {})
{
    const Condition ofClubs = riders && Condition{"club<>''", {}};
    QMap<QString, Team> teams;
    database.each(
        "SELECT club,count(*),min(id) AS first FROM master" + ofClubs.where() + " GROUP BY club ORDER BY first",
        ofClubs.values, [&](const platform::Row& row) {
            Team& team = teams[clubKey(row.text(0))];
            if (team.club.isEmpty())
                team.club = row.text(0);
            team.numeroCorredors += row.number(1);
        });
    return teams;
}

/// A classification does so by its own rules. One that ranks no teams, or times them as a whole, takes the number of
/// their riders from here.
bool countsRidersOfClubs(const common::Race& race)
{
    const bool ranksNoTeams = race.record().senseClasEquips == 1 && race.record().prolog != 1;
    return !ranksNoTeams && !rules::isTeamTimeTrial.holdsFor(race.kind()) && !rules::isRelay.holdsFor(race.kind());
}

/// What the rows hold besides stays.
void storeClubs(Transaction& transaction, QMap<QString, Team> teams)
{
    const auto columns = columnsNamed<Team>({"club", "numeroCorredors", "dorsal"});
    const auto there = readRows<Team>(transaction, tables::teams, columns);
    for (const Team& before : there) {
        const auto team = teams.find(clubKey(before.club));
        if (team == teams.end()) {
            transaction.run("DELETE FROM equips WHERE id=?", {before.id});
            continue;
        }
        Team after = before;
        after.club = team->club;
        after.numeroCorredors = team->numeroCorredors;
        changeRow(transaction, tables::teams, before, after, columns);
        teams.erase(team);
    }
    int number = 0;
    for (const Team& team : there)
        number = std::max(number, team.dorsal);
    for (Team& team : teams) {
        team.dorsal = ++number;
        addRow(transaction, tables::teams, team, columns);
    }
}

/// Sponsors, and in races with shared bibs the bibs, as the first rider of each club has them. A team that has its
/// start in a team time trial keeps the bib by which it is timed.
void copiaPublicitatEquips(Transaction& transaction, const common::Race& race)
{
    const auto columns = columnsNamed<Team>({"club", "publicitat", "dorsal", "orden"});
    for (const Team& before : readRows<Team>(transaction, tables::teams, columns)) {
        const Condition ofClub = Condition::club(before.club);
        const auto riders = readRows<Rider>(transaction, tables::riders, columnsNamed<Rider>({"publicitat", "dorsal"}),
            ofClub.where() + " ORDER BY id LIMIT 1", ofClub.values);
        if (riders.empty())
            continue;
        Team after = before;
        after.publicitat = riders.front().publicitat;
        if (race.record().dorsalsRepetits == 1 && before.orden == 0)
            after.dorsal = riders.front().dorsal;
        changeRow(transaction, tables::teams, before, after, columns);
    }
}

/// Writes nothing where it stands already.
void giveClub(Transaction& transaction, const QString& table, const QString& column, const platform::Value& value,
    const QString& club)
{
    posaCamp(transaction, table, column, value, Condition::club(club) && Condition{column + " IS NOT ?", {value}});
}

}

void desaDirectors(const platform::Database& database, const QString& path)
{
    QStringList lines;
    for (const Team& team : readRows<Team>(database, tables::teams, directorColumns(), "ORDER BY id"))
        for (const auto* column : directorColumns())
            lines.append(std::get<QString>(valueOf(team, *column)));
    platform::writeLines(path, lines);
}

void carregaDirectors(Transaction& transaction, const QString& path)
{
    const QStringList lines = platform::linesIn(path);
    const qsizetype linesOfTeam = qsizetype(directorColumns().size());
    for (qsizetype first = 0; first + linesOfTeam <= lines.size(); first += linesOfTeam)
        for (qsizetype i = 1; i < linesOfTeam; ++i) {
            const QString& line = lines[first + i];
            giveClub(transaction, tables::teams, directorColumns()[size_t(i)]->name, withoutNull(line), lines[first]);
        }
}

bool canviaDirector(Transaction& transaction, const Team& before, const Team& after)
{
    const Condition club = Condition::club(before.club);
    for (const auto* column : directorColumns())
        if (valueOf(after, *column) != valueOf(before, *column))
            posaCamp(transaction, tables::teams, column->name, valueOf(after, *column), club);
    return countRows(transaction, tables::teams, club) > 0;
}

void desaPuntsAdicionals(const platform::Database& database, const QString& path)
{
    QStringList lines;
    for (const Team& team :
        readRows<Team>(database, tables::teams, columnsNamed<Team>({"club", "puntsAdicionals"}), "ORDER BY id"))
        lines << platform::quotedItem(team.club) << platform::numberLine(team.puntsAdicionals);
    platform::writeLines(path, lines);
}

void carregaPuntsAdicionals(Transaction& transaction, const QString& table, const QString& path)
{
    const QStringList lines = platform::linesIn(path);
    for (qsizetype i = 0; i + 1 < lines.size(); i += 2)
        giveClub(transaction, table, "puntsAdicionals", platform::leadingNumber(lines[i + 1]), clubIn(lines[i]));
}

void canviaNomEquip(Transaction& transaction, const QString& from, const QString& to)
{
    platform::changeTogether(transaction, {files::directors, files::teamPoints, files::timedTeams, chipReadsFile});
    if (readRows<Team>(transaction, tables::teams, {}, Condition::club(to).where(), Condition::club(to).values).empty())
        posaCamp(transaction, tables::teams, "club", clubName(to), Condition::club(from));
    canviaNomEquip(platform::folderOf(transaction.database().path()), from, to);
}

void canviaNomEquip(const QString& folder, const QString& from, const QString& to)
{
    // Each has some lines for a club, the first with its name, which may stand in quotes.
    const struct {
        QString name;
        qsizetype first;
        qsizetype linesOfClub;
    } files[] = {{files::directors, 0, 5}, {files::teamPoints, 0, 2}, {files::timedTeams, 1, 9}};
    for (const auto& file : files) {
        const QString path = platform::joined(folder, file.name);
        QStringList lines = platform::linesIn(path);
        const auto lineOf = [&](const QString& club) {
            qsizetype line = file.first;
            while (line < lines.size() && !sameClub(clubIn(lines[line]), club))
                line += file.linesOfClub;
            return line;
        };
        const qsizetype own = lineOf(from);
        if (own >= lines.size() || lineOf(to) < lines.size())
            continue;
        lines[own] = lines[own].startsWith(u'"') ? platform::quotedItem(clubName(to)) : clubName(to);
        platform::writeLines(path, lines);
        if (file.name == files::timedTeams)
            renameTeamInChipReads(folder, from, to);
    }
}

void gravaEquips(Transaction& transaction, const common::Race& race)
{
    QMap<QString, Team> teams = teamsOf(transaction);
    const bool hasCounted = countsRidersOfClubs(race)
        && !readRows<Rider>(
            transaction, tables::riders, columnsNamed<Rider>({"clasificacio"}), "WHERE clasificacio>0 LIMIT 1")
                .empty();
    if (hasCounted) { // none of a club that it left out
        QMap<QString, int> counted;
        for (const Team& team :
            readRows<Team>(transaction, tables::teams, columnsNamed<Team>({"club", "numeroCorredors"})))
            counted.insert(clubKey(team.club), team.numeroCorredors);
        for (auto team = teams.begin(); team != teams.end(); ++team)
            team->numeroCorredors = counted.value(team.key());
    }
    storeClubs(transaction, std::move(teams));
    copiaPublicitatEquips(transaction, race);
    carregaDirectors(transaction, race.file(files::directors));
    carregaPuntsAdicionals(transaction, tables::teams, race.file(files::teamPoints));
}

std::vector<Team> equipsInscrits(const common::Race& race)
{
    const bool onlyFederated = race.record().tipusLlicencies == "F";
    const auto entered = teamsOf(race.database(), onlyFederated ? Condition() : Condition{"competicion<>'P'", {}});
    std::vector<Team> teams = readRows<Team>(race.database(), tables::teams);
    for (Team& team : teams)
        team.numeroCorredors = entered.value(clubKey(team.club)).numeroCorredors;
    std::erase_if(teams, [](const Team& team) { return team.numeroCorredors == 0; });
    std::ranges::sort(teams, {}, [](const Team& team) { return common::nameKey(team.club); });
    return teams;
}

}
