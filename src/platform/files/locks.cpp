#include "platform/files/locks.h"

#include <QLockFile>

namespace platform {

bool take(QLockFile& lock)
{
    lock.setStaleLockTime(0);
    if (lock.tryLock())
        return true;
    const bool isHeld = lock.error() != QLockFile::LockFailedError || lock.getLockInfo(nullptr, nullptr, nullptr);
    return !isHeld && lock.removeStaleLockFile() && lock.tryLock();
}

}
