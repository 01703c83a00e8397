#include "platform/tables/former_files.h"

#include "platform/files/disk.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/record_file.h"

#include <QDataStream>
#include <QFile>

#include <algorithm>

namespace platform {

namespace {

enum class Was : qint8 { missing, there, growing };

struct FormerFile {
    QString name;
    Was was = Was::missing;
    QByteArray bytes;
};

struct Former {
    qint32 mark = 0; ///< the database bears it once the transaction is committed
    std::vector<FormerFile> files;
};

/// As the database's own journal it is left out where a race is copied.
const QString ending = QStringLiteral("-files-journal");

QString journalOf(const Database& database)
{
    return database.path() + ending;
}

Former read(const Database& database)
{
    Former former;
    const QByteArray bytes = readBytes(journalOf(database)).value_or(QByteArray());
    QDataStream in(bytes);
    for (in >> former.mark; !in.atEnd() && in.status() == QDataStream::Ok;) {
        FormerFile& file = former.files.emplace_back();
        in >> file.name >> file.was >> file.bytes;
    }
    return former;
}

void write(const Database& database, const Former& former)
{
    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    out << former.mark;
    for (const FormerFile& file : former.files)
        out << file.name << file.was << file.bytes;
    try {
        writeBytes(journalOf(database), bytes);
    } catch (const Failure&) {
        throw notWritten(database.path(), reasonOf(QFile(), database.path())); // which the operator knows
    }
}

int markOf(const Database& database)
{
    return database.number("PRAGMA application_id");
}

void note(Transaction& transaction, const QStringList& names, Was there)
{
    const Database& database = transaction.database();
    Former former = read(database);
    const bool isFirst = former.files.empty();
    if (isFirst)
        former.mark = markOf(database) + 1;
    for (const QString& name : names) {
        if (std::ranges::find(former.files, name, &FormerFile::name) != former.files.end())
            continue;
        const auto bytes = readBytes(joined(folderOf(database.path()), name));
        former.files.push_back({name, bytes ? there : Was::missing, bytes.value_or(QByteArray())});
    }
    write(database, former);
    if (isFirst)
        transaction.run(QString("PRAGMA application_id=%1").arg(former.mark));
}

}

void changeTogether(Transaction& transaction, const QStringList& names)
{
    note(transaction, names, Was::there);
}

void changeRecordsTogether(Transaction& transaction, const QString& name)
{
    note(transaction, {name}, Was::growing);
}

void removeTogether(Transaction& transaction, const QStringList& names)
{
    if (names.isEmpty())
        return;
    changeTogether(transaction, names);
    for (const QString& name : names)
        removeFile(joined(folderOf(transaction.database().path()), name));
}

bool former_files::wait(const Database& database)
{
    // The database is there, so that no folder is searched for its name.
    return QFile::exists(realPath(database.path()) + ending);
}

void former_files::settle(const Database& database)
{
    if (markOf(database) == read(database).mark)
        forget(database);
    else
        putBack(database);
}

void former_files::putBack(const Database& database)
{
    for (const FormerFile& file : read(database).files) {
        const QString path = joined(folderOf(database.path()), file.name);
        if (file.was == Was::missing)
            removeFile(path);
        else if (file.was == Was::growing && exists(path))
            overwrite(path, 0, file.bytes, Settling::atOnce);
        else if (readBytes(path) != file.bytes) // a full disk has no room for what is there already
            writeBytes(path, file.bytes);
    }
    removeFile(journalOf(database));
}

void former_files::forget(const Database& database)
{
    // One that cannot be removed is known by its mark.
    QFile::remove(realPath(database.path()) + ending);
}

}
