#include "common/office/list_format.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"

namespace common {

namespace {

QString fileOf(const Folders& folders)
{
    return platform::joined(folders.dades, "Formato_Masters.dat");
}

}

ListFormat readListFormat(const Folders& folders)
{
    const platform::Items stored(platform::readItems(fileOf(folders)).value_or(QStringList()));
    const ListFormat usual;
    return {stored.number(1, usual.ink), stored.number(2, usual.identity), stored.number(3, usual.team)};
}

void writeListFormat(const Folders& folders, platform::Language language, const ListFormat& format)
{
    constexpr int paleYellow = 13172732, paleGreen = 15070938;
    QStringList lines;
    for (const int value :
        {language == platform::Language::spanish ? paleGreen : paleYellow, format.ink, format.identity, format.team})
        lines.append(QString(" %1 ").arg(value));
    platform::writeLines(fileOf(folders), lines);
}

}
