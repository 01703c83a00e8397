#include "shell/homecoming.h"

#include "common/office/print_folder.h"
#include "platform/files/paths.h"
#include "results/scoring/race_of_series.h"
#include "shell/race_folders.h"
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

/// The series of this title, whatever its number; empty when there is none.
QString folderOfTitle(const QString& title, const Place& place)
{
    for (const QString& folder : platform::folderNames(place.folder))
        if (isNumbered(folder) && nameOfSeries(folder).compare(title, Qt::CaseInsensitive) == 0)
            return folder;
    return {};
}

/// Deleting a series gives the others new numbers. Two may have one title, as those of two years, so that only the
/// operator can say whether they are the same.
Homecoming homeOfSeries(const QString& name, const Place& place)
{
    const bool hasNumber = isNumbered(name);
    const QString known = folderOfTitle(hasNumber ? nameOfSeries(name) : name, place);
    if (hasNumber) {
        const QString home = platform::joined(place.folder, name);
        return {place, home, platform::exists(home) ? QString() : known};
    }
    // Some archives of stage races are named by the title alone.
    const int next = int(platform::folderNames(place.folder).size()) + 1;
    return {place, platform::joined(place.folder, known.isEmpty() ? seriesFolderName(next, name) : known)};
}

}

Homecoming homeOf(const common::Installation& installation, const common::RaceArchive& archive, const Place& shown)
{
    const bool joinsSeries = !archive.isSeries() && shown.isInSeries();
    const Place place = joinsSeries ? shown : Place::of(installation, listOf(installation.folders(), archive, shown));
    if (archive.isSeries())
        return homeOfSeries(archive.folderName(), place);
    const QString folder = platform::joined(place.folder, archive.folderName());
    return {
        .place = place, .folder = folder, .keepsScoring = results::lacksScoring(*archive.race(), folder, installation)};
}

bool bringHome(const common::Installation& installation, const common::RaceArchive& archive, const Homecoming& home,
    const QString& former, const platform::Reached& goOn)
{
    const auto furnish = [&](const QString& aside) {
        if (home.keepsScoring)
            results::keepScoring(home.folder, aside);
    };
    if (!archive.unpack(home.folder, former, goOn, furnish))
        return false;
    common::PrintFolder(installation).forget(home.folder);
    return true;
}

void settleIn(const common::Installation& installation, const Homecoming& home)
{
    chooseRace(installation, home.place, platform::nameOf(home.folder));
    common::noteAsUntouched(home.folder);
}

}
