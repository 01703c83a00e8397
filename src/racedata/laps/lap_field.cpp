#include "racedata/laps/lap_field.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "racedata/laps/lap_setup.h"

#include <QCryptographicHash>

namespace racedata {

namespace {

const QString checksumName = "voltesCronometrades.dat";

QString checksumOfField(const common::Race& race, const PassedInLaps& passed)
{
    const QString offset = haveOwnStarts(race) ? "||ltrim(difTemps,'0:')" : "";
    QCryptographicHash checksum(QCryptographicHash::Sha1);
    race.database().each("SELECT dorsal,id||';'||dorsal||';'||categoria||';'||numCursa||';'||replace(copa,'*','')||'/'"
            + offset + ",nTransponder FROM " + tables::riders + " ORDER BY id",
        {}, [&](const platform::Row& row) {
            if (passed.bibs.contains(row.number(0)) || passed.chips.contains(row.text(2)))
                checksum.addData(row.text(1).toUtf8());
        });
    checksum.addData(platform::readBytes(ownLapSetup(race)).value_or(QByteArray()));
    if (!usesLapSetup(race)) // its record has the laps
        for (const common::Grup& group : race.record().grups)
            checksum.addData(QByteArray::number(group.voltes) + ';');
    return QString::fromLatin1(checksum.result().toHex());
}

}

void noteFieldOfLaps(const common::Race& race, const LapsRiddenOn& riddenOn)
{
    QStringList lines = {checksumOfField(race, PassedInLaps::of(race.folder()))};
    for (const auto& [set, ridden] : riddenOn)
        lines.append(QString("%1,%2").arg(set).arg(ridden));
    platform::writeLines(race.file(checksumName), lines);
}

bool isTimedByLaps(const common::Race& race)
{
    return platform::exists(race.file(checksumName));
}

bool hasFieldOfLapsChanged(const common::Race& race)
{
    return isTimedByLaps(race) && hasFieldOfLapsChanged(race, PassedInLaps::of(race.folder()));
}

bool hasFieldOfLapsChanged(const common::Race& race, const PassedInLaps& passed)
{
    const auto kept = platform::readLines(race.file(checksumName));
    return kept && kept->value(0) != checksumOfField(race, passed);
}

void forgetFieldOfLaps(platform::Transaction& transaction, const common::Race& race)
{
    auto kept = platform::readLines(race.file(checksumName));
    if (!kept || kept->isEmpty())
        return;
    platform::changeTogether(transaction, {checksumName});
    kept->first().clear();
    platform::writeLines(race.file(checksumName), *kept);
}

LapsRiddenOn lapsRiddenOn(const common::Race& race)
{
    LapsRiddenOn riddenOn;
    for (const QString& line : platform::linesIn(race.file(checksumName)).mid(1))
        riddenOn[line.section(u',', 0, 0).toInt()] = line.section(u',', 1).toInt();
    return riddenOn;
}

}
