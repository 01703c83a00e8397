#pragma once
#include "common/office/installation.h"
#include "platform/files/archive.h"

/// The licence holders of this computer as one compressed file, which another computer loads.
namespace racedata {

/// "Copia_Masters_26-12-2026.zip"
QString nameOfMastersCopy(QDate day);
bool isNamedAsMastersCopy(const QString& archive);

/// Compacts the masters and packs them. False when given up.
bool guardaCopiaMasters(const common::Folders& folders, const QString& archive, const platform::Reached& goOn = {});

/// When these masters were packed. A Failure where it holds none.
QDateTime dateOfMastersCopy(const platform::Archive& archive);

/// Whether there is anybody to lose in the masters that are there. Those that cannot be read may have riders too.
bool holdRiders(const common::Folders& folders);

/// Puts the masters of the archive in the place of those that are there, and notes the day. They are checked first:
/// after a Failure the old ones are still in use. Nobody may have them open. Gives the copy that keeps the old ones if
/// they held riders.
QString carregaCopiaMasters(const common::Folders& folders, const platform::Archive& archive);

}
