#include "riders/teams/cup_entries.h"

#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/tables/workbook.h"
#include "racedata/backups.h"
#include "racedata/clubs/team_table.h"
#include "racedata/conditions.h"
#include "riders/teams/team_listings.h"
#include "riders/texts.h"

namespace riders {

using platform::quotedName;

namespace {

const QString schema = "Inscripció Equips Copa Tarvenca";

QStringList cupColumns()
{
    QStringList columns = {"club", "publicitat", "publicitat  Abrebiat"};
    for (int i = 1; i <= cupRidersOfTeam; ++i)
        columns.append(QString("llicencia %1").arg(i));
    return columns;
}

QStringList quotedColumns()
{
    QStringList columns = cupColumns();
    for (QString& column : columns)
        column = quotedName(column);
    return columns;
}

QStringList markedLicences(const platform::Database& race, const QString& club)
{
    QStringList licences;
    const auto marked = racedata::Condition{"clas1='*'", {}} && racedata::Condition::club(club);
    race.each("SELECT llicencia FROM master" + marked.where() + " ORDER BY id", marked.values,
        [&](const platform::Row& row) { licences.append(row.text(0)); });
    return licences;
}

void addTeam(platform::Transaction& entries, const racedata::Team& team, const QStringList& licences)
{
    platform::Values values = {team.club.trimmed(), team.publicitat.trimmed(), team.publicitat.trimmed()};
    for (int i = 0; i < cupRidersOfTeam; ++i)
        values.push_back(licences.value(i));
    entries.run(platform::insertStatement(cupTable, quotedColumns()), values);
}

platform::Sheet sheetOf(const platform::Database& entries)
{
    const QStringList columns = cupColumns();
    return {cupTable, columns,
        entries.read("SELECT " + quotedColumns().join(u',') + " FROM " + quotedName(cupTable) + " ORDER BY id", {},
            [&](const platform::Row& row) {
                QStringList cells;
                for (int column = 0; column < columns.size(); ++column)
                    cells.append(row.text(column));
                return cells;
            })};
}

QString workbookBeside(const QString& database)
{
    return (database.endsWith(".mdb", Qt::CaseInsensitive) ? database.chopped(4) : database) + ".xlsx";
}

}

QString usualCupEntries(const common::Installation& installation)
{
    return platform::joined(installation.folders().masters, schema + ".mdb");
}

CupEntries carregaInscripcioEquips(common::Race& race, const QString& path, OldEntries old)
{
    if (!platform::exists(path))
        platform::Database::create(path, schema);
    platform::Database database(path);
    if (!database.hasTable(cupTable))
        throw platform::Failure(text::noCupEntries.with(path, cupTable));

    race.store(
        common::Change::riders, [&](platform::Transaction& transaction) { racedata::gravaEquips(transaction, race); });
    const std::vector<racedata::Team> teams = racedata::equipsInscrits(race);
    desaEquipsCopa(race.installation(), teams);

    CupEntries result{.teams = 0, .withMore = {}, .workbook = workbookBeside(path)};
    platform::Transaction entries(database);
    if (old == OldEntries::intoBackup)
        racedata::buidarTaula(entries, cupTable, cupBackup);
    for (const racedata::Team& team : teams) {
        const QStringList licences = markedLicences(race.database(), team.club);
        if (licences.isEmpty())
            continue;
        addTeam(entries, team, licences);
        ++result.teams;
        if (licences.size() > cupRidersOfTeam)
            result.withMore.append(team.club);
    }
    platform::writeWorkbook(result.workbook, sheetOf(entries));
    entries.commit();
    return result;
}

}
