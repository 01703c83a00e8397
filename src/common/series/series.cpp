#include "common/series/series.h"

#include "common/race/race.h"
#include "common/race/race_database.h"
#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "platform/failure.h"
#include "platform/files/paths.h"

namespace common {

Series::Series(const Installation& installation, const QString& folder)
    : installation_(installation)
    , folder_(folder)
    , record_(readSeriesRecord(folder))
    , database_(platform::joined(folder, files::seriesDatabase))
{
    bringUpToDate(database_);
}

Series Series::of(const Race& race)
{
    return {race.installation(), race.folderAround()};
}

QString Series::file(const QString& name) const
{
    return platform::joined(folder_, name);
}

void Series::changeRecord(const std::function<void(RegistreChallenge&)>& change)
{
    changeSeriesRecord(folder_, change);
    record_ = readSeriesRecord(folder_);
}

QStringList Series::raceNames() const
{
    return raceFolderNames(folder_);
}

QString Series::raceFolder(int number) const
{
    const QString name = raceNames().value(number - 1);
    if (name.isEmpty())
        throw platform::Failure(text::noSuchRaceInSeries.with(number, platform::nameOf(folder_)));
    return file(name);
}

int Series::numberOf(const QString& raceFolder) const
{
    const QStringList names = raceNames();
    const auto own = std::ranges::find_if(names,
        [&](const QString& name) { return name.compare(platform::nameOf(raceFolder), Qt::CaseInsensitive) == 0; });
    return own == names.end() ? 0 : int(own - names.begin()) + 1;
}

bool Series::isAmong(const QString& list) const
{
    return platform::folderOf(folder_).compare(list, Qt::CaseInsensitive) == 0;
}

}
