#include "platform/tables/presence.h"

#include "platform/files/paths.h"

#include <QFile>
#include <SQLiteCpp/SQLiteCpp.h>
#include <sqlite3.h>

namespace platform {

namespace {

/// Somebody who looks whether he is alone locks the others out for a moment.
constexpr int patienceMs = 1000;

}

Presence::Presence(const QString& folder)
    // As a database's journal it is left out where a race is copied.
    : file_(realPath(joined(folder, "obert-journal")).toStdString())
{
    // Whoever leaves at this moment takes the file away, perhaps before it is held here.
    for (int tries = 0; tries < 3 && !(lock_ && QFile::exists(QString::fromStdString(file_))); ++tries) {
        try {
            lock_ = std::make_unique<SQLite::Database>(file_, SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE);
        } catch (const SQLite::Exception&) {
            return;
        }
        hold();
    }
}

Presence::~Presence()
{
    if (lock_ && takeAlone())
        QFile::remove(QString::fromStdString(file_));
}

bool Presence::isShared()
{
    if (!lock_)
        return false;
    const bool isAlone = takeAlone();
    if (isAlone)
        lock_->tryExec("ROLLBACK");
    hold();
    return !isAlone;
}

/// As a reader, beside whom there may be others.
void Presence::hold()
{
    lock_->setBusyTimeout(patienceMs);
    lock_->tryExec("BEGIN; SELECT count(*) FROM sqlite_master");
}

bool Presence::takeAlone()
{
    lock_->tryExec("ROLLBACK");
    lock_->setBusyTimeout(0);
    return lock_->tryExec("BEGIN EXCLUSIVE") != SQLITE_BUSY; // another fault says nothing of others
}

}
