#include "results/run/classified_finish.h"

#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/ranking/bonuses.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/special.h"
#include "results/run/run_work.h"

#include <QCryptographicHash>

namespace results {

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

/// The seconds that finish and passes give by the settings of today. Other settings may give the same.
void addBonuses(QCryptographicHash& checksum, const common::Race& race, const common::RegistreChallenge& series)
{
    static const auto columns = racedata::columnsNamed<racedata::Rider>(
        {"dorsal", "retirat", "arribada", "temps", "centesimes", "categoria", "numCursa"});
    auto riders = racedata::readRows<racedata::Rider>(race.database(), tables::riders, columns, "ORDER BY id");
    racedata::posaBonificacions(
        riders, racedata::racesToClassify(race), race.record(), race.kind(), series, race.folder());
    for (const racedata::Rider& rider : riders)
        checksum.addData(rider.bonifTemps.toUtf8());
}

void addRegularity(
    QCryptographicHash& checksum, const common::RegistreCursa& record, const common::RegistreChallenge& series)
{
    if (const auto scale = regularityScale(record, series))
        checksum.addData(QString("%1;%2;%3")
                             .arg(scale->text())
                             .arg(series.metesARegularitat)
                             .arg(series.muntanyaARegularitat)
                             .toUtf8());
}

/// Of the passes, and of those who came in: entries and withdrawals that are handed on move nobody's place.
QString checksumOfFinish(const common::Race& race)
{
    QStringList columns
        = {"retirat", "arribada", "temps", "tempsTotal", "centesimesTotals", "voltes", "numCursa", "puntsAdicionals"};
    // A stage gives no points, and learns every later change of its riders' entries.
    if (!race.record().isStageRace())
        columns += {"categoria", "copa", "club"};
    // Elsewhere the series adds them itself.
    if (racedata::countsBonuses(race))
        columns += {"bonifTemps", "penalTemps"};
    const common::RegistreChallenge series = common::readSeriesRecord(race.folderAround());
    QCryptographicHash checksum(QCryptographicHash::Sha1);
    race.database().each(
        "SELECT " + columns.join("||';'||") + "||'/' FROM master WHERE retirat IN ('','F') ORDER BY id", {},
        [&](const platform::Row& row) { checksum.addData(row.text(0).toUtf8()); });
    for (const racedata::PassColumns& passes : racedata::passColumns)
        for (const auto& pass : racedata::passesOf(race.record(), passes.kind))
            if (const auto order = platform::readBytes(race.file(pass.fileName()))) {
                checksum.addData(*order);
                checksum.addData(series.desempatPassos.toUtf8()); // how many places are counted
            }
    addRegularity(checksum, race.record(), series);
    if (isScoredByOperator(race))
        addScoring(checksum, race, series);
    else
        addBonuses(checksum, race, series);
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
    return kept && kept->value(0) != checksumOfFinish(race);
}

}
