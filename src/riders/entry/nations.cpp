#include "riders/entry/nations.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"

namespace riders {

using platform::joined;

QHash<QString, QString> nationNames(const common::Folders& folders, const QString& file)
{
    QHash<QString, QString> names;
    for (const QString& line : platform::linesIn(joined(folders.dades, file)))
        if (line.size() > 4 && !names.contains(line.left(3)))
            names.insert(line.left(3), line.mid(4));
    return names;
}

QStringList offeredNations(const common::Folders& folders)
{
    constexpr qsizetype code = 3;
    QStringList nations;
    for (const QString& line : platform::linesIn(joined(folders.dades, nationsFile)))
        if (line.size() > code)
            nations.append(line.left(code) + " - " + line.mid(code + 1));
    return nations;
}

}
