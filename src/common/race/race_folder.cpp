#include "common/race/race_folder.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"

#include <QLocale>
#include <QStringList>

namespace common {

namespace {

constexpr int lengthOfDay = 9; ///< "26-04-19 "

}

QString raceFolderName(QDate date, const QString& title)
{
    return date.toString("yy-MM-dd ") + title.trimmed();
}

QString titleOfRaceFolder(const QString& name)
{
    return name.mid(lengthOfDay);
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

std::optional<QDate> parseDate(const QString& text)
{
    const QStringList parts = QString(text.trimmed()).replace(u'-', u'/').replace(u'.', u'/').split(u'/');
    if (parts.size() != 3)
        return {};
    const auto day = platform::parseWhole(parts[0]);
    const auto month = platform::parseWhole(parts[1]);
    const auto year = platform::parseWhole(parts[2]);
    if (!day || !month || !year)
        return {};
    const QDate date(*year < 100 ? 2000 + *year : *year, *month, *day);
    return date.isValid() && date.year() / 100 == 20 ? std::optional(date) : std::nullopt;
}

std::optional<QDate> parseForeignDate(QString text)
{
    text.replace(u'-', u'/');
    for (const char* form : {"d/M/yyyy", "yyyy/M/d"})
        if (const QDate date = QDate::fromString(text, form); date.isValid())
            return date;
    return parseDate(text); // of two figures for the year
}

QString storedDate(QDate date)
{
    return date.toString("dd/MM/yy");
}

QString dayText(QDate day)
{
    const QLocale locale;
    QString name = locale.dayName(day.dayOfWeek());
    name[0] = name[0].toUpper();
    return QString("%1 - %2 - %3 - %4")
        .arg(name, day.toString("dd"), locale.standaloneMonthName(day.month()), day.toString("yyyy"));
}

}
