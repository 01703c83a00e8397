#include "platform/paths.h"
#include "shell/race_creation.h"
#include "shell/race_folders.h"
#include "shell/series.h"
#include "shell/texts.h"
#include "shell/ui/inici.h"
#include "shell/ui/list_panel.h"
#include "shell/ui/title_panel.h"

#include <QMenuBar>
#include <QStackedWidget>
#include <QTabBar>

/// The main window's commands on the folders of races and series: new, renamed, deleted.
namespace shell {

using common::Job;
using platform::joined;

void Inici::askForTitle(TitleQuestion question)
{
    say({});
    for (QWidget* other : std::initializer_list<QWidget*>{menuBar(), tabs_, list_})
        other->setEnabled(false);
    right_->setCurrentWidget(titlePanel_);
    titlePanel_->ask(std::move(question));
}

void Inici::endOfTitle()
{
    say({});
    for (QWidget* other : std::initializer_list<QWidget*>{menuBar(), tabs_, list_})
        other->setEnabled(true);
    if (race_)
        showRace();
    else
        closeRace();
    list_->takeKeys();
}

void Inici::askForNewEntry()
{
    if (place_.ofSeries) {
        askForTitle({
            .title = text::creacioDeNovesChallenges,
            .explanation = text::opcioCrearaVoltaChallengeNovaFinal,
            .accept =
                [this](const QString& title, QDate) {
                    const QString folder = createSeries(installation_, place_, title);
                    endOfTitle();
                    showPlace(place_.inside(platform::nameOf(folder)));
                },
        });
        return;
    }
    askForTitle({
        .title = text::cursaNova,
        .explanation = text::opcioCrearaCursaNovaFinalExistents,
        .withDate = true,
        .accept =
            [this](const QString& title, QDate date) {
                const QString folder = createRace(installation_, place_, title, date);
                endOfTitle();
                choose(platform::nameOf(folder));
                begin(Job::raceData);
            },
    });
}

void Inici::askForRaceTitle()
{
    askForTitle({
        .title = text::canviaElTitolDeLaCursa,
        .explanation = text::opcioCanviaraTitolCursaDirectori,
        .preset = race_->record().titolCursa,
        .accept =
            [this](const QString& title, QDate) {
                renameRace(*race_, title);
                endOfTitle();
                attempt([this] { announceRace(*race_); });
            },
    });
}

void Inici::askForSeriesTitle()
{
    askForTitle({
        .title = text::canviaElTitolDeLaChallenge,
        .explanation = text::opcioCanviaraTitolChallengeDirectori,
        .preset = nameOfSeries(platform::nameOf(place_.folder)),
        .accept =
            [this](const QString& title, QDate) {
                Place renamed = place_;
                const auto rename = [&] { renamed.folder = renameSeries(installation_, place_.folder, title); };
                if (race_)
                    race_->letGoWhile([&] {
                        rename();
                        return joined(renamed.folder, platform::nameOf(race_->folder()));
                    });
                else
                    rename();
                place_ = renamed;
                path_->setText(place_.folder);
                endOfTitle();
                refreshList();
            },
    });
}

void Inici::deleteChosenRace()
{
    const platform::Question question = {
        .text = text::aquestaOpcioBorraraLaCursaSeleccionada,
        .shown = text::aquestaOpcioBorraraLaCursaSeleccionada + race_->record().titolCursa,
        .title = text::borrarTascor,
        .answers = {platform::Answer::ok, platform::Answer::cancel},
    };
    if (!platform::agrees(this, question))
        return;
    attempt([this] {
        const platform::Busy busy(this);
        const QString folder = race_->folder();
        closeRace();
        deleteRace(place_, folder);
    });
    refreshList();
    switchMenus();
}

void Inici::deleteChosenSeries()
{
    const QString folder = place_.folder;
    const platform::Question question = {
        .text = text::estaOpcioBorraraLaChallengeSeleccionada,
        .shown = text::estaOpcioBorraraLaChallengeSeleccionada + nameOfSeries(platform::nameOf(folder)),
        .title = text::borrarChallenges,
        .answers = {platform::Answer::ok, platform::Answer::cancel},
    };
    if (!platform::agrees(this, question))
        return;
    showPlace(Place::of(installation_, place_.list));
    attempt([&] {
        const platform::Busy busy(this);
        deleteSeries(installation_, place_, folder);
    });
    refreshList();
}

void Inici::emptyTransferFolder()
{
    const QString folder = installation_.folders().transferencia;
    for (const char* const pattern : {"*.dat", "*.txt"})
        for (const QString& name : platform::fileNames(folder, pattern))
            platform::removeFile(joined(folder, name));
}

}
