#include "platform/files/record_file.h"

#include "platform/files/disk.h"
#include "platform/files/paths.h"

#include <QFile>

namespace platform {

void appendRecords(const QString& path, const QByteArray& records, int length)
{
    QFile file(realPath(path));
    if (!file.open(QIODevice::ReadWrite | QIODevice::Unbuffered))
        throw notWritten(path, reasonOf(file, path));
    const qint64 end = file.size() - file.size() % length;
    const bool written = file.seek(end) && file.write(records) == records.size();
    if (!written || !settleFile(file)) {
        const QString reason = reasonOf(file, path);
        file.resize(end);
        throw notWritten(path, reason);
    }
    if (end == 0)
        settleFolder(folderOf(path));
}

void overwrite(const QString& path, qsizetype offset, const QByteArray& bytes, Settling settling)
{
    QFile file(realPath(path));
    if (!file.open(QIODevice::ReadWrite | QIODevice::Unbuffered) || !file.seek(offset)
        || file.write(bytes) != bytes.size() || (settling == Settling::atOnce && !settleFile(file)))
        throw notWritten(path, reasonOf(file, path));
}

void settleRecords(const QString& path)
{
    QFile file(realPath(path));
    if (file.open(QIODevice::ReadWrite | QIODevice::ExistingOnly))
        settleFile(file);
}

}
