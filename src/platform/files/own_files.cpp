#include "platform/files/own_files.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"

#include <QFile>
#include <QFileInfo>

namespace platform {

namespace {

const QString listName = QStringLiteral(".propis");
const QString ofTheOperator = QStringLiteral("/"); ///< behind his names, which cannot hold it

/// A name is listed once. One that finds no room is taken for the operator's, and stays.
void list(const QString& real, const QString& mark)
{
    const QFileInfo file(real);
    QFile names(file.path() + u'/' + listName);
    if (!names.exists() || !names.open(QIODevice::ReadWrite | QIODevice::Append))
        return;
    names.seek(0);
    const QStringList listed = QString::fromUtf8(names.readAll()).split(u'\n');
    const auto has = [&](const QString& name) { return listed.contains(name, Qt::CaseInsensitive); };
    if (!has(file.fileName()) && !has(file.fileName() + ofTheOperator))
        names.write((file.fileName() + mark + u'\n').toUtf8());
}

}

void beginOwnFiles(const QString& folder)
{
    makeFolder(folder);
    writeRenewable(joined(folder, listName), {});
}

bool hasOwnFiles(const QString& folder)
{
    return exists(joined(folder, listName));
}

QStringList ownFiles(const QString& folder)
{
    const QStringList listed
        = QString::fromUtf8(readBytes(joined(folder, listName)).value_or(QByteArray())).split(u'\n');
    QStringList paths;
    for (const QString& name : fileNames(folder))
        if (listed.contains(name, Qt::CaseInsensitive))
            paths.append(joined(folder, name));
    return paths;
}

void leaveToOperator(const QString& path)
{
    list(realPath(path), ofTheOperator);
}

void noteOwnFile(const QString& real)
{
    list(real, {});
}

}
