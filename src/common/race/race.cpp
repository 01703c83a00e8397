#include "common/race/race.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/record.h"

namespace common {

namespace {

QByteArray readRaceRecord(const QString& folder)
{
    const QString path = platform::joined(folder, files::raceRecord);
    const auto bytes = platform::readBytes(path);
    if (!bytes)
        throw platform::Failure(text::noRaceInFolder.with(platform::nameOf(folder)));
    platform::record::demandLength(path, *bytes, RegistreCursa::length);
    return *bytes;
}

}

Race::Race(const Installation& installation, const QString& folder)
    : installation_(installation)
{
    open(folder);
}

void Race::open(const QString& folder)
{
    QByteArray bytes = readRaceRecord(folder);
    auto database = std::make_unique<platform::Database>(platform::joined(folder, files::raceDatabase));
    bringUpToDate(*database);
    foreignVersion_ = database->foreignVersion();
    database_ = std::move(database);
    recordBytes_ = std::move(bytes);
    record_ = RegistreCursa::read(recordBytes_);
    folder_ = folder;
    if (isShownAsOpen_)
        showAsOpen();
}

QString Race::folderAround() const
{
    return platform::folderOf(folder_);
}

QString Race::file(const QString& name) const
{
    return platform::joined(folder_, name);
}

RaceKind Race::kind() const
{
    return installation_.kindOf(record_);
}

bool Race::isTrackMeeting() const
{
    const QString list = folderAround();
    const Folders& folders = installation_.folders();
    return list.compare(folders.pista, Qt::CaseInsensitive) == 0
        || platform::folderOf(list).compare(folders.challengePista, Qt::CaseInsensitive) == 0;
}

std::unique_ptr<platform::Transaction> Race::turn()
{
    return database_->inTransaction() ? nullptr : std::make_unique<platform::Transaction>(*database_);
}

void Race::changeRecord(const std::function<void(RegistreCursa&)>& change)
{
    {
        const auto own = turn();
        const QByteArray before = readRaceRecord(folder_);
        RegistreCursa record = RegistreCursa::read(before);
        change(record);
        const QByteArray after = record.writtenInto(before);
        if (after != before)
            platform::writeBytes(file(files::raceRecord), after);
        recordBytes_ = after;
        record_ = RegistreCursa::read(after);
    }
    notify(Change::settings);
}

void Race::lookForForeignChanges()
{
    Changes what;
    if (!database_) {
        open(folder_);
        what = Change::riders | Change::finishes | Change::places | Change::settings;
    }
    if (database_->isCutOff()) {
        database_->reconnect();
        presence_.reset();
        if (isShownAsOpen_)
            showAsOpen();
    }
    // Whoever holds the lock is not done yet; the next poll sees what he has stored.
    const int version = database_->foreignVersionUnlessLocked().value_or(foreignVersion_);
    const QByteArray bytes = readRaceRecord(folder_);
    if (version != foreignVersion_)
        what |= Change::riders | Change::finishes | Change::places;
    if (bytes != recordBytes_)
        what |= Change::settings;
    foreignVersion_ = version;
    if (what & Change::settings) {
        recordBytes_ = bytes;
        record_ = RegistreCursa::read(bytes);
    }
    if (what)
        notify(what);
}

void Race::showAsOpen()
{
    isShownAsOpen_ = true;
    presence_ = std::make_unique<platform::Presence>(folder_);
}

void Race::letGoWhile(const std::function<QString()>& work)
{
    readRaceRecord(folder_); // another computer may have deleted or moved it
    database_.reset();
    presence_.reset();
    // Whatever happens to the files, the race is open again afterwards, or as soon as its folder is within reach.
    try {
        folder_ = work();
    } catch (...) {
        open(folder_);
        throw;
    }
    open(folder_);
}

}
