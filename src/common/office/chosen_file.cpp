#include "common/office/chosen_file.h"

#include "platform/files/drives.h"
#include "platform/files/paths.h"

namespace common {

QString onProgramsDrive(const QString& path, const Folders& folders)
{
    const QString there = platform::onDrive(folders.programa, platform::storedPath(path));
    return there.startsWith(folders.programa + u'\\', Qt::CaseInsensitive) ? there : path;
}

QString chosenFile(const QString& path, const Folders& folders)
{
    const QString there = onProgramsDrive(path, folders);
    return platform::exists(there) ? there : path;
}

}
