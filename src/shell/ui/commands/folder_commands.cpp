#include "shell/ui/commands/folder_commands.h"

#include "common/race/race_folder.h"
#include "common/series/series_record.h"
#include "common/ui/move_race.h"
#include "platform/files/paths.h"
#include "shell/kept_files.h"
#include "shell/race_creation.h"
#include "shell/race_folders.h"
#include "shell/series.h"
#include "shell/texts.h"
#include "shell/ui/main/title_panel.h"
#include "shell/ui/tools/folder_manager.h"

namespace shell {

using platform::joined;

namespace {

const platform::Text& questionBeforeDeletingSeries(MainDesk& desk)
{
    const platform::Busy busy(&desk.frame()); // all races of the list are looked at
    const QString& series = desk.place().folder;
    if (isOpenElsewhere(series, desk.race()))
        return text::deletesWhatIsOpenElsewhere;
    if (renumbersWhatIsOpenElsewhere(series))
        return text::renumbersWhatIsOpenElsewhere;
    return text::estaOpcioBorraraLaChallengeSeleccionada;
}

/// The general goes from race to race in their order, and the afternoon mostly is created last.
bool mayStandInFront(MainDesk& desk, const QString& newRace)
{
    if (!desk.place().isInSeries())
        return true;
    const QStringList later = common::laterOnTheSameDay(joined(desk.place().folder, newRace));
    return later.isEmpty()
        || platform::confirms(
            &desk.frame(), text::racesOfADayGoByTitle, {}, text::racesOfADayGoByTitle.with(later.join(", ")));
}

/// A new title may let the race change places with others of its day.
bool mayChangeNumber(MainDesk& desk, const QString& title)
{
    const common::Race& race = *desk.race();
    const int now = common::numberInSeries(race.folder()), then = numberTitled(race, title);
    return !race.record().isInSeries() || then == now
        || platform::confirms(&desk.frame(), text::titleChangesOrder, {}, text::titleChangesOrder.with(then, now));
}

/// A series is set up with its first new race, whose own settings follow. Races from an archive may stand before it.
bool setsUpSeries(const Place& place)
{
    return place.isInSeries() && (entriesOf(place).size() == 1 || !common::readSeriesRecord(place.folder).isSetUp());
}

}

void askForNewEntry(MainDesk& desk)
{
    if (desk.place().ofSeries) {
        desk.askForTitle({
            .title = text::creacioDeNovesChallenges,
            .explanation = text::opcioCrearaVoltaChallengeNovaFinal,
            .longest = seriesTitleWidth,
            .accept =
                [&desk](const QString& title, QDate) {
                    const QString folder = createSeries(desk.installation(), desk.place(), title);
                    desk.endOfTitle();
                    desk.showPlace(desk.place().inside(platform::nameOf(folder)));
                },
        });
        return;
    }
    desk.askForTitle({
        .title = text::cursaNova,
        .explanation = text::opcioCrearaCursaNovaFinalExistents,
        .longest = titleWidth,
        .withDate = true,
        .accept =
            [&desk](const QString& title, QDate date) {
                if (!mayStandInFront(desk, common::raceFolderName(date, title)))
                    return;
                const QString folder = createRace(desk.installation(), desk.place(), title, date);
                desk.endOfTitle();
                desk.choose(platform::nameOf(folder));
                desk.begin(setsUpSeries(desk.place()) ? common::Job::challengeSettings : common::Job::raceData);
            },
    });
}

void askForRaceTitle(MainDesk& desk)
{
    desk.askForTitle({
        .title = text::canviaElTitolDeLaCursa,
        .explanation = text::opcioCanviaraTitolCursaDirectori,
        .longest = titleWidth,
        .preset = desk.race()->record().titolCursa,
        .accept =
            [&desk](const QString& title, QDate) {
                if (title == desk.race()->record().titolCursa)
                    return desk.endOfTitle();
                if (!mayChangeNumber(desk, title) || !common::mayMove(&desk.frame(), desk.race()->isOpenElsewhere()))
                    return;
                renameRace(*desk.race(), title);
                desk.endOfTitle();
                desk.frame().attempt([&desk] { announceRace(*desk.race()); });
            },
    });
}

void askForSeriesTitle(MainDesk& desk)
{
    desk.askForTitle({
        .title = text::canviaElTitolDeLaChallenge,
        .explanation = text::opcioCanviaraTitolChallengeDirectori,
        .longest = seriesTitleWidth,
        .preset = nameOfSeries(platform::nameOf(desk.place().folder)),
        .accept =
            [&desk](const QString& title, QDate) {
                if (!common::mayMove(&desk.frame(), isOpenElsewhere(desk.place().folder, desk.race())))
                    return;
                QString folder;
                const auto rename = [&] { folder = renameSeries(desk.installation(), desk.place().folder, title); };
                if (desk.race())
                    desk.race()->letGoWhile([&] {
                        rename();
                        return joined(folder, platform::nameOf(desk.race()->folder()));
                    });
                else
                    rename();
                desk.followSeries(folder);
                desk.endOfTitle();
                if (desk.race())
                    desk.frame().attempt([&desk] { announceRace(*desk.race()); });
            },
    });
}

void deleteChosenRace(MainDesk& desk)
{
    const platform::Text& question = desk.race()->isOpenElsewhere() ? text::deletesWhatIsOpenElsewhere
                                                                    : text::aquestaOpcioBorraraLaCursaSeleccionada;
    if (!platform::confirmsLoss(
            &desk.frame(), question, text::borrarTascor, question + desk.race()->record().titolCursa))
        return;
    desk.frame().attempt([&] {
        const platform::Busy busy(&desk.frame());
        const QString folder = desk.race()->folder();
        desk.closeRace();
        deleteRace(desk.installation(), desk.place(), folder);
    });
    desk.refreshList();
}

void deleteChosenSeries(MainDesk& desk)
{
    const QString folder = desk.place().folder;
    const platform::Text& question = questionBeforeDeletingSeries(desk);
    if (!platform::confirmsLoss(
            &desk.frame(), question, text::borrarChallenges, question + nameOfSeries(platform::nameOf(folder))))
        return;
    desk.showPlace(Place::of(desk.installation(), desk.place().list));
    desk.frame().attempt([&] {
        const platform::Busy busy(&desk.frame());
        deleteSeries(desk.installation(), desk.place(), folder);
    });
    desk.refreshList();
}

void emptyCopiesFolder(MainDesk& desk)
{
    const QString& folder = desk.installation().folders().copies;
    const QStringList names = platform::fileNames(folder);
    if (names.isEmpty() || askToEmpty(desk.frame(), folder))
        desk.frame().report(text::filesRemoved.with(folder, int(names.size())));
}

void emptyTransferFolder(MainDesk& desk)
{
    const QString& folder = desk.installation().folders().transferencia;
    const QStringList names = platform::fileNames(folder, "*.dat") + platform::fileNames(folder, "*.txt");
    withEach(names, [&](const QString& name) { platform::removeFile(joined(folder, name)); });
    desk.frame().report(text::filesRemoved.with(folder, int(names.size())));
}

}
