#pragma once
#include <QByteArray>
#include <QStringList>

#include <functional>
#include <vector>

namespace platform {

/// Files that belong together, such as the reports of one race: all of them are put in place,
/// or everything stays as it was.
class FileSet {
public:
    /// Reports can be made again, so nothing waits until they are safe on the disk. Other files have to last, and their
    /// times tell when somebody has worked on them: one that stays the same is left alone.
    enum class Kind { renewable, lasting };
    explicit FileSet(Kind kind = Kind::renewable)
        : kind_(kind)
    {
    }

    /// Lines as `writeLines` stores them.
    void add(const QString& path, const QStringList& lines);
    /// Goes when the others are put in place; one that is missing is no fault.
    void remove(const QString& path);

    /// Throws a Failure that names the file in the way.
    /// `together` stores what belongs with the files: it runs when all are in their places, and if it throws, the
    /// former ones come back.
    void putInPlace(const std::function<void()>& together = {}) const;

private:
    struct Entry {
        QString path;
        std::optional<QByteArray> bytes; ///< none for a file that goes
    };
    Kind kind_;
    std::vector<Entry> entries_;
};

}
