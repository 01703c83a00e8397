#include "printing/ui/open_report.h"

#include "platform/files.h"
#include "platform/paths.h"
#include "platform/ui/documents.h"

namespace printing {

namespace {

/// The reader named in the general settings, if any.
QString pdfReader(const common::Folders& folders)
{
    constexpr int reader = 18;
    const auto items = platform::readItems(platform::joined(folders.dades, "datos_Generales.dat"));
    return items.value_or(QStringList()).value(reader);
}

}

void obrirDocument(const common::Folders& folders, const QString& path, const std::optional<DocumentFormat>& format)
{
    const QString file = path.trimmed();
    const QString ending = file.section(u'.', -1).toLower();
    if (ending == "txt" && format)
        platform::openDocument(makeReportDocument(folders, file, *format));
    else if (ending == "pdf")
        platform::openDocument(file, pdfReader(folders));
    else
        platform::openDocument(file);
}

}
