#include "track/reports/report.h"

#include "platform/files/file_set.h"
#include "platform/files/paths.h"

namespace track {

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
