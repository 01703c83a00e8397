#include "results/run/classified_finish.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/ranking/special.h"
#include "results/run/classification_run.h"

#include <QCryptographicHash>

#include <algorithm>

namespace results {

using racedata::Rider;

namespace {

constexpr auto checksumName = "arribadaClassificada.dat";

/// What a series by points says of who scores in its races, and what the places give there.
void addScoring(QCryptographicHash& checksum, const common::Race& race, const common::RegistreChallenge& series)
{
    QStringList settings = {series.repartiment, series.totsCorredors, series.perGeneral, series.perGrups,
        series.perCategories, series.perVoltes};
    for (const int choice : {series.puntsPerCategoria, series.puntuenInscrits})
        settings.append(QString::number(choice));
    checksum.addData(settings.join(u';').toUtf8());

    const RaceScoring scoring = RaceScoring::of(race);
    QStringList names = {scoring.riderScale + ".pts", scoring.teamScale + ".pts"};
    if (series.puntsPerCategoria == 1)
        for (const setup::CategoryEntry& group : scoring.groupScales)
            names.append(group.title + ".pts");
    if (series.scoresByGroups())
        names.append(files::groupSelection);
    if (series.scoresByCategories())
        names.append(files::categorySelection);
    for (const QString& name : names)
        checksum.addData(platform::readBytes(platform::joined(race.folderAround(), name)).value_or(QByteArray()));
}

QStringList passesWon(const Rider& rider)
{
    QStringList won;
    for (const racedata::PassColumns& columns : racedata::passColumns)
        if (rider.*columns.punts > 0)
            won << columns.code << QString::number(rider.*columns.punts) << rider.*columns.llocs
                << rider.*columns.ultimPas;
    return won;
}

QStringList finishOf(const Rider& rider)
{
    return {racedata::letterOf(rider.retirat), QString::number(rider.clasificacio), QString::number(rider.puntometro),
        QString::number(rider.voltes), rider.tempsTotal, QString::number(rider.centesimesTotals), rider.bonifTemps,
        QString::number(rider.puntsRegularitat), QString::number(rider.puntsAdicionals)};
}

/// Of what a classification would give today, so that bibs, arrival numbers and settings count only as far as they move
/// somebody. Entries and withdrawals that are handed on do not.
QString checksumOfFinish(const common::Race& race)
{
    const auto races = racedata::racesToClassify(race);
    QCryptographicHash checksum(QCryptographicHash::Sha1);
    for (const Rider& rider : ClassificationRun(race).forSeries(race.database())) {
        QStringList result = passesWon(rider);
        if (racedata::hasCrossedTheLine(rider.retirat)) {
            result += finishOf(rider);
            const auto own = std::ranges::find_if(races, [&](const auto& each) { return each.has(rider); });
            result.append(QString::number(own - races.begin()));
            // A stage gives no points, and learns every later change of its riders' entries.
            if (!race.record().isStageRace())
                result << rider.categoria << rider.copa << rider.club;
        }
        if (!result.isEmpty())
            checksum.addData((QString::number(rider.id) + u';' + result.join(u';') + u'/').toUtf8());
    }
    if (isScoredByOperator(race))
        addScoring(checksum, race, common::readSeriesRecord(race.folderAround()));
    return QString::fromLatin1(checksum.result().toHex());
}

}

void noteClassifiedFinish(const common::Race& race)
{
    if (!race.record().isInSeries())
        return;
    const QString file = race.file(checksumName);
    if (racedata::anybodyHasArrived(race))
        platform::writeLines(file, {checksumOfFinish(race), QString::number(race.record().numEtapa)});
    else
        platform::removeFile(file);
}

bool wasClassified(const QString& raceFolder)
{
    return platform::exists(platform::joined(raceFolder, checksumName));
}

int numberWhenClassified(const QString& raceFolder)
{
    const auto kept = platform::readLines(platform::joined(raceFolder, checksumName));
    return kept ? kept->value(1).toInt() : 0;
}

bool hasChangedSinceClassified(const common::Race& race)
{
    const auto kept = platform::readLines(race.file(checksumName));
    // With competition or popular riders chosen, the others have no places.
    return kept && (!race.record().competicio.isEmpty() || kept->value(0) != checksumOfFinish(race));
}

}
