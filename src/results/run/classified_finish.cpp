#include "results/run/classified_finish.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/ranking/passes.h"
#include "racedata/ranking/special.h"

#include <QCryptographicHash>

namespace results {

namespace {

constexpr auto checksumName = "arribadaClassificada.dat";

/// Of the passes, and of those who came in: entries and withdrawals that are handed on move nobody's place.
QString checksumOfFinish(const common::Race& race)
{
    QStringList columns
        = {"retirat", "arribada", "temps", "tempsTotal", "centesimesTotals", "voltes", "numCursa", "puntsAdicionals"};
    // A stage gives no points, and learns every later change of its riders' entries.
    if (!race.record().isStageRace())
        columns += {"categoria", "copa", "club"};
    QCryptographicHash checksum(QCryptographicHash::Sha1);
    race.database().each(
        "SELECT " + columns.join("||';'||") + "||'/' FROM master WHERE retirat IN ('','F') ORDER BY id", {},
        [&](const platform::Row& row) { checksum.addData(row.text(0).toUtf8()); });
    for (const racedata::PassColumns& passes : racedata::passColumns)
        for (const auto& pass : racedata::passesOf(race.record(), passes.kind))
            checksum.addData(platform::readBytes(race.file(pass.fileName())).value_or(QByteArray()));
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
