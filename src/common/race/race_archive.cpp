#include "common/race/race_archive.h"

#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "common/values/dates.h"
#include "platform/failure.h"
#include "platform/files/drives.h"
#include "platform/files/leftovers.h"
#include "platform/files/paths.h"
#include "platform/files/record.h"
#include "platform/files/replace_folder.h"
#include "platform/tables/compaction.h"
#include "platform/tables/database.h"
#include "platform/texts.h"

#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <algorithm>
#include <filesystem>
#include <list>

namespace common {

using platform::joined;

namespace {

/// Nobody stores while this lives.
class Standstill {
public:
    explicit Standstill(const QString& folder)
    {
        hold(joined(folder, files::raceDatabase));
        hold(joined(folder, files::seriesDatabase));
        for (const QString& race : raceFolderNames(folder))
            hold(joined(joined(folder, race), files::raceDatabase));
    }

private:
    void hold(const QString& path)
    {
        if (platform::exists(path))
            transactions_.emplace_back(databases_.emplace_back(path));
    }

    std::list<platform::Database> databases_;
    std::list<platform::Transaction> transactions_;
};

bool isDatabase(const QString& name)
{
    return QStringList{files::raceDatabase, files::seriesDatabase}.contains(name, Qt::CaseInsensitive);
}

/// Databases are copied by SQLite: closing one that was opened in another way would drop the locks that this program
/// holds on it, and a second computer could write in the midst of our work.
void copyAsItIsNow(const QString& folder, const QString& realCopy)
{
    namespace fs = std::filesystem;
    const Standstill standstill(folder);
    const fs::path from = QFile(platform::realPath(folder)).filesystemFileName();
    const fs::path to = QFile(realCopy).filesystemFileName();
    try {
        fs::create_directories(to);
        for (fs::recursive_directory_iterator each(from); each != fs::end(each); ++each) {
            const fs::path copy = to / each->path().lexically_relative(from);
            const QString name = QFile(each->path().filename()).fileName();
            if (each->is_symlink() || name.endsWith("-journal") || platform::isUnfinished(name)) {
                each.disable_recursion_pending();
            } else if (each->is_directory()) {
                fs::create_directory(copy);
            } else {
                if (isDatabase(name))
                    platform::compactaBaseDades(QFile(each->path()).fileName(), QFile(copy).fileName());
                else
                    fs::copy_file(each->path(), copy);
                fs::last_write_time(copy, each->last_write_time());
            }
        }
    } catch (const fs::filesystem_error& fault) {
        if (fault.code() == std::errc::no_space_on_device)
            throw platform::Failure(text::driveFull.with(platform::driveOf(realCopy)));
        throw platform::Failure(
            text::folderNotCopied.with(platform::nameOf(folder), QString::fromStdString(fault.code().message())));
    }
}

bool isNamedAsRace(const QString& folderName)
{
    static const QRegularExpression form("^\\d\\d-\\d\\d-\\d\\d .");
    return form.match(folderName).hasMatch();
}

/// Neither texts nor backups do, nor what is made anew for whoever looks at the results or the settings.
bool tellsOfWork(const QString& name)
{
    const QString file = name.section(u'/', -1);
    if (file == files::classifiedFinish || file == files::noteOfTeamFile)
        return false;
    return !name.endsWith(u'/') && !name.endsWith(".txt", Qt::CaseInsensitive)
        && !name.endsWith(".BAK", Qt::CaseInsensitive) && !name.endsWith("-journal");
}

/// `files` are below the race or series, with "/" between the folders.
LastWork lastWorkIn(const std::vector<std::pair<QString, QDateTime>>& files)
{
    LastWork last;
    for (const auto& [name, changed] : files)
        if (name.count(u'/') == 1 && name.endsWith(u'/' + files::raceRecord, Qt::CaseInsensitive))
            last.onRaces.insert(name.section(u'/', 0, 0), {});
    for (const auto& [name, changed] : files) {
        if (!tellsOfWork(name))
            continue;
        last.on = std::max(last.on, changed);
        if (const auto race = last.onRaces.find(name.section(u'/', 0, 0)); race != last.onRaces.end())
            *race = std::max(*race, changed);
    }
    return last;
}

bool isLater(const QDateTime& work, const QDateTime& other)
{
    constexpr int stepOfArchives = 2; // seconds
    return other.secsTo(work) > stepOfArchives;
}

bool packFormer(const QString& folder, const QString& archive, const platform::Reached& goOn)
{
    try {
        return packRaces(folder, archive, goOn);
    } catch (const platform::Failure&) {
        // One that cannot be read, for which an archive may be the cure, is kept as it lies.
    }
    try {
        return platform::pack(folder, archive, goOn);
    } catch (const platform::Failure& failure) {
        throw platform::Failure(text::formerNotKept.with(failure.message()));
    }
}

struct GivenUp { };

}

bool packRaces(const QString& folder, const QString& archive, const platform::Reached& goOn)
{
    const QTemporaryDir aside;
    const QString copy = aside.filePath(platform::nameOf(folder));
    copyAsItIsNow(folder, copy);
    return platform::pack(copy, archive, goOn);
}

bool LastWork::isLaterThan(const LastWork& other) const
{
    return isLater(on, other.on);
}

QStringList LastWork::racesLaterThan(const LastWork& other) const
{
    QStringList races = onRaces.keys();
    races.removeIf([&](const QString& race) {
        return other.onRaces.contains(race) && !isLater(onRaces[race], other.onRaces[race]);
    });
    return races;
}

LastWork lastWorkOn(const QString& folder)
{
    const QDir root(platform::realPath(folder));
    std::vector<std::pair<QString, QDateTime>> files;
    QDirIterator each(root.path(), QDir::Files | QDir::NoSymLinks, QDirIterator::Subdirectories);
    while (each.hasNext()) {
        const QString path = each.next();
        files.emplace_back(root.relativeFilePath(path), each.fileInfo().lastModified());
    }
    return lastWorkIn(files);
}

QString nameForMail(const QString& folderName)
{
    return QString(folderName).replace(u',', u' ').replace(u'\'', u'´');
}

RaceArchive::RaceArchive(const QString& path, const std::function<QString()>& password)
    : archive_(path)
{
    const QStringList races = find(path);
    if (archive_.isEncrypted() && password)
        archive_.setPassword(password());
    if (!races.isEmpty()) {
        const QByteArray record = archive_.read(races.first() + files::raceRecord).value_or(QByteArray());
        platform::record::demandLength(path, record, RegistreCursa::length);
        race_ = RegistreCursa::read(record);
    }
    nameFolder(platform::nameOf(path));
}

/// Gives the folders of the races, each with a "/" at its end.
QStringList RaceArchive::find(const QString& path)
{
    const auto foldersWith = [this](const QString& file) {
        QStringList folders;
        for (const auto& entry : archive_.entries())
            if (entry.name.section(u'/', -1).compare(file, Qt::CaseInsensitive) == 0)
                folders.append(entry.name.left(entry.name.size() - file.size()));
        folders.sort(Qt::CaseInsensitive);
        return folders;
    };
    const QStringList series = foldersWith(files::seriesRecord);
    QStringList races = foldersWith(files::raceRecord);
    isSeries_ = !series.isEmpty();
    const QStringList& found = isSeries_ ? series : races;
    if (found.size() != 1)
        throw platform::Failure(
            (found.isEmpty() ? text::noRaceInArchive : text::severalRacesInArchive).with(platform::nameOf(path)));
    within_ = found.first().chopped(found.first().isEmpty() ? 0 : 1);
    // What a stage race keeps for its next stage lies beside its settings, and is no race.
    if (isSeries_)
        races.removeAll(found.first());
    return races;
}

void RaceArchive::nameFolder(const QString& archive)
{
    // Browsers number what they load twice; what was replaced has the time at its end.
    static const QRegularExpression ending(
        R"( ?(\(\d+\)|\d\d-\d\d-\d{4} \d\d-\d\d-\d\d)?\.zip$)", QRegularExpression::CaseInsensitiveOption);
    const QString packed = within_.section(u'/', -1);
    folderName_ = archive.chopped(4);
    // Mail services and the office's own list of files put "_" for blanks.
    const auto plain = [](const QString& name) { return nameForMail(name).replace(u'_', u' '); };
    if (plain(archive).remove(ending) == plain(packed))
        folderName_ = packed;
    else if (!isSeries_ && !isNamedAsRace(folderName_))
        if (const auto date = parseDate(race_->dataCursa))
            folderName_ = raceFolderName(*date, race_->titolCursa);
}

LastWork RaceArchive::lastWork() const
{
    const qsizetype above = within_.isEmpty() ? 0 : within_.size() + 1;
    std::vector<std::pair<QString, QDateTime>> files;
    for (const auto& entry : archive_.entries())
        if (entry.name.size() > above) // else its folder
            files.emplace_back(entry.name.mid(above), entry.changed);
    return lastWorkIn(files);
}

bool RaceArchive::unpack(const QString& folder, const QString& former, const platform::Reached& goOn,
    const std::function<void(const QString& aside)>& furnish) const
{
    try {
        platform::replaceFolder(folder, [&](const QString& aside) {
            if (!archive_.unpack(within_, aside, goOn))
                throw GivenUp();
            noteFolderAround(aside, platform::folderOf(folder));
            for (const QString& race : raceFolderNames(aside))
                noteFolderAround(joined(aside, race), folder);
            if (furnish)
                furnish(aside);
            if (platform::exists(folder) && !packFormer(folder, former, goOn))
                throw GivenUp();
        });
    } catch (const GivenUp&) {
        return false;
    }
    return true;
}

}
