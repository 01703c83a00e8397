#pragma once
#include "platform/reached.h"

#include <QDateTime>
#include <QString>

#include <memory>
#include <optional>
#include <vector>

struct zip;

/// ZIP archives, which carry folders from one computer to another.
namespace platform {

/// Packs a folder with all that lies in it, or a single file, under its own name. The archive is read again before it
/// takes the place of an older one: it is there whole, or not at all. False when given up.
bool pack(const QString& source, const QString& archive, const Reached& goOn = {});

/// An archive from anywhere. One that is damaged, or that holds links or names with "..", is a Failure.
class Archive {
public:
    explicit Archive(const QString& path);

    struct Entry {
        QString name; ///< "24-05-12 Trofeu/cursa.mdb"; that of a folder ends in "/"
        qint64 size = 0;
        QDateTime changed = {}; ///< in steps of two seconds
    };
    const std::vector<Entry>& entries() const { return entries_; }
    bool isEncrypted() const { return encrypted_; }
    void setPassword(const QString& password);

    /// A file's contents; nothing when the archive lacks it.
    std::optional<QByteArray> read(const QString& name) const;

    /// Writes what lies in `folder` of the archive ("" for all) into `target`, with its sub-folders; files keep the
    /// time of their last change. Whoever calls it hands in a folder aside, as `buildFolder` makes it: a damaged file
    /// shows only when it is read. False when given up.
    bool unpack(const QString& folder, const QString& target, const Reached& goOn = {}) const;

private:
    struct Target {
        size_t entry;
        QString path; ///< below the folder that is unpacked
    };
    std::vector<Target> targetsOf(const QString& folder) const;
    void write(size_t entry, const std::function<void(const char* bytes, qint64 size)>& take) const;

    QString path_;
    std::unique_ptr<zip, void (*)(zip*)> zip_;
    std::vector<Entry> entries_;
    bool encrypted_ = false;
};

}
