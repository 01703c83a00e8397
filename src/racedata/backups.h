#pragma once
#include "common/stored_names.h"
#include "platform/tables/database.h"
#include "platform/text/text.h"
#include "racedata/conditions.h"
#include "racedata/rows.h"

/// Safety copies of whole tables in tables of the same database, and emptying them.
namespace racedata {

using tables::automaticBackup;
using tables::manualBackup;

/// Replaces the backup by a copy of the table as it is now.
void copiaSeguretatTaula(platform::Transaction& transaction, const QString& table, const QString& backup);

/// Puts the table back as the backup has it. A Failure says that there is none, or that it is of another table.
void replaceByBackup(platform::Transaction& transaction, const QString& table, const QString& backup);

/// Adds rows of the backup to those that the table has.
void tornaFiles(platform::Transaction& transaction, const QString& table, const QString& backup, const Condition& rows);

/// As much of each rider as the backup has: one from before an update lacks the columns that this has brought.
template <class Entry>
std::vector<Entry> rowsOfBackup(const platform::Database& database, const QString& backup)
{
    auto columns = allColumns<Entry>();
    std::erase_if(columns, [there = database.columns(backup)](const auto* column) {
        return !there.contains(column->name, Qt::CaseInsensitive);
    });
    return readRows<Entry>(database, backup, columns);
}

/// After rows were deleted that the backup has.
void noteDeletion(platform::Transaction& transaction, const QString& table, const QString& backup);
/// Nothing has changed since that deletion: the backup serves the next one too.
bool isFromBeforeDeletion(const platform::Database& database, const QString& table, const QString& backup);

/// Of a race: nobody has arrived any more, but in the backup.
bool hasLostFinish(const platform::Database& race, const QString& backup);
/// Of a race: the automatic backup is all that is left of the list, or of its finish.
bool isEmptied(const platform::Database& race);

/// With a name for the backup the rows move there, else they are gone for good.
void buidarTaula(platform::Transaction& transaction, const QString& table, const QString& backup = {});

/// Takes the indexes away while very many rows come in; the statements make them again.
QStringList treuIndexs(platform::Transaction& transaction, const QString& table);

/// What the operator is asked before a table is emptied; `more` says what is to come in.
struct EmptyingQuestion {
    QString title;
    QString text;
};
EmptyingQuestion emptyingQuestion(const QString& shownName, const QString& more = {});

}
