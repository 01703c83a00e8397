#pragma once
#include <QStringList>

namespace platform {

/// "C:", "E:" and so on; where the computer has no drive letters, the folders that stand for drives.
QStringList drivesOfComputer();

/// The real folder that holds those folders; of no use on Windows.
QString folderOfDrives();

}
