#include "platform/files/leftovers.h"

#include "platform/files/paths.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

namespace platform {

namespace {

const QString formerEnding = ".old";

QString hidden(const QString& path, const QString& ending)
{
    return joined(folderOf(path), u'.' + nameOf(path) + ending);
}

}

QString unfinishedName(const QString& path)
{
    return hidden(path, ".new");
}

QString formerName(const QString& path)
{
    return hidden(path, formerEnding);
}

QString removedName(const QString& folder)
{
    return hidden(folder, ".removed");
}

bool isUnfinished(const QString& name)
{
    static const QRegularExpression own("^\\..+\\.(new|old|removed)(-journal)?$");
    return own.match(name).hasMatch();
}

void removeLeftovers(const QString& folder, const QDateTime& now)
{
    QDir real(realPath(folder));
    const QDateTime yesterday = now.addDays(-1);
    for (const QFileInfo& entry : real.entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)) {
        const QString name = entry.fileName();
        if (!isUnfinished(name))
            continue;
        const bool isFolder = entry.isDir() && !entry.isSymLink();
        const QString place = name.mid(1, name.lastIndexOf(u'.') - 1);
        if (isFolder && name.endsWith(formerEnding) && !real.exists(place)) {
            real.rename(name, place);
            continue;
        }
        // A former file is as old as its content; its second name is not.
        if (entry.metadataChangeTime() >= yesterday)
            continue;
        if (isFolder)
            QDir(entry.filePath()).removeRecursively();
        else
            QFile::remove(entry.filePath());
    }
}

}
