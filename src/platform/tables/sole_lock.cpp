#include "platform/tables/sole_lock.h"

#include "platform/files/paths.h"

#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

namespace platform {

SoleLock::SoleLock(const QString& path)
    : path_(path)
{
}

SoleLock::~SoleLock() = default;

bool SoleLock::take(std::chrono::milliseconds patience)
{
    try {
        file_ = std::make_unique<SQLite::Database>(
            realPath(path_).toStdString(), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, int(patience.count()));
    } catch (const SQLite::Exception&) {
        return true;
    }
    return file_->tryExec("PRAGMA journal_mode = OFF; BEGIN EXCLUSIVE") != SQLITE_BUSY;
}

}
