#include "common/office/work_drive.h"

#include "platform/files/drives.h"
#include "platform/files/paths.h"

namespace common {

namespace {

/// Started programs inherit it.
constexpr auto driveVariable = "TASCOR_WORK_DRIVE";

}

QString workDrive()
{
    return qEnvironmentVariable(driveVariable, usualDrive);
}

void workOn(const QString& drive)
{
    qputenv(driveVariable, drive.toUtf8());
}

QString onWorkDrive(const QString& path)
{
    return platform::onDrive(workDrive(), path);
}

bool hasProgramFolder(const QString& drive)
{
    return platform::isFolder(drive + "\\Brunvel");
}

}
