#pragma once
#include "platform/ui/commands/handlers.h"
#include "riders/exchange/import.h"

namespace riders {

/// The lines that an import left out, each with its reason, and its remarks on others. They can be saved.
void showImportReport(QWidget* opener, const common::Folders& folders, const QString& purpose,
    const ImportReport& report, platform::Reply<> closed);

}
