#include "platform/tables/compaction.h"

#include "platform/files/disk.h"
#include "platform/files/leftovers.h"
#include "platform/files/paths.h"
#include "platform/tables/database_fault.h"
#include "platform/texts.h"

#include <QFile>
#include <SQLiteCpp/Backup.h>
#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

namespace platform {

namespace {

constexpr int patience = 3000; // ms, while somebody else writes

/// Whether the copy is at fault, which may lie on another disk. The source is only read.
bool isOfCopy(const SQLite::Exception& fault, const QString& source)
{
    return fault.getErrorCode() == SQLITE_FULL || fault.getExtendedErrorCode() == SQLITE_IOERR_WRITE
        || (fault.getErrorCode() == SQLITE_CANTOPEN && exists(source));
}

}

void compactaBaseDades(const QString& source, const QString& copy)
{
    if (!exists(source))
        throw notFound(source);
    const QString unfinished = unfinishedName(copy);
    removeFile(unfinished);
    try {
        SQLite::Database database(realPath(source).toStdString(), SQLite::OPEN_READONLY, patience);
        SQLite::Statement compact(database, "VACUUM INTO ?");
        compact.bind(1, realPath(unfinished).toStdString());
        compact.exec();
        SQLite::Database made(realPath(unfinished).toStdString(), SQLite::OPEN_READONLY);
        const std::string state = made.execAndGet("PRAGMA integrity_check").getString();
        if (state != "ok")
            throw Failure(text::databaseDamaged.with(source, QString::fromStdString(state)));
    } catch (const SQLite::Exception& fault) {
        removeFile(unfinished);
        throw isOfCopy(fault, source) ? notWritten(copy, reasonOf(QFile(), copy)) : explained(fault, source);
    } catch (const Failure&) {
        removeFile(unfinished);
        throw;
    }
    replaceFile(unfinished, copy);
}

void copyDatabase(const QString& source, const QString& target)
{
    if (!exists(source))
        throw notFound(source);
    if (!exists(target))
        return compactaBaseDades(source, target);
    try {
        SQLite::Database from(realPath(source).toStdString(), SQLite::OPEN_READONLY, patience);
        SQLite::Database to(realPath(target).toStdString(), SQLite::OPEN_READWRITE, patience);
        SQLite::Backup copy(to, from);
        if (copy.executeStep() != SQLITE_DONE)
            throw Failure(text::databaseBusy);
    } catch (const SQLite::Exception& fault) {
        throw explained(fault, target);
    }
}

}
