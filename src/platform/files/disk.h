#pragma once
#include <QString>

class QFile;

/// Waiting until what was written would outlive a power cut.
namespace platform {

/// False when the disk does not take the open file's bytes.
bool settleFile(QFile& file);
/// A new name in a folder outlives a power cut only once the folder itself is on the disk.
void settleFolder(const QString& folder);

}
