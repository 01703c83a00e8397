#pragma once
#include "platform/failure.h"

class QFileDevice;

/// Whether a disk takes files, and waiting until what was written would outlive a power cut.
namespace platform {

/// The rights on a file, and on its folder, where a database has its journal.
bool mayBeChanged(const QString& path);
/// Why nothing can be stored in a folder: it is read-only, or its disk full. Empty when files may go there.
QString faultOfFolder(const QString& folder);
/// Why a file could not be written, for the operator.
QString reasonOf(const QFileDevice& file, const QString& path);
/// Where it was mounted an empty folder may be left. Another computer takes away only folders on it.
bool isDriveAway(const QString& path);
Failure driveSilent(const QString& path);
/// That a file could not be written, and that the one before it stays, if there is one; or that its drive is away.
Failure notWritten(const QString& path, const QString& reason);

/// False when the disk does not take the open file's bytes.
bool settleFile(QFileDevice& file);
/// A new name in a folder outlives a power cut only once the folder itself is on the disk.
void settleFolder(const QString& folder);
/// All that was written on the folder's disk, in one wait instead of one for each of many files.
void settleDisk(const QString& folder);

}
