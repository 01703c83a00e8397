#include "platform/files/disk.h"

#include "platform/files/drives.h"
#include "platform/files/paths.h"
#include "platform/texts.h"

#include <QFile>
#include <QFileInfo>
#include <QStorageInfo>

#ifdef Q_OS_UNIX
#include <fcntl.h>
#include <unistd.h>
#else
#include <io.h>
#endif

namespace platform {

bool mayBeChanged(const QString& path)
{
    return QFileInfo(realPath(path)).isWritable() && QFileInfo(realPath(folderOf(path))).isWritable();
}

QString faultOfFolder(const QString& folder)
{
    constexpr qint64 roomForAFile = 64 << 10;
    const QString real = realPath(folder);
    if (!QFileInfo(real).isWritable())
        return text::folderReadOnly;
    const qint64 room = QStorageInfo(real).bytesAvailable(); // below 0 when the system does not tell
    return room >= 0 && room < roomForAFile ? text::diskRefuses : QString();
}

QString reasonOf(const QFileDevice& file, const QString& path)
{
    const QString fault = isFolder(folderOf(path)) ? faultOfFolder(folderOf(path)) : QString();
    return !fault.isEmpty()                    ? fault
        : file.error() == QFileDevice::NoError ? QString(text::diskRefuses)
                                               : file.errorString();
}

bool isDriveAway(const QString& path)
{
    if (exists(path))
        return false;
    const QString drive = driveOf(path); // not known of a lost path without a letter
    return !drive.isEmpty() && folderNames(joined(drive, {})).isEmpty();
}

Failure driveSilent(const QString& path)
{
    return Failure(text::driveSilent.with(driveOf(path)));
}

Failure notWritten(const QString& path, const QString& reason)
{
    if (isDriveAway(folderOf(path)))
        return driveSilent(path);
    const QString message = text::fileNotWritable.with(path, reason);
    return Failure(QFileInfo(realPath(path)).size() > 0 ? message + u' ' + text::formerFileStays : message);
}

bool settleFile(QFileDevice& file)
{
#ifdef Q_OS_UNIX
    return file.flush() && ::fsync(file.handle()) == 0;
#else
    return file.flush() && ::_commit(file.handle()) == 0;
#endif
}

#ifdef Q_OS_UNIX
namespace {

void settle(const QString& folder, int (*wait)(int descriptor))
{
    const int descriptor = ::open(QFile::encodeName(realPath(folder)).constData(), O_RDONLY | O_DIRECTORY);
    if (descriptor >= 0) {
        wait(descriptor);
        ::close(descriptor);
    }
}

}
#endif

void settleFolder([[maybe_unused]] const QString& folder)
{
#ifdef Q_OS_UNIX
    settle(folder, ::fsync);
#endif
}

void settleDisk([[maybe_unused]] const QString& folder)
{
#ifdef Q_OS_LINUX
    settle(folder, ::syncfs);
#endif
}

}
