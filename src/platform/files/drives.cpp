#include "platform/files/drives.h"

#include "platform/files/paths.h"

#include <QFileInfo>
#include <QStorageInfo>

namespace platform {

QStringList drivesOfComputer()
{
    QStringList drives;
    for (char letter = 'A'; letter <= 'Z'; ++letter)
        if (const QString drive = QString(QChar(letter)) + u':'; isFolder(drive + u'\\'))
            drives.append(drive);
    return drives;
}

QString driveOf(const QString& path)
{
    return hasDrive(path) ? path.left(2) : QStorageInfo(folderOf(path)).rootPath();
}

bool isDisk(const QString& folder)
{
    const QString real = QFileInfo(realPath(folder)).canonicalFilePath();
    return !real.isEmpty() && QStorageInfo(real).rootPath() == real;
}

QString onDrive(const QString& drive, const QString& path)
{
    return hasDrive(drive) && hasDrive(path) ? drive.left(2) + path.mid(2) : path;
}

QString folderOfDrives()
{
    return folderOf(realPath("C:"));
}

}
