#include "platform/files/file_set.h"

#include "platform/failure.h"
#include "platform/files/disk.h"
#include "platform/files/files.h"
#include "platform/files/own_files.h"
#include "platform/files/paths.h"
#include "platform/texts.h"

#include <QFile>
#include <QFileInfo>
#include <QThread>

namespace platform {

namespace {

/// The traces of a replacement under way are dot files beside the file.
QString beside(const QString& real, const char* ending)
{
    const QFileInfo info(real);
    return info.path() + "/." + info.fileName() + ending;
}

void rename(const QString& from, const QString& to, const QString& path)
{
#ifdef Q_OS_WIN
    constexpr int tries = 10; // a reader holds a file for a moment: half a second is worth it
#else
    constexpr int tries = 1;
#endif
    for (int attempt = 1;; ++attempt) {
        QFile file(from);
        if (file.rename(to))
            return;
        if (attempt == tries)
            throw Failure(text::fileNotWritable.with(path, reasonOf(file, path)));
        QThread::msleep(50);
    }
}

/// One file of the set on its way; what is not kept goes back.
class Replacement {
public:
    Replacement(const QString& path, const std::optional<QByteArray>& bytes, FileSet::Kind kind)
        : path_(path)
        , real_(realPath(path))
        , fresh_(beside(real_, ".new"))
        , former_(beside(real_, ".old"))
        , stays_(bytes.has_value())
    {
        QFile::remove(former_);
        if (!stays_)
            return;
        noteOwnFile(real_);
        QFile file(fresh_);
        if (!file.open(QIODevice::WriteOnly) || file.write(*bytes) != bytes->size()
            || !(kind == FileSet::Kind::lasting ? settleFile(file) : file.flush())) {
            const QString reason = reasonOf(file, path);
            file.remove();
            throw Failure(text::fileNotWritable.with(path, reason));
        }
    }
    Replacement(Replacement&& other) noexcept
        : path_(other.path_)
        , real_(other.real_)
        , fresh_(other.fresh_)
        , former_(other.former_)
        , stays_(other.stays_)
        , state_(std::exchange(other.state_, State::done))
    {
    }
    ~Replacement()
    {
        if (state_ == State::inPlace && stays_)
            QFile::remove(real_);
        if (state_ != State::done) {
            QFile::rename(former_, real_);
            QFile::remove(fresh_);
        }
    }

    void putInPlace()
    {
        if (QFileInfo::exists(real_))
            rename(real_, former_, path_);
        if (stays_)
            rename(fresh_, real_, path_);
        state_ = State::inPlace;
    }
    void keep()
    {
        state_ = State::done;
        QFile::remove(former_);
    }

private:
    enum class State { prepared, inPlace, done };

    QString path_;
    QString real_;
    QString fresh_;
    QString former_;
    bool stays_;
    State state_ = State::prepared;
};

}

void FileSet::add(const QString& path, const QStringList& lines)
{
    entries_.push_back({path, bytesOf(lines)});
}

void FileSet::remove(const QString& path)
{
    entries_.push_back({path, {}});
}

void FileSet::putInPlace(const std::function<void()>& together) const
{
    std::vector<Replacement> replacements;
    replacements.reserve(entries_.size());
    for (const Entry& entry : entries_)
        replacements.emplace_back(entry.path, entry.bytes, kind_);
    for (Replacement& replacement : replacements)
        replacement.putInPlace();
    if (together)
        together();
    for (Replacement& replacement : replacements)
        replacement.keep();
    if (kind_ == Kind::lasting)
        for (const Entry& entry : entries_)
            settleFolder(folderOf(entry.path));
}

}
