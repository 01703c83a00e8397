#include "platform/files/drives.h"

#include "platform/files/paths.h"

namespace platform {

QStringList drivesOfComputer()
{
    QStringList drives;
    for (char letter = 'A'; letter <= 'Z'; ++letter)
        if (const QString drive = QString(QChar(letter)) + u':'; isFolder(drive + u'\\'))
            drives.append(drive);
    return drives;
}

QString onDrive(const QString& drive, const QString& path)
{
    const auto hasDrive = [](const QString& place) { return place.mid(1, 1) == u":"; };
    return hasDrive(drive) && hasDrive(path) ? drive.left(2) + path.mid(2) : path;
}

QString folderOfDrives()
{
    return folderOf(realPath("C:"));
}

}
