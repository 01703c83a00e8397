#pragma once
#include "riders/exchange/import.h"
#include "riders/ui/list/list_desk.h"

/// How the operator runs an import: he agrees, chooses the file, waits or cancels, and reads what was taken.
namespace riders {

/// `purpose` stands over the choice of the file; `afterwards` runs when something was taken and its report is closed.
void importFile(const ListDesk& desk, const ImportFormat& format, const QString& purpose,
    const std::function<void()>& afterwards = {});
/// As a new registration or merged, as the operator says.
void importOtherRace(const ListDesk& desk, const QString& purpose);
void importSeriesMaster(const ListDesk& desk);
void pasteRiders(const ListDesk& desk);

}
