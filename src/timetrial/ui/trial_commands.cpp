#include "timetrial/ui/trial_commands.h"

#include "printing/texts.h"
#include "printing/ui/send_listing.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "timetrial/reports/trial_reports.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/list_edits.h"
#include "timetrial/start/second_series.h"
#include "timetrial/start/start_data.h"
#include "timetrial/texts.h"
#include "timetrial/timing/recalculated_times.h"
#include "timetrial/ui/classification_panel.h"
#include "timetrial/ui/start/category_order_dialog.h"
#include "timetrial/ui/start/start_data_dialogs.h"
#include "timetrial/ui/start/start_dialogs.h"
#include "timetrial/ui/start/start_order_dialog.h"
#include "timetrial/ui/start/start_times_command.h"
#include "timetrial/ui/start/team_options_dialog.h"
#include "timetrial/ui/start_list_grid.h"
#include "timetrial/ui/timing/correction_dialog.h"
#include "timetrial/under_way.h"
#include "tools/texts.h"

namespace timetrial {

using platform::Command;
using platform::Window;

namespace {

platform::Reply<> displaying(Desk& desk)
{
    return {&desk.window, desk.display};
}

/// Without a remark the window keeps what it says.
platform::Reply<QString> remarking(Desk& desk)
{
    return {&desk.window, [&desk](const QString& remark) {
                if (!remark.isEmpty())
                    desk.window.say(remark);
            }};
}

void askForTeamOptions(Desk& desk)
{
    if (desk.trial.entersTeamRiders())
        Window::open(new TeamOptionsDialog(desk.trial, &desk.window));
}

void askForStartData(Desk& desk)
{
    if (!desk.trial.track() && !DadesCRI::read(desk.trial).horaPrimeraSortida)
        openStartData(&desk.window, desk.trial, displaying(desk), remarking(desk));
}

void makeStartOrder(Desk& desk)
{
    const auto made = [&desk](const QString& outcome, bool isWarning) {
        desk.timekeeper.leftOut().clear();
        reopen(desk);
        if (isWarning)
            desk.window.say(outcome);
        else if (!outcome.isEmpty())
            desk.window.report(outcome);
        if (!desk.trial.startList().empty())
            askForTeamOptions(desk);
    };
    Window::open(new StartOrderDialog(desk.trial, desk.startList.selected(), {&desk.window, made}, &desk.window));
}

void goOn(Desk& desk, const QString& remark)
{
    desk.display();
    desk.window.say(remark);
}

platform::Reply<QString> goingOn(Desk& desk)
{
    return {&desk.window, [&desk](const QString& remark) { goOn(desk, remark); }};
}

/// The selected rider stays selected, but the next time is not his.
void awaitOthers(Desk& desk)
{
    const Row rider = desk.startList.selected();
    const Row awaited = desk.timekeeper.awaited();
    // Who is alone on the track waits for his own time.
    if (!rider || !awaited || rider->id != awaited->id || desk.trial.track())
        return;
    desk.timekeeper.awaitDorsal(0);
    desk.display();
}

/// He may have been typed only for the command, and others cross while it asks something.
Command onSelected(
    Desk& desk, const QString& name, const platform::Text& caption, std::function<void(const Row& rider)> work)
{
    const auto run = [&desk, work = std::move(work)] {
        const Row rider = desk.startList.selected();
        awaitOthers(desk);
        work(rider);
    };
    return Command(name, caption, run).when([&desk] { return bool(desk.startList.selected()); });
}

void correctTimes(Desk& desk, const Row& before)
{
    const auto corrected = [&desk, before](const QString& remark) {
        goOn(desk, remark);
        const Row now = desk.trial.starting(before->dorsal);
        if (!now || !now->time(desk.trial.at()) || !desk.trial.isOfTeams())
            return;
        if (!before->time(desk.trial.at())) {
            desk.teamTimed(now);
        } else if (desk.timekeeper.dorsal() == 0) {
            desk.timekeeper.awaitDorsal(now->dorsal); // with Space its riders come next
            desk.display();
        }
    };
    Window::open(
        new CorrectionDialog(desk.trial, desk.timekeeper.clock(), before, {&desk.window, corrected}, &desk.window));
}

void paste(Desk& desk, const Row& target)
{
    const Row copied = desk.copied;
    const QString question = text::riderWillBeMovedTo.with(copied->dorsal, placeInStartList(desk.trial, target->id));
    if (!desk.keys.confirms(text::riderWillBeMovedTo, text::insertingRiders, question))
        return;
    const QString remark = moveInStartList(desk.trial, copied->id, target->id);
    desk.copied.reset();
    desk.window.say(remark);
}

Command reportMenu(Desk& desk, const QString& name, const QString& caption, printing::Output output)
{
    std::vector<Command> entries;
    for (const ReportEntry& entry : trialReports()) {
        if (!isOffered(entry.report, desk.trial))
            continue;
        if (entry.beginsGroup)
            entries.push_back(Command::separator());
        const auto send = [&desk, &entry, output] {
            const View shown = desk.classification.view();
            desk.classification.setView(viewFor(entry.report, shown));
            const auto mayGoOut = [&desk, &entry](QWidget* inFront) {
                const QStringList blank
                    = entry.report == TrialReport::startSheet ? dorsalsWithoutStart(desk.trial) : QStringList();
                return blank.isEmpty()
                    || platform::confirmsLoss(
                        inFront, text::printWithoutAllStarts, {}, text::printWithoutAllStarts.with(blank.join(", ")));
            };
            printing::sendListing(&desk.window, output, preparaInforme(desk.trial, entry, shown), {}, mayGoOut);
        };
        entries.push_back(
            Command(platform::indexed("sub" + name, int(entry.report)), entry.caption, send).when([&desk, &entry] {
                return canBeMade(entry.report, desk.trial);
            }));
    }
    return Command::menu(name, caption, entries);
}

}

std::vector<Command> seriesCommands(Desk& desk)
{
    const auto entered = [&desk] {
        reopen(desk);
        askForStartData(desk);
    };
    const auto first = [&desk, entered] {
        desk.trial.chooseSerie(1);
        entered();
    };
    const auto second = [&desk, entered] { openSecondSeries(&desk.window, desk.trial, {&desk.window, entered}); };
    const auto ofRun = [&desk](int serie, const Command& command) {
        return command.when([&desk] { return desk.trial.isDownhill(); }).ticked([&desk, serie] {
            return desk.trial.serieActual() == serie;
        });
    };
    return {ofRun(1, {"menu(0)", text::primeraSerieDeDescens, first}),
        ofRun(2, {"menu(1)", text::segonaSerieDeDescens, second})};
}

std::vector<Command> reportMenus(Desk& desk)
{
    const auto forStartClock = [&desk] {
        openStartClockFiles(&desk.window, desk.trial, {&desk.window, [&desk](const QString& drive) {
                                                           desk.window.report(text::startClockFilesWritten.with(drive));
                                                       }});
    };
    return {
        reportMenu(desk, "menuimprimir", text::imprimir, printing::Output::print),
        reportMenu(desk, "menueditar", text::edicio, printing::Output::edit),
        reportMenu(desk, "menuWord", text::passarAWord, printing::Output::document),
        Command::separator(),
        {"menu34", text::desarLlistaSortidaProgramaSortidesRavod, forStartClock},
    };
}

Command startOrderMenu(Desk& desk)
{
    Trial& trial = desk.trial;
    Window* window = &desk.window;
    const auto onTheRoad = [&trial] { return !trial.track(); };
    const auto mayBeOrderedByCategories = [&trial] {
        return !trial.track() && !trial.isOfTeams()
            && (trial.serieActual() != 2
                || SecondSeries::read(trial.race()).order == racedata::SecondRunOrder::winnerLast);
    };
    return Command::menu("menuOrdre", text::ordreDeSortida,
        {
            Command("Command3", text::dadesGeneralsDeSortida,
                [=, &desk] { openStartData(window, desk.trial, displaying(desk), remarking(desk)); })
                .when(onTheRoad),
            Command("Command1", text::ferSorteigNou, [&desk] { makeStartOrder(desk); }).when([&trial] {
                return trial.serieActual() != 2;
            }),
            Command("Command26", text::ordenaUnSorteigPerCategories,
                [=, &desk] { Window::open(new CategoryOrderDialog(desk.trial, remarking(desk), window)); })
                .when(mayBeOrderedByCategories),
            Command("submodif4(1)", text::canviarHoraDeSortida,
                [=, &desk] { openStartHour(window, desk.trial, displaying(desk), remarking(desk)); })
                .when(onTheRoad),
            startTimesCommand(desk),
            Command("teamOptions", text::opcionsPassarTempsGeneralIndividual,
                [=, &trial] { Window::open(new TeamOptionsDialog(trial, window)); })
                .shownWhen([&trial] { return trial.isOfTeams(); }),
        })
        .when([&trial] { return trial.puntControl() == 0; });
}

Command modifyMenu(Desk& desk)
{
    Trial& trial = desk.trial;
    Window* window = &desk.window;
    const auto atFinish = [&trial] { return trial.puntControl() == 0; };
    const auto isTimedHere = [&trial] { return !trial.track() || !trial.track()->hasOnlyStartOrder(); };
    const auto changeStarts = [=, &desk](int index, const platform::Text& caption, StartChangeKind kind) {
        return onSelected(desk, platform::indexed("submodif3", index), caption,
            [=, &desk](const Row& rider) { openStartChange(window, desk.trial, *rider, kind, goingOn(desk)); })
            .when(atFinish)
            .shownWhen([&desk] { return !desk.trial.track(); });
    };
    const auto recalculate = [=, &trial] {
        if (const QString remark = recalculaTemps(trial); remark.isEmpty())
            window->report(text::timesRecalculated);
        else
            window->say(remark);
    };
    return Command::menu("modif", text::modificar,
        {
            onSelected(desk, "submodif(1)", text::modificarTempsDelCorredor,
                [&desk](const Row& rider) { correctTimes(desk, rider); })
                .shownWhen(isTimedHere),
            onSelected(desk, "submodif2(1)", text::borrarCorredorEntrat,
                [&desk](const Row& rider) {
                    deleteArrival(desk.trial, *rider,
                        [&desk](const platform::Text& question, const QString& title, const QString& shown) {
                            return desk.keys.confirms(question, title, shown, platform::confirmsLoss);
                        });
                })
                .shownWhen(isTimedHere),
            Command::separator(),
            Command("submodif2(2)", text::insertarCorredor,
                [=, &desk] {
                    openInsertion(window, desk.trial, desk.startList.selected(), goingOn(desk));
                    awaitOthers(desk); // where nobody is left to be inserted, a bib that was typed stays
                })
                .when(atFinish)
                .when([&trial] { return trial.serieActual() != 2; }),
            onSelected(desk, "submodif2(3)", text::copiarCorredor, [&desk](const Row& rider) { desk.copied = rider; })
                .when(atFinish),
            onSelected(
                desk, "submodif2(4)", text::enganxarCorredorCopiat, [&desk](const Row& rider) { paste(desk, rider); })
                .captioned([&desk] {
                    return desk.copied ? text::pasteBib.with(desk.copied->dorsal)
                                       : QString(text::enganxarCorredorCopiat);
                })
                .when([=, &desk] { return desk.copied && atFinish(); }),
            Command::separator(),
            changeStarts(1, text::posarRetardAUnaSortida, StartChangeKind::delay),
            changeStarts(2, text::canviarElsIntervalsUnaSortida, StartChangeKind::intervals),
            Command("submodif4(2)", text::recalcularTemps, recalculate).shownWhen(isTimedHere),
        });
}

void reopen(Desk& desk)
{
    desk.copied.reset();
    desk.timekeeper.reopen();
    desk.classification.setView({});
    desk.display();
}

/// While the race clock runs the team that comes in would be typed into the window of the options.
void askForWhatIsMissing(Desk& desk)
{
    if (!desk.trial.startList().empty() && !clockReading(desk.trial))
        askForTeamOptions(desk);
    askForStartData(desk);
}

}
