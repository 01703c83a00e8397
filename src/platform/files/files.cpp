#include "platform/files/files.h"

#include "platform/failure.h"
#include "platform/files/disk.h"
#include "platform/files/leftovers.h"
#include "platform/files/own_files.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"

#include <QFile>
#include <QSaveFile>
#include <QThread>

namespace platform {

std::optional<QByteArray> readBytes(const QString& path)
{
    QFile file(realPath(path));
    if (!file.open(QIODevice::ReadOnly)) {
        if (!file.exists())
            return {};
        if (!file.open(QIODevice::ReadOnly)) // or else it has come a moment ago
            throw Failure(text::fileNotReadable.with(path, file.errorString()));
    }
    const QByteArray bytes = file.readAll();
    if (file.error() != QFile::NoError)
        throw Failure(text::fileNotReadable.with(path, file.errorString()));
    return bytes;
}

namespace {

/// False when `mayReplace` says so, which is asked last.
template <class MayReplace>
bool replaceFileBy(const QString& path, const QByteArray& bytes, MayReplace mayReplace)
{
    // On Windows a reader holds the old file for a moment: half a second is worth a try.
    constexpr int tries = 10;
    const QString real = realPath(path);
    noteOwnFile(real);
    for (int attempt = 1;; ++attempt) {
        QSaveFile file(real);
        // commit() does not notice when its own last write fails, hence the flush.
        if (file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.flush()) {
            if (!mayReplace(file))
                return false;
            if (file.commit()) {
                settleFolder(folderOf(path));
                return true;
            }
        }
        if (file.error() != QFileDevice::RenameError || attempt == tries)
            throw notWritten(path, reasonOf(file, path));
        QThread::msleep(50);
    }
}

}

void writeBytes(const QString& path, const QByteArray& bytes)
{
    replaceFileBy(path, bytes, [](QSaveFile&) { return true; });
}

bool replaceBytes(const QString& path, const QByteArray& known, const QByteArray& bytes)
{
    return replaceFileBy(path, bytes, [&](QSaveFile& file) {
        settleFile(file); // may take a while, and is done ahead of the look
        return readBytes(path).value_or(QByteArray()) == known;
    });
}

void writeRenewable(const QString& path, const QByteArray& bytes)
{
    const QString real = realPath(path);
    noteOwnFile(real);
    QFile file(unfinishedName(real));
    try {
        if (!file.open(QIODevice::WriteOnly) || file.write(bytes) != bytes.size() || !file.flush())
            throw notWritten(path, reasonOf(file, path));
        file.close();
        replaceFile(file.fileName(), path);
    } catch (const Failure&) {
        file.remove();
        throw;
    }
}

namespace {

/// Ours hold Windows-1252. An editor that has saved one in UTF-8 has marked it.
QString textOf(const QByteArray& bytes)
{
    constexpr QByteArrayView mark = "\xEF\xBB\xBF";
    return bytes.startsWith(mark) ? QString::fromUtf8(bytes.sliced(mark.size())) : fromWindows1252(bytes);
}

}

std::optional<QStringList> readLines(const QString& path)
{
    const auto bytes = readBytes(path);
    return bytes ? std::optional(linesOf(*bytes)) : std::nullopt;
}

QStringList linesIn(const QString& path)
{
    return readLines(path).value_or(QStringList());
}

bool isCutShort(const QString& path)
{
    const auto bytes = readBytes(path);
    return bytes && !bytes->endsWith('\n');
}

QByteArray bytesOf(const QStringList& lines)
{
    return lines.isEmpty() ? QByteArray() : toWindows1252(lines.join("\r\n")) + "\r\n";
}

QStringList linesOf(const QByteArray& bytes)
{
    QString content = textOf(bytes);
    content.replace("\r\n", "\n").replace(u'\r', u'\n');
    if (content.endsWith(u'\n'))
        content.chop(1);
    else if (content.isEmpty())
        return {};
    return content.split(u'\n');
}

void writeLines(const QString& path, const QStringList& lines)
{
    writeBytes(path, bytesOf(lines));
}

QStringList itemsOf(const QString& content)
{
    QStringList items;
    const qsizetype end = content.size();
    const auto skipBlanks = [&](qsizetype at) {
        while (at < end && (content[at] == u' ' || content[at] == u'\t'))
            ++at;
        return at;
    };
    qsizetype at = 0;
    while (at < end) {
        at = skipBlanks(at);
        QString item;
        if (at < end && content[at] == u'"') {
            for (++at; at < end; ++at) {
                // Two quotes inside quotes are one.
                if (content[at] == u'"' && (++at == end || content[at] != u'"'))
                    break;
                item += content[at];
            }
            at = skipBlanks(at);
        } else {
            const qsizetype start = at;
            while (at < end && content[at] != u',' && content[at] != u'\n' && content[at] != u'\r')
                ++at;
            item = content.mid(start, at - start).trimmed();
        }
        items.append(item);
        if (at < end && content[at] == u'\r' && at + 1 < end && content[at + 1] == u'\n')
            ++at;
        ++at;
    }
    return items;
}

std::optional<QStringList> readItems(const QString& path)
{
    const auto bytes = readBytes(path);
    return bytes ? std::optional(itemsOf(textOf(*bytes))) : std::nullopt;
}

QString quotedItem(const QString& item)
{
    const bool plain = !item.contains(u',') && !item.contains(u'"') && item == item.trimmed();
    return plain ? item : u'"' + QString(item).replace(u'"', "\"\"") + u'"';
}

void writeItems(const QString& path, const QStringList& items)
{
    QStringList lines;
    for (const QString& item : items)
        lines.append(quotedItem(item));
    writeLines(path, lines);
}

int Items::number(int place, int otherwise) const
{
    return place < items_.size() && !items_[place].isEmpty() ? int(leadingNumber(items_[place])) : otherwise;
}

}
