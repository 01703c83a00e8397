#include "common/race/unfinished_work.h"

#include "platform/files/paths.h"

namespace common {

namespace {

/// As a database's journal it is left out where a race is copied.
QString markOf(const Race& race, Job window)
{
    return race.file(QString("obert%1-journal").arg(int(window)));
}

}

UnfinishedWork::UnfinishedWork(const Race& race, Job window)
    : mark_(platform::realPath(markOf(race, window)))
{
    mark_.setStaleLockTime(0); // that of a program that has ended is taken over at once, that of a living one never
    mark_.tryLock();
}

void UnfinishedWork::makeUpFor(const Race& race, Job window, const std::function<void()>& leave)
{
    if (!platform::exists(markOf(race, window)))
        return;
    const UnfinishedWork ours(race, window);
    if (ours.mark_.isLocked())
        leave();
}

}
