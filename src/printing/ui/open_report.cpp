#include "printing/ui/open_report.h"

#include "common/office/general_settings.h"
#include "platform/ui/operator/documents.h"

namespace printing {

void obrirDocument(const common::Folders& folders, const QString& path, const std::optional<DocumentFormat>& format)
{
    const QString file = path.trimmed();
    const QString ending = file.section(u'.', -1).toLower();
    if (ending == "txt" && format)
        platform::openDocument(makeReportDocument(folders, file, *format));
    else if (ending == "pdf")
        platform::openDocument(file, common::GeneralSettings::read(folders).camiPdf);
    else
        platform::openDocument(file);
}

}
