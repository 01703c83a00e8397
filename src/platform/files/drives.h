#pragma once
#include <QStringList>

namespace platform {

/// "C:", "E:" and so on; where the computer has no drive letters, the folders that stand for drives.
QStringList drivesOfComputer();

/// What the operator is told of the disk that a path lies on: "E:"; where it has no letter, the folder in which the
/// disk begins.
QString driveOf(const QString& path);

/// Whether a disk begins in this folder. Where sticks are mounted, an empty one may stay behind.
bool isDisk(const QString& folder);

/// The same place on another drive, such as "Z:" or any folder there. A path without a drive stays.
QString onDrive(const QString& drive, const QString& path);

/// The real folder that holds those folders; of no use on Windows.
QString folderOfDrives();

}
