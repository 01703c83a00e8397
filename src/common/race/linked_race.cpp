#include "common/race/linked_race.h"

#include "common/race/race_database.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/leftovers.h"
#include "platform/files/paths.h"
#include "platform/files/record.h"
#include "platform/tables/compaction.h"

#include <QDir>
#include <QFileInfo>
#include <QUuid>

namespace common {

using platform::Failure;
using platform::joined;

namespace {

QString realFolder(const QString& folder)
{
    return QFileInfo(platform::realPath(folder)).canonicalFilePath();
}

QString unusedName(const QString& folder)
{
    return platform::unfinishedName(joined(folder, QUuid::createUuid().toString(QUuid::Id128)));
}

}

QString linkedFolder(const Race& race, const QString& linkFile)
{
    return platform::linesIn(race.file(linkFile)).value(0).trimmed();
}

void storeLinkedFolder(const Race& race, const QString& linkFile, const QString& folder)
{
    platform::writeLines(race.file(linkFile), {folder});
}

void demandOtherFolder(const Race& race, const QString& folder)
{
    if (const QString real = realFolder(folder); !real.isEmpty() && real == realFolder(race.folder()))
        throw Failure(text::linkIsOwnFolder);
}

void demandReachable(const QString& folder)
{
    if (folder.isEmpty() || !platform::isFolder(folder))
        throw Failure(text::linkUnreachable.with(folder));
}

QByteArray bytesThere(const QString& folder, const QString& name)
{
    demandReachable(folder);
    const auto bytes = platform::readBytes(joined(folder, name));
    if (!bytes)
        throw Failure(text::linkLacksFile.with(name, folder));
    return *bytes;
}

std::shared_ptr<const TemporaryCopy> TemporaryCopy::ofDatabase(const QString& folder)
{
    demandReachable(folder);
    const std::shared_ptr<const TemporaryCopy> copy(new TemporaryCopy(unusedName(QDir::tempPath())));
    platform::compactaBaseDades(joined(folder, files::raceDatabase), copy->path());
    return copy;
}

TemporaryCopy::~TemporaryCopy()
{
    QFile::remove(path_);
}

RaceCopy::RaceCopy(const QString& raceFolder)
    : aside_(unusedName(platform::folderOf(raceFolder)))
{
    platform::makeFolder(aside_);
}

RaceCopy::~RaceCopy()
{
    QDir(platform::realPath(aside_)).removeRecursively();
}

void RaceCopy::take(const QString& from, const QString& name)
{
    const QString source = joined(from, name);
    if (isRaceDatabase(name))
        platform::compactaBaseDades(source, joined(aside_, files::raceDatabase));
    else
        platform::copyFile(source, joined(aside_, name));
    taken_.append(isRaceDatabase(name) ? files::raceDatabase : name);
}

std::shared_ptr<RaceCopy> RaceCopy::read(const QString& from, const QString& raceFolder, const QStringList& names)
{
    demandReachable(from);
    const std::shared_ptr<RaceCopy> copy(new RaceCopy(raceFolder));
    copy->take(from, files::raceDatabase);
    platform::Database database(joined(copy->aside_, files::raceDatabase));
    bringUpToDate(database); // a Failure when this program is too old for it
    for (const QString& name : names) {
        if (platform::exists(joined(from, name)))
            copy->take(from, name);
        else
            copy->missing_.append(name);
    }
    demandReachable(from); // or what seems to be missing there was only out of reach
    return copy;
}

std::shared_ptr<RaceCopy> RaceCopy::readWhole(
    const QString& from, const QString& raceFolder, const QStringList& kept, const QStringList& replaced)
{
    demandReachable(from);
    QStringList names = platform::fileNames(from);
    names.removeIf([&](const QString& name) {
        return isRaceDatabase(name) || name.endsWith("-journal", Qt::CaseInsensitive)
            || kept.contains(name, Qt::CaseInsensitive);
    });
    for (const QString& name : replaced)
        if (!names.contains(name, Qt::CaseInsensitive))
            names.append(name);
    platform::record::demandLength(
        joined(from, files::raceRecord), bytesThere(from, files::raceRecord), RegistreCursa::length);
    return read(from, raceFolder, names);
}

void RaceCopy::putInPlace(Race& race)
{
    const QString former = joined(aside_, "former");
    platform::makeFolder(former);
    race.letGoWhile([&] {
        QStringList movedOut;
        QStringList movedIn;
        try {
            for (const QString& name : taken_ + missing_)
                if (platform::exists(race.file(name))) {
                    platform::move(race.file(name), joined(former, name));
                    movedOut.append(name);
                }
            for (const QString& name : taken_) {
                platform::move(joined(aside_, name), race.file(name));
                movedIn.append(name);
            }
        } catch (...) {
            for (const QString& name : movedIn)
                platform::removeFile(race.file(name));
            for (const QString& name : movedOut)
                platform::move(joined(former, name), race.file(name));
            throw;
        }
        return race.folder();
    });
    race.notify(Change::riders | Change::finishes | Change::places | Change::settings);
}

}
