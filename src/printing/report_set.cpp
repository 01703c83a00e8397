#include "printing/report_set.h"

#include "platform/attempted.h"
#include "platform/files/drives.h"
#include "platform/files/file_set.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/csv.h"

#include <QLockFile>

namespace printing {

using Kind = ReportFile::Kind;

namespace {

QString listOf(const common::Folders& folders)
{
    return platform::joined(folders.impresio, "informes.dat");
}

/// While a computer writes a set, no other one writes: each waits for its turn, but not for a computer that died.
class Turn {
public:
    explicit Turn(const common::Folders& folders)
        : lock_(platform::realPath(platform::joined(folders.impresio, ".informes.lock")))
    {
        constexpr int patienceMs = 3000;
        lock_.setStaleLockTime(patienceMs);
        lock_.tryLock(patienceMs);
    }

private:
    QLockFile lock_;
};

}

WrittenReports WrittenReports::read(const common::Folders& folders)
{
    // Another computer may know the drive by another letter.
    const auto here = [&folders](const QString& place) { return platform::onDrive(folders.unitat, place); };
    WrittenReports written;
    for (const QString& line : platform::linesIn(listOf(folders))) {
        const platform::Items items(platform::itemsOf(line));
        if (items.count() == 6)
            written.entries_.push_back({items.text(0), here(items.text(1)), items.number(2), here(items.text(3)),
                items.number(4) != 0, items.number(5)});
    }
    return written;
}

bool WrittenReports::has(const QString& owner, int race, const QString& path) const
{
    return std::any_of(entries_.begin(), entries_.end(), [&](const Entry& entry) {
        return entry.owner == owner && entry.race == race && entry.path.compare(path, Qt::CaseInsensitive) == 0;
    });
}

QStringList WrittenReports::lines(const QString& owner, int race, const QString& path) const
{
    return has(owner, race, path) ? platform::linesIn(path) : QStringList();
}

bool WrittenReports::isOthers(const QString& owner, const QString& path) const
{
    return std::any_of(entries_.begin(), entries_.end(),
        [&](const Entry& entry) { return entry.owner != owner && entry.path.compare(path, Qt::CaseInsensitive) == 0; });
}

bool WrittenReports::isOfOtherRace(const QString& owner, int race, const QString& path) const
{
    return std::any_of(entries_.begin(), entries_.end(), [&](const Entry& entry) {
        return entry.owner == owner && entry.race != race && entry.path.compare(path, Qt::CaseInsensitive) == 0;
    });
}

ReportSet::ReportSet(const common::Folders& folders, const QString& writer, const QString& owner)
    : folders_(folders)
    , writer_(writer)
    , owner_(owner)
{
}

void ReportSet::add(const ReportFile& file, const QStringList& lines, int race)
{
    races_.insert(race);
    File& known = files_[file.path];
    known.kind = file.kind;
    if (file.kind != Kind::gathered)
        known.parts.clear();
    known.parts.push_back({{writer_, owner_, race, file.path, file.kind == Kind::numbered, int(lines.size())}, lines});
}

void ReportSet::add(const QString& name, const QStringList& lines, int race)
{
    add(ReportFile{platform::joined(folders_.impresio, name)}, lines, race);
}

QStringList ReportSet::putInPlace(const std::function<void()>& together) const
{
    for (const QString& folder : {folders_.impresio, folders_.premis, mailFolder(folders_)})
        platform::makeFolder(folder);
    const Turn turn(folders_);
    const std::vector<Entry> former = WrittenReports::read(folders_).entries_;
    platform::FileSet set;
    std::vector<Entry> entries;
    for (const auto& [path, file] : files_) {
        if (file.kind == Kind::copy)
            continue;
        QStringList lines;
        for (const Part& part : file.kind == Kind::gathered ? withFormerParts(path, file, former) : file.parts) {
            lines += part.lines;
            if (!part.lines.isEmpty() || file.kind == Kind::gathered)
                entries.push_back(part.entry);
        }
        if (lines.isEmpty())
            set.remove(path);
        else
            set.add(path, lines);
    }
    for (const Entry& entry : former) {
        if (files_.contains(entry.path))
            continue;
        if (outlivesThisRun(entry))
            entries.push_back(entry);
        else if (isOfThisRun(entry) || liesWithTheReports(entry.path))
            set.remove(entry.path);
    }
    const platform::CsvColumns<Entry> columns = {{"", &Entry::writer}, {"", &Entry::owner}, {"", &Entry::race},
        {"", &Entry::path}, {"", [](const Entry& entry) { return int(entry.numbered); }}, {"", &Entry::lines}};
    set.add(listOf(folders_), platform::csvRows(columns, entries));
    set.putInPlace(together);
    return writeCopies();
}

/// The lines of the event's other races stay.
std::vector<ReportSet::Part> ReportSet::withFormerParts(
    const QString& path, const File& file, const std::vector<Entry>& former) const
{
    std::vector<Part> all = file.parts;
    const QStringList old = platform::linesIn(path);
    int at = 0;
    for (const Entry& entry : former) {
        if (entry.path != path)
            continue;
        const QStringList lines = old.mid(at, entry.lines);
        at += entry.lines;
        if (entry.owner == owner_ && !isOfThisRun(entry))
            all.push_back({entry, lines});
    }
    std::ranges::stable_sort(all, {}, [](const Part& part) { return part.entry.race; });
    return all;
}

/// Also what the event left when it had more races, or was only one, whose number is 0.
bool ReportSet::isOfThisRun(const Entry& entry) const
{
    const bool hadMoreRaces = races_.upper_bound(entry.race) == races_.end();
    return entry.owner == owner_ && (races_.contains(entry.race) || entry.race == 0 || hadMoreRaces);
}

bool ReportSet::outlivesThisRun(const Entry& entry) const
{
    return entry.writer != writer_ || (entry.numbered && entry.owner == owner_ && !isOfThisRun(entry));
}

/// Others lie with their race, where series read them.
bool ReportSet::liesWithTheReports(const QString& path) const
{
    const QString folder = platform::folderOf(path);
    return folder == folders_.impresio || folder == mailFolder(folders_);
}

QStringList ReportSet::writeCopies() const
{
    QStringList remarks;
    for (const auto& [path, file] : files_)
        if (file.kind == Kind::copy && !file.parts.back().lines.isEmpty())
            platform::attempted(remarks, [&] { platform::writeLines(path, file.parts.back().lines); });
    return remarks;
}

QString mailFolder(const common::Folders& folders)
{
    return platform::joined(folders.programa, "correos");
}

QString monthFirst(const QString& date)
{
    return date.mid(3, 2) + u'-' + date.left(2) + u'-' + date.mid(6, 2);
}

}
