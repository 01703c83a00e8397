#include "racedata/backups.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/clubs/saved_teams.h"
#include "racedata/clubs/timed_clubs.h"
#include "racedata/copies.h"
#include "racedata/texts.h"

namespace racedata {

using platform::quotedName;

namespace {

const QString origins = "copiaOrigen";
const QString deletions = "copiaEsborrats"; ///< how many rows they have left, by backup

/// None stands between the backup and the table any more.
void forgetDeletions(platform::Transaction& transaction, const QString& backup)
{
    if (transaction.database().hasTable(deletions))
        transaction.run("DELETE FROM " + deletions + " WHERE copia=?", {backup});
}

/// All masters share their two backups, so each backup remembers whose it is.
void noteOrigin(platform::Transaction& transaction, const QString& table, const QString& backup)
{
    transaction.run("CREATE TABLE IF NOT EXISTS " + origins + " (copia TEXT PRIMARY KEY, taula TEXT)");
    transaction.run("INSERT OR REPLACE INTO " + origins + " VALUES (?,?)", {backup, table});
    forgetDeletions(transaction, backup);
}

std::optional<QString> originOf(const platform::Database& database, const QString& backup)
{
    if (!database.hasTable(origins))
        return {};
    return database.readOne("SELECT taula FROM " + origins + " WHERE copia=?", {backup},
        [](const platform::Row& row) { return row.text(0); });
}

/// The table whose backup it is, unless that is this one.
std::optional<QString> otherOriginOf(const platform::Database& database, const QString& table, const QString& backup)
{
    const auto origin = originOf(database, backup);
    return origin && origin->compare(table, Qt::CaseInsensitive) != 0 ? origin : std::nullopt;
}

/// Where no number of a row is ever given twice, an emptied table does not begin at 1 again.
void goOnCounting(platform::Transaction& transaction, const QString& former, const QString& table)
{
    if (transaction.database().hasTable("sqlite_sequence"))
        transaction.run("INSERT INTO sqlite_sequence SELECT made.name,seq FROM sqlite_sequence AS counted"
                        " JOIN sqlite_master AS made ON made.type='table' AND made.name=? COLLATE NOCASE"
                        " WHERE counted.name=?",
            {table, former});
}

}

void copiaSeguretatTaula(platform::Transaction& transaction, const QString& table, const QString& backup)
{
    transaction.run("DROP TABLE IF EXISTS " + quotedName(backup));
    transaction.run("CREATE TABLE " + quotedName(backup) + " AS SELECT * FROM " + quotedName(table));
    endSwapIn(transaction, backup, table);
    noteOrigin(transaction, table, backup);
    copyTimedClubs(transaction, table, backup);
}

void replaceByBackup(platform::Transaction& transaction, const QString& table, const QString& backup)
{
    if (!transaction.database().hasTable(backup))
        throw platform::Failure(text::noBackup);
    if (const auto other = otherOriginOf(transaction, table, backup))
        throw platform::Failure(text::backupOfAnotherTable.with(*other));
    buidarTaula(transaction, table);
    tornaFiles(transaction, table, backup, {});
    forgetSwap(transaction, table);
    forgetDeletions(transaction, backup);
}

void tornaFiles(platform::Transaction& transaction, const QString& table, const QString& backup, const Condition& rows)
{
    const QString columns = "id," + commonColumns(transaction, backup, transaction, table).join(u',');
    transaction.run("INSERT INTO " + quotedName(table) + " (" + columns + ") SELECT " + columns + " FROM "
            + quotedName(backup) + rows.where(),
        rows.values);
}

void noteDeletion(platform::Transaction& transaction, const QString& table, const QString& backup)
{
    transaction.run("CREATE TABLE IF NOT EXISTS " + deletions + " (copia TEXT PRIMARY KEY, queden INTEGER)");
    transaction.run("INSERT OR REPLACE INTO " + deletions + " VALUES (?,?)", {backup, countRows(transaction, table)});
}

bool isFromBeforeDeletion(const platform::Database& database, const QString& table, const QString& backup)
{
    const int rows = countRows(database, table);
    // One from before an update lacks columns.
    if (!database.hasTable(deletions) || otherOriginOf(database, table, backup)
        || database.columns(backup) != database.columns(table)
        || countRows(database, deletions, {"copia=? AND queden=?", {backup, rows}}) == 0)
        return false;
    // The first table decides how texts are compared: that of the backup parts capitals from small letters.
    return database.number("SELECT count(*) FROM (SELECT * FROM " + quotedName(backup) + " INTERSECT SELECT * FROM "
               + quotedName(table) + ")")
        == rows;
}

bool hasLostFinish(const platform::Database& race, const QString& backup)
{
    const auto haveArrived = [&](const QString& table) {
        return race.hasTable(table) && countRows(race, table, Condition::hasCrossedTheLine()) > 0;
    };
    return !haveArrived(tables::riders) && haveArrived(backup);
}

bool isEmptied(const platform::Database& race)
{
    return race.isEmpty(tables::riders) || hasLostFinish(race, automaticBackup);
}

QStringList treuIndexs(platform::Transaction& transaction, const QString& table)
{
    struct Index {
        QString name;
        QString statement;
    };
    QStringList statements;
    for (const Index& index : transaction.database().read(
             "SELECT name,sql FROM sqlite_master WHERE type='index' AND tbl_name=? COLLATE NOCASE AND sql<>''", {table},
             [](const platform::Row& row) {
                 return Index{row.text("name"), row.text("sql")};
             })) {
        transaction.run("DROP INDEX " + quotedName(index.name));
        statements.append(index.statement);
    }
    return statements;
}

void buidarTaula(platform::Transaction& transaction, const QString& table, const QString& backup)
{
    if (backup.isEmpty()) {
        transaction.run("DELETE FROM " + quotedName(table));
        return;
    }
    // The table itself becomes the backup, and an empty one like it takes its place: no row is copied.
    const QStringList indexes = treuIndexs(transaction, table);
    const QString made = transaction.database()
                             .readOne("SELECT sql FROM sqlite_master WHERE type='table' AND name=? COLLATE NOCASE",
                                 {table}, [](const platform::Row& row) { return row.text("sql"); })
                             .value_or(QString());
    transaction.run("DROP TABLE IF EXISTS " + quotedName(backup));
    transaction.run("ALTER TABLE " + quotedName(table) + " RENAME TO " + quotedName(backup));
    transaction.run(made);
    goOnCounting(transaction, backup, table);
    endSwapIn(transaction, backup, table);
    if (!swapFollowsBibs(transaction, table)) // the rows will be others'
        forgetSwap(transaction, table);
    noteOrigin(transaction, table, backup);
    copyTimedClubs(transaction, table, backup);
    for (const QString& index : indexes)
        transaction.run(index);
}

EmptyingQuestion emptyingQuestion(const QString& shownName, const QString& more)
{
    const QString text = text::opcioCrearaCopiaSeguretatBorraraTotes + u' ' + shownName.trimmed();
    return {
        text::borrarTotesDadesTaula.trimmed() + u' ' + shownName.trimmed(), more.isEmpty() ? text : text + u' ' + more};
}

}
