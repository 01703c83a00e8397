#include "platform/files/locks.h"

#include <QCoreApplication>
#include <QLockFile>
#include <QSysInfo>

namespace platform {

namespace {

/// A program that lives, here or elsewhere.
bool isSignedByAnother(const QLockFile& lock)
{
    qint64 process = 0;
    QString computer;
    if (!lock.getLockInfo(&process, &computer, nullptr))
        return false;
    // What is still held by this program the system refuses.
    return process != QCoreApplication::applicationPid() || computer != QSysInfo::machineHostName();
}

}

bool take(QLockFile& lock)
{
    lock.setStaleLockTime(0);
    if (lock.tryLock())
        return true;
    const bool isHeld = lock.error() != QLockFile::LockFailedError || isSignedByAnother(lock);
    return !isHeld && lock.removeStaleLockFile() && lock.tryLock();
}

}
