#include "common/race/unfinished_work.h"

#include "platform/files/locks.h"
#include "platform/files/paths.h"

#include <QFile>
#include <QSysInfo>

namespace common {

namespace {

/// As a database's journal it is left out where a race is copied.
QString fileOf(const QString& raceFolder, const QString& stem, Job window)
{
    return platform::joined(
        raceFolder, QString("%1%2-%3-journal").arg(stem).arg(int(window)).arg(QSysInfo::machineHostName()));
}

QString markOf(const QString& raceFolder, Job window)
{
    return fileOf(raceFolder, "inacabat", window);
}

QString ownerOf(const QString& raceFolder, Job window)
{
    return platform::realPath(fileOf(raceFolder, "obert", window));
}

}

UnfinishedWork::UnfinishedWork(const Race& race, Job window)
    : mark_(platform::realPath(markOf(race.folder(), window)))
    , owner_(ownerOf(race.folder(), window))
{
    if (platform::take(owner_))
        QFile(mark_).open(QIODevice::WriteOnly);
}

void UnfinishedWork::keep()
{
    QFile(mark_).open(QIODevice::WriteOnly); // there is none yet if the disk was full when the window opened
    owner_.unlock();
}

UnfinishedWork::~UnfinishedWork()
{
    if (owner_.isLocked())
        QFile::remove(mark_);
}

void UnfinishedWork::makeUpFor(const QString& raceFolder, Job window, const std::function<void()>& leave)
{
    const QString mark = markOf(raceFolder, window);
    if (!platform::exists(mark))
        return;
    QLockFile owner(ownerOf(raceFolder, window));
    // A full disk refuses the lock too. The work then fails, and says why.
    if (!platform::take(owner) && owner.error() == QLockFile::LockFailedError)
        return;
    leave();
    platform::removeFile(mark);
}

}
