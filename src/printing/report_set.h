#pragma once
#include "common/office/installation.h"

#include <QStringList>

#include <functional>
#include <map>
#include <set>

/// Report files that are written together: all are put in place or none is, and what the same
/// writer left at an earlier run and does not write now is removed. Any room writes its own:
///
///     ReportSet set(folders, "standings", series.folder());
///     set.add("General-Challenge.txt", lines);                    // in the print folder
///     set.add({joined(series.folder(), "Punts.txt")}, otherLines); // elsewhere
///     set.putInPlace();
///
/// Who shows one later asks `WrittenReports`, and so never gets a file of another race or run.
/// It needs no window and works in any thread.
namespace printing {

struct ReportFile {
    enum class Kind {
        shared, ///< of an event's races it holds the one added last
        numbered, ///< each race of an event has its own, which stays while others are written
        gathered, ///< holds the lines of all races of an event
        copy, ///< where not everybody may write: a failure is only a remark
    };
    QString path;
    Kind kind = Kind::shared;
};

/// Which reports lie on the disk, and whose they are: "informes.dat" in the print folder.
class WrittenReports {
public:
    static WrittenReports read(const common::Folders& folders);

    /// Whether the file is from the last run for this race or series. `race` is the number in
    /// its event, 0 when the event is one race.
    bool has(const QString& owner, int race, const QString& path) const;
    /// Its lines; none when it is not.
    QStringList lines(const QString& owner, int race, const QString& path) const;
    /// Another computer has put that of another race or series there.
    bool isOthers(const QString& owner, const QString& path) const;
    /// The same of another race of the event.
    bool isOfOtherRace(const QString& owner, int race, const QString& path) const;

private:
    friend class ReportSet;
    struct Entry {
        QString writer;
        QString owner;
        int race = 0;
        QString path;
        bool numbered = false;
        int lines = 0;
    };
    std::vector<Entry> entries_;
};

class ReportSet {
public:
    /// `writer` is a word for the kind of run, such as "classification" or "laps": each clears
    /// away only its own files. `owner` is the folder of the race or series.
    ReportSet(const common::Folders& folders, const QString& writer, const QString& owner);

    /// A report without lines is no file: an old one of that name goes.
    void add(const ReportFile& file, const QStringList& lines, int race = 0);
    /// A shared file of this name in the print folder.
    void add(const QString& name, const QStringList& lines, int race = 0);

    /// Throws a Failure that names the file in the way; gives remarks on copies that failed.
    /// `together` is that of `platform::FileSet`.
    QStringList putInPlace(const std::function<void()>& together = {}) const;

private:
    using Entry = WrittenReports::Entry;
    struct Part {
        Entry entry;
        QStringList lines;
    };
    struct File {
        ReportFile::Kind kind;
        std::vector<Part> parts; ///< several only in a gathered file
    };

    struct PathOrder {
        bool operator()(const QString& a, const QString& b) const { return a.compare(b, Qt::CaseInsensitive) < 0; }
    };

    std::vector<Part> withFormerParts(const QString& path, const File& file, const std::vector<Entry>& former) const;
    bool isOfThisRun(const Entry& entry) const;
    bool outlivesThisRun(const Entry& entry) const;
    bool liesWithTheReports(const QString& path) const;
    QStringList writeCopies() const;

    common::Folders folders_;
    QString writer_;
    QString owner_;
    std::set<int> races_;
    std::map<QString, File, PathOrder> files_; ///< by path, in which capitals make no other file
};

/// Where web pages and other files to send lie.
QString mailFolder(const common::Folders& folders);

/// "19/04/26" as "04-19-26", so that the files of a season stand in the order of its races.
QString monthFirst(const QString& date);

}
