#include "common/race/race_folder.h"

#include "common/office/installation.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"

#include <QStringList>

namespace common {

namespace {

constexpr int lengthOfDay = 9; ///< "26-04-19 "

}

QString raceFolderName(QDate date, const QString& title)
{
    return date.toString("yy-MM-dd ") + title.trimmed();
}

QDate dayOfRaceFolder(const QString& name)
{
    return name.mid(lengthOfDay - 1, 1) == " " ? QDate::fromString("20" + name.left(lengthOfDay - 1), "yyyy-MM-dd")
                                               : QDate();
}

QString titleOfRaceFolder(const QString& name)
{
    return name.mid(lengthOfDay);
}

Competition competitionIn(const QString& folder, const Folders& folders)
{
    const auto isSeriesIn = [series = platform::folderOf(folder)](
                                const QString& list) { return series.compare(list, Qt::CaseInsensitive) == 0; };
    if (isSeriesIn(folders.volta))
        return Competition::stageRace;
    return isSeriesIn(folders.challenge) || isSeriesIn(folders.challengePista) ? Competition::challenge
                                                                               : Competition::oneDay;
}

QStringList raceFolderNames(const QString& seriesFolder)
{
    QStringList names = platform::folderNames(seriesFolder);
    names.removeIf([&](const QString& name) {
        const QString folder = platform::joined(seriesFolder, name);
        return !platform::exists(platform::joined(folder, files::raceRecord))
            && !platform::exists(platform::joined(folder, files::raceDatabase));
    });
    return names;
}

QStringList earlierRaces(const QString& raceFolder)
{
    const QString series = platform::folderOf(raceFolder), own = platform::nameOf(raceFolder);
    QStringList folders;
    for (const QString& name : raceFolderNames(series))
        if (name.compare(own, Qt::CaseInsensitive) < 0)
            folders.prepend(platform::joined(series, name));
    return folders;
}

QStringList laterOnTheSameDay(const QString& raceFolder)
{
    const QString own = platform::nameOf(raceFolder);
    QStringList titles;
    for (const QString& name : raceFolderNames(platform::folderOf(raceFolder)))
        if (name.left(lengthOfDay) == own.left(lengthOfDay) && name.compare(own, Qt::CaseInsensitive) > 0)
            titles.append(titleOfRaceFolder(name));
    return titles;
}

int numberInSeries(const QString& raceFolder)
{
    return 1 + int(earlierRaces(raceFolder).size());
}

bool wasClassified(const QString& raceFolder)
{
    return platform::exists(platform::joined(raceFolder, files::classifiedFinish));
}

std::optional<RegistreCursa> recordIn(const QString& raceFolder)
{
    const auto bytes = platform::readBytes(platform::joined(raceFolder, files::raceRecord));
    return bytes && bytes->size() >= RegistreCursa::length ? std::optional(RegistreCursa::read(*bytes)) : std::nullopt;
}

void noteFolderAround(const QString& raceFolder, const QString& around)
{
    const QString file = platform::joined(raceFolder, files::seriesOfRace);
    if (platform::exists(file))
        platform::writeLines(file, {around});
}

}
