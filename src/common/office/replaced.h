#pragma once
#include "common/office/installation.h"

namespace common {

/// What an archive takes the place of stays in the folder of copies, from where it is brought back as any other:
/// "C:\Brunvel\copias\Copia_Masters_30-12-2026 18-03-22.zip".
QString archiveOfReplaced(const Folders& folders, const QString& name);

}
