#include "platform/files/paths.h"

#include "platform/failure.h"
#include "platform/files/disk.h"
#include "platform/files/leftovers.h"
#include "platform/text/codepage.h"
#include "platform/texts.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSaveFile>
#include <QStandardPaths>
#include <QThread>
#include <QUuid>

#include <algorithm>
#include <filesystem>

namespace platform {

namespace {

bool isForbiddenInNames(QChar character)
{
    return character < u' ' || QStringView(u"\\/:*?\"<>|").contains(character);
}

#ifndef Q_OS_WIN
const QString& drives()
{
    static const QString folder = [] {
        const QString chosen = qEnvironmentVariable("TASCOR_DRIVES");
        return chosen.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/tascor"
                                : QDir::cleanPath(chosen);
    }();
    return folder;
}

/// The entry of the folder that has this name, whatever its case; the name itself if there is none.
QString entryNamed(const QString& folder, const QString& name)
{
    if (QFileInfo::exists(folder + u'/' + name))
        return name;
    const QString wanted = name.toCaseFolded();
    for (const QString& entry : QDir(folder).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot))
        if (entry.toCaseFolded() == wanted)
            return entry;
    return name;
}

/// What is there under this path, whatever the case of its letters behind the drive. Nearly always it is written as it
/// is there: then this looks once, and not at every folder on the way.
QString inAnyCase(const QString& written, const QString& drive)
{
    if (written == drive || QFileInfo::exists(written))
        return written;
    const qsizetype slash = written.lastIndexOf(u'/');
    const QString folder = inAnyCase(written.left(slash), drive);
    return folder + u'/' + entryNamed(folder, written.mid(slash + 1));
}
#endif

QStringList names(const QString& folder, const QString& pattern, QDir::Filters filters)
{
    QStringList all = QDir(realPath(folder)).entryList({pattern}, filters, QDir::Name | QDir::IgnoreCase);
    all.removeIf([](const QString& name) { return name.startsWith(u'.'); });
    return all;
}

QString reasonFor(const QString& path)
{
    const QFileInfo info(path);
    const QFileInfo parent(info.path());
    if (info.exists())
        return text::existsAlready;
    if (!parent.exists())
        return text::folderMissing.with(parent.fileName());
    return parent.isWritable() ? text::diskRefuses : text::folderReadOnly;
}

}

QString joined(const QString& folder, const QString& name)
{
    if (name.startsWith(u'\\') || folder.endsWith(u'\\') || folder.endsWith(u'/'))
        return folder + name;
    return folder + (folder.startsWith(u'/') ? u'/' : u'\\') + name;
}

QString folderOf(const QString& path)
{
    return path.left(std::max(path.lastIndexOf(u'\\'), path.lastIndexOf(u'/')));
}

QString nameOf(const QString& path)
{
    return path.mid(std::max(path.lastIndexOf(u'\\'), path.lastIndexOf(u'/')) + 1);
}

bool hasDrive(const QString& path)
{
    return path.size() >= 2 && path[1] == u':' && path[0].isLetter();
}

QString realPath(const QString& path)
{
#ifdef Q_OS_WIN
    return path;
#else
    if (!hasDrive(path))
        return path;
    const QString drive = drives() + u'/' + path[0].toUpper();
    QString written = drive;
    for (const QString& part : QString(path.mid(2)).replace(u'\\', u'/').split(u'/', Qt::SkipEmptyParts))
        written += u'/' + part;
    return inAnyCase(written, drive);
#endif
}

QString storedPath(const QString& real)
{
#ifdef Q_OS_WIN
    return QDir::toNativeSeparators(real);
#else
    if (!real.startsWith(drives() + u'/'))
        return real;
    QString path = real.mid(drives().size() + 1);
    path.insert(1, u':');
    path.replace(u'/', u'\\');
    // A new "Copia.zip" beside a "copia.zip" is another file only by its real path.
    return realPath(path) == real ? path : real;
#endif
}

bool exists(const QString& path)
{
    return QFileInfo::exists(realPath(path));
}

bool isFolder(const QString& path)
{
    return QFileInfo(realPath(path)).isDir();
}

QStringList folderNames(const QString& folder)
{
    return names(folder, "*", QDir::Dirs | QDir::NoDotAndDotDot);
}

QStringList fileNames(const QString& folder, const QString& pattern)
{
    return names(folder, pattern, QDir::Files);
}

void makeFolder(const QString& folder)
{
    const QString real = realPath(folder);
    if (!QDir().mkpath(real))
        throw Failure(text::folderNotMade.with(folder, reasonFor(real)));
}

