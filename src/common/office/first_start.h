#pragma once
#include "platform/text/text.h"

namespace common {

/// Whether the system has ever been started on the drive in work.
bool isInstalled();

/// Puts on the drive in work what belongs there and is missing: folders, lists, pictures, help, empty
/// databases. What a later version brings anew replaces the program's own files, but only
/// those that nobody has changed; nothing of the operator's is ever written over.
/// The language is that of the federations' names.
void installMissing(platform::Language language);

/// The file of printed titles as the program brings it; `language` is the name of its folder.
QByteArray installedTitles(const QString& language);

}
