#pragma once
#include "common/office/installation.h"

/// Paths that are stored name the drive by the letter that it had then, older ones by its real folder. On another day
/// or computer it may have another.
namespace common {

/// What lies in the folder of the programs, on the drive in work. Other paths stay.
QString onProgramsDrive(const QString& path, const Folders& folders);

/// A file that the operator has chosen. Where the drive in work lacks it, as after a race was taken there, it is that
/// of the path.
QString chosenFile(const QString& path, const Folders& folders);

}
