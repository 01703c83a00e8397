#include "platform/files/replace_folder.h"

#include "platform/files/leftovers.h"
#include "platform/files/paths.h"

#include <QFile>

#ifdef Q_OS_LINUX
#include <fcntl.h>
#include <stdio.h>
#endif

namespace platform {

namespace {

/// In one step, so that no power cut comes between. False where the disk or the system cannot.
bool exchanged(const QString& one, const QString& other)
{
#ifdef Q_OS_LINUX
    const QByteArray from = QFile::encodeName(realPath(one)), to = QFile::encodeName(realPath(other));
    return renameat2(AT_FDCWD, from.constData(), AT_FDCWD, to.constData(), RENAME_EXCHANGE) == 0;
#else
    Q_UNUSED(one)
    Q_UNUSED(other)
    return false;
#endif
}

}

void replaceFolder(const QString& folder, const std::function<void(const QString& aside)>& fill)
{
    removeLeftovers(folderOf(folder));
    if (!exists(folder)) {
        buildFolder(folder, fill);
        return;
    }
    const QString fresh = unfinishedName(folder);
    const QString former = formerName(folder);
    removeFolder(fresh);
    buildFolder(fresh, fill);
    if (exchanged(folder, fresh)) {
        removeFolder(fresh);
        return;
    }
    removeFolder(former);
    try {
        move(folder, former);
        move(fresh, folder);
    } catch (...) {
        if (!exists(folder))
            move(former, folder);
        removeFolder(fresh);
        throw;
    }
    removeFolder(former);
}

}