void buildFolder(const QString& folder, const std::function<void(const QString& aside)>& fill)
{
    if (exists(folder))
        throw Failure(text::folderNotMade.with(nameOf(folder), QString(text::existsAlready)));
    const QString parent = folderOf(folder);
    removeLeftovers(parent);
    const QString aside = unfinishedName(joined(parent, QUuid::createUuid().toString(QUuid::Id128)));
    const auto leavesNothingAside = qScopeGuard([&] { QDir(realPath(aside)).removeRecursively(); });
    try {
        makeFolder(aside);
        fill(aside);
        move(aside, folder);
        settleFolder(parent);
    } catch (const Failure& failure) {
        throw Failure(QString(failure.message()).replace(nameOf(aside), nameOf(folder)));
    }
}

void copyFile(const QString& from, const QString& to)
{
    if (realPath(from) == realPath(to))
        return;
    QFile source(realPath(from));
    if (!source.open(QIODevice::ReadOnly))
        throw Failure(text::fileNotReadable.with(from, source.errorString()));
    QSaveFile target(realPath(to));
    bool whole = target.open(QIODevice::WriteOnly);
    while (whole && !source.atEnd()) {
        const QByteArray piece = source.read(1 << 20);
        whole = source.error() == QFile::NoError && target.write(piece) == piece.size();
    }
    // commit() does not notice when its own last write fails, hence the flush.
    if (!whole || !target.flush() || !target.commit())
        throw notWritten(to, reasonOf(target, to));
}

void removeFile(const QString& path)
{
    QFile file(realPath(path));
    if (file.exists() && !file.remove())
        throw Failure(text::notRemoved.with(path, reasonOf(file, path)));
}

void move(const QString& from, const QString& to)
{
    const QString source = realPath(from);
    const QString target = realPath(to);
    // A name that changes only in its case names the same folder.
    if (QFileInfo::exists(target) && target != source)
        throw Failure(text::notRenamed.with(nameOf(from), nameOf(to), QString(text::existsAlready)));
    const QString wanted = QFileInfo(target).path() + u'/' + nameOf(to);
    if (!QDir().rename(source, wanted))
        throw Failure(text::notRenamed.with(nameOf(from), nameOf(to), reasonFor(wanted)));
}

void replaceFile(const QString& fresh, const QString& path)
{
#ifdef Q_OS_WIN
    constexpr int tries = 10; // a reader holds a file for a moment: half a second is worth it
#else
    constexpr int tries = 1;
#endif
    const auto from = QFile(realPath(fresh)).filesystemFileName(), to = QFile(realPath(path)).filesystemFileName();
    for (int attempt = 1;; ++attempt) {
        std::error_code fault;
        std::filesystem::rename(from, to, fault);
        if (!fault)
            return;
        if (attempt == tries)
            throw notWritten(path, QString::fromStdString(fault.message()));
        QThread::msleep(50);
    }
}

void removeFolder(const QString& folder)
{
    const QString real = realPath(folder);
    if (!QFileInfo::exists(real))
        return;
    const QString aside = removedName(real);
    QDir(aside).removeRecursively();
    if (!QDir().rename(real, aside))
        throw Failure(text::notRemoved.with(
            folder, QString(QFileInfo(folderOf(real)).isWritable() ? text::inUse : text::folderReadOnly)));
    QDir(aside).removeRecursively();
}

QString faultOfFileName(const QString& name)
{
    static const QStringList reserved = {"CON", "PRN", "AUX", "NUL"};
    const QString base = name.section(u'.', 0, 0).trimmed().toUpper();
    const bool port = base.size() == 4 && (base.startsWith("COM") || base.startsWith("LPT")) && base[3].isDigit();
    if (name.trimmed().isEmpty())
        return text::nameEmpty;
    if (reserved.contains(base) || port)
        return text::nameReserved.with(name);
    if (name.size() > 120)
        return text::nameTooLong.with(120);
    if (name.endsWith(u'.') || name.endsWith(u' ') || name.startsWith(u'.'))
        return text::nameEndsBadly;
    for (const QChar sign : name)
        if (isForbiddenInNames(sign))
            return text::nameHolds.with(QString(sign < u' ' ? u'␣' : sign));
    for (const QChar sign : name)
        if (!fitsWindows1252(QStringView(&sign, 1)))
            return text::nameHolds.with(QString(sign));
    return {};
}

QString asFileName(QString title)
{
    for (QChar& character : title)
        if (isForbiddenInNames(character))
            character = u'-';
    return title;
}

}
