#include "track/reports/report.h"

#include "platform/files/file_set.h"
#include "platform/files/paths.h"

namespace track {

Report Report::of(const common::Race& race, const QString& file)
{
    return {
        {printing::ReportSubject::of(race), {}, file, {}, {{.fontSize = 10, .linesPerPage = 61, .leftMargin = 12}}}};
}

void Report::write(const common::Folders& folders) const
{
    if (listing.lines.isEmpty())
        return;
    platform::FileSet files;
    for (const auto& [name, lines] : beside)
        files.add(platform::joined(folders.impresio, name), lines);
    if (!beside.contains(listing.file))
        files.add(printing::pathOf(listing, folders), listing.lines);
    files.putInPlace();
}

QString nameIn(Layout layout, const QString& name)
{
    return layout == Layout::uci ? name + " UCI" : name;
}

}
