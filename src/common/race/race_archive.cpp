#include "common/race/race_archive.h"

#include "common/race/journeys.h"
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

/// The paths that have journeys of their own: the folder itself and, of a series, those of its races.
QStringList travellingIn(const QString& folder)
{
    QStringList folders = {folder};
    for (const QString& race : raceFolderNames(folder))
        folders.append(joined(folder, race));
    return folders;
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
    const QStringList races = raceFolderNames(copy);
    QStringList packings;
    for (const QString& race : races) {
        notePacking(joined(copy, race));
        packings += Journeys::of(joined(copy, race)).packings;
    }
    notePacking(copy, packings);
    if (!platform::pack(copy, archive, goOn))
        return false;
    try {
        platform::copyFile(joined(copy, journeysName), joined(folder, journeysName));
        for (const QString& race : races)
            platform::copyFile(joined(joined(copy, race), journeysName), joined(joined(folder, race), journeysName));
    } catch (const platform::Failure&) {
        // The archive is there. Whoever unpacks one here is warned once too often.
    }
    return true;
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
    else if (!isSeries_ && !dayOfRaceFolder(folderName_).isValid())
        if (const auto date = parseDate(race_->dataCursa))
            folderName_ = raceFolderName(*date, race_->titolCursa);
}

QDateTime RaceArchive::changed() const
{
    return std::ranges::max(archive_.entries(), {}, &platform::Archive::Entry::changed).changed;
}

QMap<QString, Journeys> RaceArchive::journeys() const
{
    QMap<QString, Journeys> journeys;
    for (const auto& entry : archive_.entries())
        if (entry.name.section(u'/', -1) == journeysName)
            journeys[entry.name.section(u'/', -2, -2)] = Journeys::read(*archive_.read(entry.name));
    return journeys;
}

QStringList RaceArchive::lacksWorkOn(const QString& folder) const
{
    QSet<QString> packings;
    for (const Journeys& there : journeys())
        packings.unite({there.packings.begin(), there.packings.end()});
    QStringList lacking;
    for (const QString& here : travellingIn(folder))
        if (const Journeys journeys = Journeys::of(here);
            journeys.packings.isEmpty() || !packings.contains(journeys.packings.last()) || wasWorkedOn(here))
            lacking.append(platform::nameOf(here));
    return lacking;
}

QStringList RaceArchive::holdsOtherWorkThan(const QString& folder) const
{
    QStringList packings;
    for (const QString& here : travellingIn(folder))
        packings += Journeys::of(here).packings;
    const QMap<QString, Journeys> all = journeys();
    if (all.isEmpty()) // of an earlier version
        return {platform::nameOf(folder)};
    QStringList other;
    for (const auto& [name, there] : all.asKeyValueRange())
        if (!there.packings.isEmpty() && !packings.contains(there.packings.last()))
            other.append(name);
    return other;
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
