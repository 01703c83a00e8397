#include "common/series/series_record.h"

#include "common/race/race.h"
#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/record.h"

namespace common {

namespace {

QString pathIn(const QString& folder)
{
    return platform::joined(folder, files::seriesRecord);
}

QByteArray bytesIn(const QString& folder)
{
    const QByteArray bytes = platform::readBytes(pathIn(folder)).value_or(QByteArray());
    if (bytes.isEmpty())
        return RegistreChallenge::empty();
    platform::record::demandLength(pathIn(folder), bytes, RegistreChallenge::length);
    return bytes;
}

}

RegistreChallenge readSeriesRecord(const QString& folder)
{
    return RegistreChallenge::read(bytesIn(folder));
}

void changeSeriesRecord(const QString& folder, const std::function<void(RegistreChallenge&)>& change)
{
    const QByteArray before = bytesIn(folder);
    RegistreChallenge record = RegistreChallenge::read(before);
    change(record);
    const QByteArray after = record.writtenInto(before);
    if (after != before)
        platform::writeBytes(pathIn(folder), after);
}

SeriesRules SeriesRules::read(const QString& folder)
{
    SeriesRules rules{readSeriesRecord(folder), {}};
    for (const QString& pattern :
        {QString("*.pts"), QString("*.prm"), files::prizeList, files::categorySelection, files::groupSelection})
        for (const QString& name : platform::fileNames(folder, pattern))
            rules.files[name] = platform::readBytes(platform::joined(folder, name)).value_or(QByteArray());
    if (platform::fileNames(folder, "*.prm").isEmpty())
        rules.files.erase(files::prizeList); // which is made as soon as somebody looks at the prizes
    return rules;
}

bool isOfSeriesByTime(const Race& race)
{
    const RegistreCursa& record = race.record();
    return record.isStageRace() || (record.isChallenge() && readSeriesRecord(race.folderAround()).isByTime());
}

}
