#include "platform/files/archive.h"

#include "platform/failure.h"
#include "platform/files/disk.h"
#include "platform/files/drives.h"
#include "platform/files/leftovers.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "platform/texts.h"

#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QSet>

#include <filesystem>
#include <zip.h>

namespace platform {

namespace {

/// What the archive holds under this name; folders end in "/".
struct Source {
    QString name;
    QString realPath;
    qint64 size;
};

QString nameInArchive(QString name)
{
    QStringList parts = name.split(u'/');
    for (QString& part : parts)
        part = asFileName(part);
    return parts.join(u'/');
}

/// What begins with a dot is being made or removed.
std::vector<Source> sourcesOf(const QString& source)
{
    const QFileInfo top(realPath(source));
    if (!top.exists())
        throw Failure(text::documentMissing.with(source));
    if (!top.isDir())
        return {{nameInArchive(top.fileName()), top.filePath(), top.size()}};

    std::vector<Source> sources = {{nameInArchive(top.fileName()) + u'/', top.filePath(), 0}};
    QDirIterator each(
        top.filePath(), QDir::AllEntries | QDir::NoDotAndDotDot | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (each.hasNext()) {
        each.next();
        const QFileInfo info = each.fileInfo();
        const QString path = u'/' + QDir(top.filePath()).relativeFilePath(info.filePath());
        if (path.contains("/."))
            continue;
        const QString name = nameInArchive(top.fileName() + path);
        sources.push_back({info.isDir() ? name + u'/' : name, info.filePath(), info.isDir() ? 0 : info.size()});
    }
    return sources;
}

struct Watch {
    const Reached& goOn;
    bool givenUp = false;

    /// libzip tells the share that is done, from 0 to 1.
    void hear(double share)
    {
        constexpr qint64 steps = 1000;
        if (isGivenUp(goOn, qint64(share * steps), steps))
            givenUp = true;
    }
};

/// What the computer says of the disk, else what libzip says of the archive.
QString wordsOf(zip_error_t* error)
{
    return zip_error_system_type(error) == ZIP_ET_SYS ? qt_error_string(zip_error_code_system(error))
                                                      : QString::fromLocal8Bit(zip_error_strerror(error));
}

/// Of one that is being written nothing is left when it fails.
class Writing {
public:
    /// `name` is the path that it will have.
    Writing(const QString& path, const QString& name)
        : name_(name)
    {
        int fault = 0;
        QFile::remove(path);
        zip_ = zip_open(QFile::encodeName(path).constData(), ZIP_CREATE | ZIP_EXCL, &fault);
        if (!zip_) {
            zip_error_t error;
            zip_error_init_with_code(&error, fault);
            const QString reason = wordsOf(&error);
            zip_error_fini(&error);
            throw Failure(text::archiveNotMade.with(name, reason));
        }
    }
    ~Writing()
    {
        if (zip_)
            zip_discard(zip_);
    }
    Writing(const Writing&) = delete;
    Writing& operator=(const Writing&) = delete;

    void add(const Source& source)
    {
        const QByteArray name = source.name.toUtf8();
        if (source.name.endsWith(u'/')) {
            demand(zip_dir_add(zip_, name.constData(), ZIP_FL_ENC_UTF_8) >= 0);
            return;
        }
        zip_source_t* file = zip_source_file(zip_, QFile::encodeName(source.realPath).constData(), 0, 0);
        demand(file != nullptr);
        if (zip_file_add(zip_, name.constData(), file, ZIP_FL_ENC_UTF_8) < 0) {
            zip_source_free(file);
            demand(false);
        }
    }

    /// The files are read and written only now. False when given up.
    bool finish(const Reached& goOn)
    {
        Watch watch{goOn};
        zip_register_progress_callback_with_state(
            zip_, 0.01, [](zip_t*, double share, void* state) { static_cast<Watch*>(state)->hear(share); }, nullptr,
            &watch);
        zip_register_cancel_callback_with_state(
            zip_, [](zip_t*, void* state) { return int(static_cast<Watch*>(state)->givenUp); }, nullptr, &watch);
        const bool written = zip_close(zip_) == 0;
        if (!written && watch.givenUp)
            return false;
        demand(written);
        zip_ = nullptr;
        return true;
    }

private:
    void demand(bool holds)
    {
        if (!holds)
            throw Failure(text::archiveNotMade.with(name_, wordsOf(zip_get_error(zip_))));
    }

    QString name_;
    zip_t* zip_;
};

/// Programs of today write Unicode; older ones the code page of MS-DOS, in which names have other codes.
QString decoded(const char* raw)
{
    const QByteArray bytes(raw);
    QStringDecoder utf8(QStringDecoder::Utf8);
    QString name = utf8.decode(bytes);
    if (utf8.hasError())
        name = fromMsDos(bytes);
    return name.replace(u'\\', u'/').normalized(QString::NormalizationForm_C);
}

QString reasonOf(zip_error_t* error)
{
    switch (zip_error_code_zip(error)) {
    case ZIP_ER_NOPASSWD:
    case ZIP_ER_WRONGPASSWD:
        return text::archivePasswordWrong;
    case ZIP_ER_CRC:
    case ZIP_ER_ZLIB:
    case ZIP_ER_EOF:
    case ZIP_ER_INCONS:
    case ZIP_ER_COMPRESSED_DATA:
        return text::archiveDamaged;
    default:
        return wordsOf(error);
    }
}

bool isLink(zip_t* zip, zip_uint64_t index)
{
    constexpr zip_uint32_t kind = 0170000, link = 0120000;
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    return zip_file_get_external_attributes(zip, index, 0, &system, &attributes) == 0 && system == ZIP_OPSYS_UNIX
        && (attributes >> 16 & kind) == link;
}

}

bool pack(const QString& source, const QString& archive, const Reached& goOn)
{
    const std::vector<Source> sources = sourcesOf(source);
    const QString unfinished = unfinishedName(realPath(archive));
    try {
        Writing writing(unfinished, archive);
        for (const Source& each : sources)
            writing.add(each);
        if (!writing.finish(goOn))
            return false;
        const Archive made(unfinished);
        for (const Archive::Entry& entry : made.entries())
            if (!entry.name.endsWith(u'/'))
                made.read(entry.name);
        QFile file(unfinished);
        std::error_code fault;
        if (file.open(QIODevice::ReadWrite) && settleFile(file)) {
            file.close();
            std::filesystem::rename(file.filesystemFileName(), QFile(realPath(archive)).filesystemFileName(), fault);
        }
        if (fault || file.error() != QFile::NoError)
            throw Failure(text::archiveNotMade.with(
                archive, fault ? QString::fromStdString(fault.message()) : file.errorString()));
    } catch (...) {
        QFile::remove(unfinished);
        throw;
    }
    settleFolder(folderOf(archive));
    return true;
}

Archive::Archive(const QString& path)
    : path_(path)
    , zip_(zip_open(QFile::encodeName(realPath(path)).constData(), ZIP_RDONLY, nullptr), zip_discard)
{
    if (!exists(path))
        throw Failure(text::documentMissing.with(path));
    const auto refuse = [&](const QString& reason) { throw Failure(text::archiveRefused.with(nameOf(path), reason)); };
    if (!zip_)
        refuse(text::archiveDamaged);
    const zip_int64_t count = zip_get_num_entries(zip_.get(), 0);
    for (zip_uint64_t index = 0; index < zip_uint64_t(count); ++index) {
        zip_stat_t about;
        const char* const raw = zip_get_name(zip_.get(), index, ZIP_FL_ENC_RAW);
        if (!raw || zip_stat_index(zip_.get(), index, 0, &about) != 0 || !(about.valid & ZIP_STAT_SIZE))
            refuse(text::archiveDamaged);
        const QString name = decoded(raw);
        if (name.split(u'/').contains("..") || isLink(zip_.get(), index))
            refuse(text::archiveLeadsOutside.with(name));
        encrypted_ |= (about.valid & ZIP_STAT_ENCRYPTION_METHOD) && about.encryption_method != ZIP_EM_NONE;
        entries_.push_back({name, qint64(about.size),
            about.valid & ZIP_STAT_MTIME ? QDateTime::fromSecsSinceEpoch(about.mtime) : QDateTime()});
    }
}

void Archive::setPassword(const QString& password)
{
    zip_set_default_password(zip_.get(), password.toUtf8().constData());
}

void Archive::write(size_t entry, const std::function<void(const char* bytes, qint64 size)>& take) const
{
    const auto refused = [&](const QString& reason) {
        return Failure(text::archiveRefused.with(nameOf(path_), entries_[entry].name + ": " + reason));
    };
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(
        zip_fopen_index(zip_.get(), entry, 0), [](zip_file_t* open) { return open ? zip_fclose(open) : 0; });
    if (!file)
        throw refused(reasonOf(zip_get_error(zip_.get())));
    QByteArray piece(1 << 18, Qt::Uninitialized);
    qint64 left = entries_[entry].size;
    // Whether the contents are sound shows only in the read after the last byte.
    while (const zip_int64_t read = zip_fread(file.get(), piece.data(), zip_uint64_t(piece.size()))) {
        if (read < 0)
            throw refused(reasonOf(zip_file_get_error(file.get())));
        left -= read;
        if (left < 0)
            break;
        take(piece.constData(), read);
    }
    if (left != 0)
        throw refused(text::archiveFalseSize);
}

std::optional<QByteArray> Archive::read(const QString& name) const
{
    for (size_t i = 0; i < entries_.size(); ++i)
        if (entries_[i].name.compare(name, Qt::CaseInsensitive) == 0) {
            QByteArray bytes;
            write(i, [&](const char* piece, qint64 size) { bytes.append(piece, size); });
            return bytes;
        }
    return {};
}

/// All names are checked before anything is written.
std::vector<Archive::Target> Archive::targetsOf(const QString& folder) const
{
    std::vector<Target> targets;
    QSet<QString> taken;
    const QString within = folder.isEmpty() ? QString() : folder + u'/';
    for (size_t i = 0; i < entries_.size(); ++i) {
        const QString& name = entries_[i].name;
        const bool isWithin = name.startsWith(within, Qt::CaseInsensitive);
        const QString path = isWithin ? name.mid(within.size()) : name;
        if (path.startsWith(u'/') || path.contains(u':'))
            throw Failure(text::archiveRefused.with(nameOf(path_), text::archiveLeadsOutside.with(name)));
        if (!isWithin || path.isEmpty())
            continue;
        const QString key = path.toCaseFolded();
        if (taken.contains(key))
            throw Failure(text::archiveRefused.with(nameOf(path_), text::archiveHoldsTwice.with(name)));
        taken.insert(key);
        targets.push_back({i, path});
    }
    return targets;
}

bool Archive::unpack(const QString& folder, const QString& target, const Reached& goOn) const
{
    const std::vector<Target> targets = targetsOf(folder);
    qint64 done = 0, whole = 0;
    for (const Target& each : targets)
        whole += entries_[each.entry].size;
    const QString root = realPath(target) + u'/';
    for (const Target& each : targets) {
        const QString path = root + each.path;
        if (each.path.endsWith(u'/')) {
            makeFolder(path);
            continue;
        }
        makeFolder(folderOf(path));
        QFile file(path);
        const auto demand = [&](bool holds) {
            if (!holds)
                throw Failure(
                    text::archiveNotUnpacked.with(nameOf(path_), driveOf(target), each.path, file.errorString()));
        };
        demand(file.open(QIODevice::WriteOnly));
        bool givenUp = false;
        write(each.entry, [&](const char* bytes, qint64 size) {
            // A disk that fills up takes a part, and gives its reason for the rest.
            for (qint64 taken = 0, part = 0; taken < size; taken += part) {
                part = file.write(bytes + taken, size - taken);
                demand(part > 0);
            }
            done += size;
            givenUp = givenUp || isGivenUp(goOn, done, whole);
        });
        if (givenUp)
            return false;
        demand(settleFile(file));
        if (const QDateTime& changed = entries_[each.entry].changed; changed.isValid())
            file.setFileTime(changed, QFileDevice::FileModificationTime);
    }
    return true;
}

}
