#include "shell/race_folders.h"

#include "common/office/print_folder.h"
#include "common/race/race_folder.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "common/values/dates.h"
#include "platform/failure.h"
#include "platform/files/drives.h"
#include "platform/files/files.h"
#include "platform/files/leftovers.h"
#include "platform/files/paths.h"
#include "platform/text/codepage.h"
#include "racedata/entries/rider_counts.h"
#include "racedata/entries/withdrawals.h"
#include "results/scoring/race_of_series.h"
#include "shell/race_creation.h"
#include "shell/series.h"
#include "shell/texts.h"

namespace shell {

using common::Race;
using common::RegistreCursa;
using platform::joined;

namespace {

void tellRaces(const QString& series)
{
    for (const QString& race : platform::folderNames(series))
        common::noteFolderAround(joined(series, race), series);
}

/// Moves the series with all that names its folder, or leaves it where it was. `store` is what
/// goes with it.
void moveSeries(
    const common::Installation& installation, const QString& from, const QString& to,
    const std::function<void()>& store = [] {})
{
    platform::move(from, to);
    try {
        tellRaces(to);
        store();
    } catch (...) {
        platform::move(to, from);
        tellRaces(from);
        throw;
    }
    common::PrintFolder(installation).follow(from, to);
}

struct Move {
    QString from;
    QString to;
};

/// The other series of the list that get another number without this one.
std::vector<Move> numberedAnew(const QString& deletedSeries)
{
    const QString list = platform::folderOf(deletedSeries);
    std::vector<Move> moves;
    int number = 0;
    for (const QString& name : platform::folderNames(list)) {
        if (!isNumbered(name) || joined(list, name) == deletedSeries)
            continue;
        const QString newName = seriesFolderName(number++, nameOfSeries(name));
        if (newName != name)
            moves.push_back({joined(list, name), joined(list, newName)});
    }
    return moves;
}

/// What a race leaves beside its folder for the teams of the season, who would go on scoring in it.
QStringList teamFilesOf(const QString& raceFolder)
{
    const QString name = platform::nameOf(raceFolder);
    const QString title = common::titleOfRaceFolder(name).left(titleWidth).trimmed();
    const QString file = "Equips_" + common::dayOfRaceFolder(name).toString("MM-dd-yy") + u'_' + title + ".txt";
    const QString around = platform::folderOf(raceFolder);
    return {joined(around, file), joined(around, "Inscrits_" + file)};
}

/// Whoever left the last stage that was ridden is in the race again once that is gone. Until one has been ridden nobody
/// can have left at all.
void startWithoutStage(const common::Installation& installation, const QString& stageRace, int gone)
{
    int first = 0; // whoever left in that stage or behind it is back
    for (int number = 1; const QString& name : common::raceFolderNames(stageRace)) {
        Race stage(installation, joined(stageRace, name));
        const bool isBehind = number++ >= gone;
        if (!racedata::anybodyHasArrived(stage)) {
            racedata::takeBackWhoHadLeft(stage, first);
            racedata::takePlaceInSeries(stage);
        } else if (isBehind) // without them
            return;
        else
            first = gone;
    }
    platform::Database standings(joined(stageRace, files::seriesDatabase));
    platform::Transaction transaction(standings);
    racedata::takeBackWhoHadLeft(transaction, first);
    transaction.commit();
}

void demandOwn(const Place& place, const QString& folder)
{
    if (platform::folderOf(folder) != place.folder)
        throw platform::Failure(text::notInList.with(platform::nameOf(folder)));
}

QString folderTitled(const Race& race, const QString& title)
{
    const QString name = platform::nameOf(race.folder());
    const auto date = common::parseDate(race.record().dataCursa);
    const QString newName = date ? common::raceFolderName(*date, title) : name.left(9) + title;
    demandTitle(title, newName);
    return joined(platform::folderOf(race.folder()), newName);
}

}

std::shared_ptr<Race> chooseRace(const common::Installation& installation, const Place& place, const QString& name)
{
    if (place.isInSeries()) {
        demandSeries(place.folder);
        nameSeries(place.folder, nameOfSeries(platform::nameOf(place.folder)));
    }
    const QString folder = joined(place.folder, name);
    for (const QString& interrupted : {place.folder, folder})
        platform::removeLeftovers(interrupted);
    auto race = std::make_shared<Race>(installation, folder);
    race->showAsOpen();
    const auto takePlace = [&](RegistreCursa& record) {
        record.titolCursa = common::titleOfRaceFolder(name).left(titleWidth).trimmed();
        // A computer that broke down may have moved the folder and not yet stored its new day.
        if (const QDate day = common::dayOfRaceFolder(name); day.isValid())
            record.dataCursa = common::storedDate(day);
        record.setCompetition(place.competition(installation));
        record.nomCarpetaLlista = place.nomCarpetaLlista();
        // Two computers may know the folder by other drives.
        if (platform::onDrive(folder, record.camiCursa) != folder)
            record.camiCursa = folder;
    };
    results::joinSeries(*race);
    RegistreCursa placed = race->record();
    takePlace(placed);
    if (placed != race->record())
        race->changeRecord(takePlace);
    return race;
}

void announceRace(const Race& race)
{
    platform::writeLines(joined(race.installation().folders().lectures, "xipsAMB\\DadesCursa.txt"),
        {race.folder(), race.record().titolCursa.leftJustified(titleWidth)});
}

void renameRace(Race& race, const QString& title)
{
    const QString stored = title.trimmed();
    const QString before = race.folder(), after = folderTitled(race, stored);
    if (after == before)
        return;

    const auto move = [&race](const QString& from, const QString& to) {
        race.letGoWhile([&] {
            platform::move(from, to);
            return to;
        });
    };
    move(before, after);
    try {
        race.changeRecord([&](RegistreCursa& record) { record.titolCursa = stored; });
    } catch (...) {
        move(after, before);
        throw;
    }
    const common::PrintFolder printFolder(race.installation());
    printFolder.follow(before, after);
    printFolder.forget(after);
    if (race.record().isInSeries())
        racedata::takePlaceInSeries(race);
}

int numberTitled(const Race& race, const QString& title)
{
    const QString after = folderTitled(race, title.trimmed());
    const bool countsItself = race.folder().compare(after, Qt::CaseInsensitive) < 0;
    return common::numberInSeries(after) - countsItself;
}

bool isOpenElsewhere(const QString& folder, Race* openHere)
{
    const auto isOpen = [&](const QString& race) {
        return openHere && openHere->folder().compare(race, Qt::CaseInsensitive) == 0
            ? openHere->isOpenElsewhere()
            : platform::Presence(race).isShared();
    };
    return isOpen(folder) || std::ranges::any_of(platform::folderNames(folder), [&](const QString& name) {
        return isOpen(joined(folder, name));
    });
}

bool renumbersWhatIsOpenElsewhere(const QString& deletedSeries)
{
    return std::ranges::any_of(
        numberedAnew(deletedSeries), [](const Move& series) { return isOpenElsewhere(series.from, nullptr); });
}

void deleteRace(const common::Installation& installation, const Place& place, const QString& folder)
{
    demandOwn(place, folder);
    if (!platform::exists(joined(folder, files::raceRecord)))
        throw platform::Failure(text::noRaceInFolder.with(platform::nameOf(folder)));
    const bool wasRidden
        = place.isInSeries() && place.list == List::voltes && racedata::hasBeenRidden(Race(installation, folder));
    const int number = common::numberInSeries(folder);
    platform::removeFolder(folder);
    common::PrintFolder(installation).forget(folder);
    for (const QString& file : teamFilesOf(folder))
        platform::removeFile(file);
    if (wasRidden)
        try {
            startWithoutStage(installation, place.folder, number);
        } catch (const platform::Failure& failure) {
            throw platform::Failure(text::stageIsDeletedAlone.with(failure.message()));
        }
}

QString renameSeries(const common::Installation& installation, const QString& folder, const QString& title)
{
    const QString stored = platform::withoutApostrophes(title.trimmed());
    const QString name = platform::nameOf(folder);
    const QString newName = name.left(4) + stored;
    demandTitle(stored, newName);
    if (newName == name)
        return folder;

    const QString after = joined(platform::folderOf(folder), newName);
    demandSeries(folder);
    moveSeries(installation, folder, after, [&] { nameSeries(after, stored); });
    common::PrintFolder(installation).forget(after);
    return after;
}

void deleteSeries(const common::Installation& installation, const Place& place, const QString& folder)
{
    demandOwn(place, folder);
    demandSeries(folder);
    platform::removeFolder(folder);
    common::PrintFolder(installation).forget(folder);
    for (const Move& series : numberedAnew(folder))
        moveSeries(installation, series.from, series.to);
}

}
