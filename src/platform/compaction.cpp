#include "platform/compaction.h"

#include "platform/failure.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "platform/texts.h"

#include <SQLiteCpp/SQLiteCpp.h>

namespace platform {

void compactaBaseDades(const QString& source, const QString& copy)
{
    if (!exists(source))
        throw Failure(text::databaseMissing.with(source));
    const QString unfinished = copy + ".new";
    removeFile(unfinished);
    try {
        SQLite::Database database(realPath(source).toStdString(), SQLite::OPEN_READONLY);
        SQLite::Statement compact(database, "VACUUM INTO ?");
        compact.bind(1, realPath(unfinished).toStdString());
        compact.exec();
        SQLite::Database made(realPath(unfinished).toStdString(), SQLite::OPEN_READONLY);
        const std::string state = made.execAndGet("PRAGMA integrity_check").getString();
        if (state != "ok")
            throw Failure(text::databaseDamaged.with(source, QString::fromStdString(state)));
    } catch (const std::exception& fault) {
        removeFile(unfinished);
        throw Failure(text::databaseDamaged.with(source, QString::fromUtf8(fault.what())));
    }
    removeFile(copy);
    move(unfinished, copy);
}

}
