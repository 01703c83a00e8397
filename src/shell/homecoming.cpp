#include "shell/homecoming.h"

#include "platform/files/paths.h"
#include "shell/series.h"

#include <algorithm>

namespace shell {

namespace {

/// The list that the race was in on its own computer.
bool wasIn(const common::RaceArchive& archive, const QString& listFolder)
{
    return archive.race()
        && archive.race()->nomCarpetaLlista.compare(platform::nameOf(listFolder), Qt::CaseInsensitive) == 0;
}

List listOf(const common::Folders& folders, const common::RaceArchive& archive, const Place& shown)
{
    if (!archive.isSeries())
        return wasIn(archive, folders.pista) ? List::pista : List::curses;
    if (!archive.race())
        return shown.list == List::voltes ? List::voltes : List::challenges;
    if (archive.race()->isStageRace())
        return List::voltes;
    return wasIn(archive, folders.challengePista) ? List::challengesPista : List::challenges;
}

/// Some archives of stage races are named by the title alone: they get the number of the one that is there, or the
/// next.
QString numbered(const QString& name, const Place& place)
{
    if (isNumbered(name))
        return name;
    const QStringList there = platform::folderNames(place.folder);
    const auto known = std::find_if(there.begin(), there.end(), [&](const QString& folder) {
        return isNumbered(folder) && nameOfSeries(folder).compare(name, Qt::CaseInsensitive) == 0;
    });
    return known == there.end() ? seriesFolderName(int(there.size()) + 1, name) : *known;
}

}

Homecoming homeOf(const common::Installation& installation, const common::RaceArchive& archive, const Place& shown)
{
    if (!archive.isSeries() && shown.isInSeries())
        return {shown, platform::joined(shown.folder, archive.folderName())};
    const Place place = Place::of(installation, listOf(installation.folders(), archive, shown));
    const QString name = archive.isSeries() ? numbered(archive.folderName(), place) : archive.folderName();
    return {place, platform::joined(place.folder, name)};
}

}
