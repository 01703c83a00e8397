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

QString folderOfDrives()
{
    return folderOf(realPath("C:"));
}

}
