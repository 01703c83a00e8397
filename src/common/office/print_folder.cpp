#include "common/office/print_folder.h"

#include "common/stored_names.h"
#include "platform/files/drives.h"
#include "platform/files/files.h"
#include "platform/files/own_files.h"
#include "platform/files/paths.h"

#include <QDateTime>
#include <QFileInfo>

namespace common {

using platform::joined;

namespace {

const QString computedMark = QStringLiteral("SI");
const QString underWayMark = QStringLiteral("A MITGES");

/// A PDF has been printed, and a document is made to be worked on.
bool isOfTheOperator(const QString& report)
{
    return report.endsWith(u".pdf", Qt::CaseInsensitive)
        || (report.endsWith(u".rtf", Qt::CaseInsensitive)
            && !platform::readBytes(report).value_or(QByteArray()).contains(untouchedDocument));
}

/// The last standings of the race that is left may still have to be uploaded.
bool isFreshLivePage(const QString& report)
{
    const QString name = platform::nameOf(report);
    return (name == files::livePage || name == files::liveGeneralPage)
        && QFileInfo(platform::realPath(report)).lastModified() > QDateTime::currentDateTime().addDays(-1);
}

bool isIn(const QString& race, const QString& folder)
{
    return race.compare(folder, Qt::CaseInsensitive) == 0 || race.startsWith(folder + u'\\', Qt::CaseInsensitive);
}

/// The number of the last race that counts in the standings, while they are up to date. It goes where the series goes.
QString countedRacesOf(const QString& series)
{
    return joined(series, "clasChall.txt");
}

}

PrintFolder::PrintFolder(const Installation& installation)
    : folder_(installation.folders().impresio)
    , raceFile_(joined(installation.folders().programa, "clas.txt"))
    , standingsFile_(joined(installation.folders().programa, "clasChall.txt"))
    , livePageFile_(joined(installation.folders().programa, files::raceOfLivePage))
{
}

/// Another computer may know the drive by another letter.
QString PrintFolder::onThisDrive(const QString& path) const
{
    return platform::onDrive(folder_, path);
}

QString PrintFolder::race() const
{
    return onThisDrive(platform::linesIn(raceFile_).value(0));
}

bool PrintFolder::isOf(const QString& race) const
{
    return race.compare(this->race(), Qt::CaseInsensitive) == 0;
}

/// The mark, the folder of the series, and the number of the last race that counts.
QStringList PrintFolder::standings() const
{
    QStringList lines = platform::linesIn(standingsFile_);
    if (lines.size() > 1)
        lines[1] = onThisDrive(lines[1]);
    return lines;
}

int PrintFolder::lastInStandings(const QString& series) const
{
    const QStringList lines = standings();
    return series.compare(lines.value(1), Qt::CaseInsensitive) == 0 ? lines.value(2).toInt() : 0;
}

QStringList PrintFolder::reports() const
{
    QStringList reports = platform::ownFiles(folder_);
    reports.removeIf(isOfTheOperator);
    return reports;
}

void PrintFolder::clearUnlessOf(const QString& race) const
{
    if (isOf(race))
        return;
    QStringList kept;
    for (const QString& report : reports())
        isFreshLivePage(report) ? kept.append(report) : platform::removeFile(report);
    platform::beginOwnFiles(folder_);
    for (const QString& report : kept)
        platform::noteOwnFile(platform::realPath(report));
    platform::removeFile(raceFile_);
    const QString series = platform::folderOf(race);
    if (const QStringList counted = platform::linesIn(countedRacesOf(series)); !counted.isEmpty())
        platform::writeLines(standingsFile_, {underWayMark, series, counted.first()});
    else
        markReportsUnderWay();
}

void PrintFolder::markAsOf(const QString& race) const
{
    platform::writeLines(raceFile_, {race});
}

void PrintFolder::markOutdated() const
{
    platform::writeLines(raceFile_, {""});
}

void PrintFolder::markStandings(const QString& series, int lastRace) const
{
    platform::writeLines(standingsFile_, {computedMark, series, QString::number(lastRace)});
    platform::writeLines(countedRacesOf(series), {QString::number(lastRace)});
}

void PrintFolder::markStandingsOutdated(const QString& series) const
{
    forgetStandings(series);
    if (QFileInfo(platform::realPath(series)).isWritable()) // else none of its races changes either
        platform::removeFile(countedRacesOf(series));
}

void PrintFolder::forgetStandings(const QString& series) const
{
    if (lastInStandings(series) > 0)
        platform::writeLines(standingsFile_, {"NO"});
}

void PrintFolder::markReportsUnderWay() const
{
    if (const QStringList lines = standings(); lines.size() > 1)
        platform::writeLines(standingsFile_, QStringList(underWayMark) + lines.mid(1));
}

bool PrintFolder::areReportsUnderWay() const
{
    return standings().value(0) == underWayMark;
}

void PrintFolder::markReportsMade() const
{
    if (areReportsUnderWay())
        platform::writeLines(standingsFile_, QStringList(computedMark) + standings().mid(1));
}

void PrintFolder::follow(const QString& from, const QString& to) const
{
    for (const QString& file : {raceFile_, livePageFile_})
        if (const QString race = onThisDrive(platform::linesIn(file).value(0)); isIn(race, from))
            platform::writeLines(file, {to + race.mid(from.size())});
    if (lastInStandings(from) > 0)
        platform::writeLines(standingsFile_, {standings().value(0), to, standings().value(2)});
}

void PrintFolder::forget(const QString& folder) const
{
    if (isIn(race(), folder))
        markOutdated();
    forgetStandings(folder);
    markStandingsOutdated(platform::folderOf(folder));
}

PrintFolder::Content PrintFolder::content() const
{
    Content content;
    for (const QString& path : reports() + QStringList{raceFile_, standingsFile_, countedRacesOf(standings().value(1))})
        if (const auto bytes = platform::readBytes(path))
            content[path] = *bytes;
    return content;
}

void PrintFolder::putBack(const Content& content) const
{
    for (const QString& path : reports() + QStringList{raceFile_, standingsFile_})
        if (!content.contains(path))
            platform::removeFile(path);
    for (auto file = content.begin(); file != content.end(); ++file)
        platform::writeRenewable(file.key(), *file);
}

}
