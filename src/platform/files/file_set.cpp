#include "platform/files/file_set.h"

#include "platform/files/disk.h"
#include "platform/files/files.h"
#include "platform/files/leftovers.h"
#include "platform/files/own_files.h"
#include "platform/files/paths.h"

#include <QFile>
#include <QFileInfo>

#include <filesystem>

namespace platform {

namespace {

/// The file stays in its place too, so that it is never missing. A disk that knows no second names gets a copy.
void keepAs(const QString& former, const QString& real)
{
    const auto from = QFile(real).filesystemFileName(), to = QFile(former).filesystemFileName();
    std::error_code fault;
    std::filesystem::create_hard_link(from, to, fault);
    if (fault)
        copyFile(real, former);
}

/// One file of the set on its way; what is not kept goes back.
class Replacement {
public:
    Replacement(const QString& path, const std::optional<QByteArray>& bytes, FileSet::Kind kind)
        : path_(path)
        , real_(realPath(path))
        , fresh_(unfinishedName(real_))
        , former_(formerName(real_))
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
            throw notWritten(path, reason);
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
        if (state_ == State::done)
            return;
        if (QFileInfo::exists(former_)) {
            std::error_code none;
            std::filesystem::rename(QFile(former_).filesystemFileName(), QFile(real_).filesystemFileName(), none);
            QFile::remove(former_); // still there where both are one file
        } else if (state_ == State::inPlace && stays_) {
            QFile::remove(real_);
        }
        QFile::remove(fresh_);
    }

    void putInPlace()
    {
        if (QFileInfo::exists(real_))
            keepAs(former_, real_);
        if (stays_)
            replaceFile(fresh_, path_);
        else
            removeFile(path_);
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
        if (kind_ == Kind::renewable || readBytes(entry.path) != entry.bytes)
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
