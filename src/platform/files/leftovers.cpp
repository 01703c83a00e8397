#include "platform/files/leftovers.h"

#include "platform/files/paths.h"

#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>

namespace platform {

namespace {

QString hidden(const QString& path, const char* ending)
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
    return hidden(path, ".old");
}

bool isUnfinished(const QString& realFolder, const QString& name)
{
    static const QRegularExpression own("^\\..+\\.(new|old|removed)(-journal)?$");
    // QSaveFile puts six letters behind the name of the file. A capital among them tells them from an operator's
    // "notes.txt.backup".
    static const QRegularExpression saved("^(.+)\\.(?=.+[A-Z])(?=.*[a-z])[A-Za-z]{6}$");
    if (own.match(name).hasMatch())
        return true;
    const QRegularExpressionMatch match = saved.match(name);
    return match.hasMatch() && QFileInfo::exists(realFolder + u'/' + match.captured(1));
}

void removeLeftovers(const QString& folder, const QDateTime& now)
{
    const QDir real(realPath(folder));
    const QDateTime yesterday = now.addDays(-1);
    for (const QFileInfo& entry : real.entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot)) {
        // A former file is as old as its content; its second name is not.
        if (!isUnfinished(real.path(), entry.fileName()) || entry.metadataChangeTime() >= yesterday)
            continue;
        if (entry.isDir() && !entry.isSymLink())
            QDir(entry.filePath()).removeRecursively();
        else
            QFile::remove(entry.filePath());
    }
}

}
