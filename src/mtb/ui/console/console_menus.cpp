#include "mtb/ui/console/console_menus.h"

#include "capture/texts.h"
#include "common/race/race_archive.h"
#include "common/stored_names.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/corrections.h"
#include "mtb/texts.h"
#include "mtb/ui/capture/capture_menu.h"
#include "mtb/ui/console/laps_dialog.h"
#include "mtb/ui/console/pass_commands.h"
#include "mtb/ui/console/report_commands.h"
#include "mtb/ui/console/sprints_command.h"
#include "mtb/ui/link/remote_menu.h"
#include "mtb/ui/screens/console_screens.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/lists.h"
#include "platform/machine/worker.h"
#include "printing/ui/form_rich_text.h"
#include "results/texts.h"
#include "setup/texts.h"
#include "timetrial/texts.h"
#include "tools/texts.h"

namespace mtb {

using common::Job;
using platform::Command;
using platform::indexed;
using Commands = std::vector<Command>;
using O = LapOptions;

namespace {

Command::Condition changesLaps(const Desk& desk)
{
    return [&race = desk.race] { return !race.options().hasOneList(race.timed()); };
}

/// That of the clock, and of those before it: it may have been started anew by mistake.
QString startHours(const LapRace& race)
{
    QStringList hours(race.clock().started()->zeroHour().text());
    std::ranges::transform(race.formerStarts(), std::back_inserter(hours), &common::RaceTime::text);
    return hours.join(", ");
}

/// Since when it has counted stays in sight until it runs again: the race may go on.
Command clockStop(Desk& desk)
{
    const LapRace& race = desk.race;
    const auto hours = std::make_shared<std::map<int, QString>>(); // by race of the event
    const auto stop = [&desk, hours] {
        if (!desk.confirms(text::compteContinuesPararasCronometrePonsaras, text::mantenimientCronometre, {},
                platform::confirmsLoss))
            return;
        const QString counted = startHours(desk.race);
        desk.race.desactivarRavod();
        (*hours)[desk.race.timed().number()] = counted;
        Q_EMIT desk.bibsWanted();
    };
    platform::on(&race, &LapRace::settingsChanged, &desk.window, [&desk, hours] {
        if (desk.race.clock().isRunning() && hours->erase(desk.race.timed().number()) > 0)
            desk.window.renewMessage();
    });
    desk.window.keepSaying([&race, hours] {
        const auto counted = hours->find(race.timed().number());
        return counted == hours->end() ? QString() : text::clockHasCounted.with(counted->second, text::startLapClock);
    });
    return Command("op(0)", text::pararIniciarCronometre, stop).when([&race] { return race.clock().isRunning(); });
}

/// A copy of the race as it is now, among the copies. Bibs go on being typed meanwhile.
void packRace(Desk& desk, platform::Worker& worker)
{
    const QString folder = desk.event->folder();
    const QString name = platform::asFileName(desk.event->record().titolCursa) + ".zip";
    const QString archive = platform::joined(desk.event->installation().folders().copies, name);
    worker.run([=] { common::packRaces(folder, archive); },
        [&desk, archive](const QString& failure) {
            if (failure.isEmpty())
                desk.window.report(text::archiveMade.with(archive));
            else
                desk.window.say(failure);
        });
}

void askForShortestLap(Desk& desk)
{
    const common::RaceTime before = desk.race.options().tempsMinimVolta;
    const auto typed = platform::askForText(&desk.window,
        {text::entraTempsEstimatVoltaHhMm, shortestLapText(before), text::tempsEstimatPerVolta,
            text::entraTempsEstimatVoltaHhMm + "\n\n" + text::shortestLapMeans});
    if (!typed || typed->trimmed().isEmpty())
        return;
    const auto time = *typed == shortestLapText(before) ? before : parseShortestLap(*typed);
    if (!time)
        throw platform::Failure(text::shortestLapIsNoTime.with(*typed));
    setShortestLap(desk.race, *time);
    desk.soon(Desk::Due::classification);
}

Commands ticks(Desk& desk)
{
    return {
        desk.option("Check2", text::noCapTemps, text::activatEntraCorredorNoCapturaTemps, &O::withoutTimes),
        desk.option("Check3", text::noClasAmbVoltaPerduda, text::activatNoClassificaCorredorsVoltaPerduda,
                &O::noClasVoltaPerduda)
            .when(changesLaps(desk)),
        desk.option("Check5", text::classificarTots, text::activatClassificaTotsCorredorsVoltes, &O::classifiesAll)
            .when([&desk] { return desk.race.timed().laps != 1; }),
        desk.option("Check6", text::activarMilesimes, text::capturaElTempsAmbMilesimes, &O::thousandths),
        desk.option("Check7", text::finals, text::indicaQuinesCategoriesHanAcabatCursa, &O::showsFinishing)
            .when(changesLaps(desk)),
        desk.option("Check9", text::categories, {}, &O::categoryPlaces),
    };
}

Commands filters(Desk& desk)
{
    Classification& classification = desk.classification;
    const auto competition = [&](int index, const platform::Text& caption, const QString& letter) {
        const auto choose = [&desk, letter] {
            Filters chosen = desk.classification.filters();
            chosen.competicio = letter;
            desk.classification.setFilters(chosen);
            desk.classify();
        };
        return Command(indexed("Option1", index), caption, choose)
            .ticked([&classification, letter] { return classification.filters().competicio == letter; })
            .shownWhen([&desk] { return desk.event->record().takesDayLicences(); });
    };
    const auto toggleDayRiders = [&desk] {
        Filters chosen = desk.classification.filters();
        chosen.withoutDayRiders = !chosen.withoutDayRiders;
        desk.classification.setFilters(chosen);
        desk.classify();
    };
    return {
        competition(0, text::competicioPopulars, {}),
        competition(1, text::competicio, "C"),
        competition(2, text::populars, "P"),
        Command("opp", text::classificarElsDiaAlCodiUci, toggleDayRiders)
            .withTip(text::dayRidersAreLeftOut)
            .ticked([&classification] { return classification.filters().withoutDayRiders; }),
    };
}

Commands upkeep(Desk& desk)
{
    const LapRace& race = desk.race;
    const auto packing = std::make_shared<platform::Worker>();
    return {
        Command("Command36", text::tempsEstimatPerVolta, [&desk] { askForShortestLap(desk); })
            .withTip(text::posaTempsMinimEsperatVoltaSota)
            .captioned([&race] { return text::shortestLapIs.with(shortestLapText(race.options().tempsMinimVolta)); })
            .shownWhen([&race] { return race.race().record().passosIntermedis == 0; }),
        lapsAndDistances(desk),
        Command("op(1)", text::entrarTotsElsCorredors, [&desk] { enterAllRiders(desk); }).when([&race] {
            return !race.book().lap(race.voltaActual()).empty();
        }),
        clockStop(desk),
        {"op(2)", text::ferCopiaSeguretatComprimidaCBrunvel, [&desk, packing] { packRace(desk, *packing); }},
    };
}

Commands waysOut(Desk& desk)
{
    const auto to = [&desk](const char* name, const platform::Text& caption, Job job) {
        return Command(name, caption, [&desk, job] { Q_EMIT desk.leaving(job); }).when([&desk, job] {
            return job == Job::none || !desk.race.showsEarlierLap();
        });
    };
    const auto bonusesAreDue
        = [&desk] { return desk.event->record().isStageRace() && desk.event->record().senseBonificacions == 0; };
    return {
        to("Command11", text::entrarAlModulInscripcions, Job::registrations),
        to("Command12", text::entrarAlModulEntradaDades, Job::finishEntry),
        to("Command6", text::ferLesClassificacions, Job::classifications).when(std::not_fn(bonusesAreDue)),
        to("op6(0)", text::sortir, Job::none),
    };
}

Command optionsMenu(Desk& desk)
{
    const Commands line = {Command::separator()};
    return Command::menu("opciones", text::opcions,
        ticks(desk) + filters(desk) + line + upkeep(desk) + line + reportMenus(desk) + line + waysOut(desk));
}

Command modeMenu(Desk& desk)
{
    const auto mode = [&desk](int index, const platform::Text& caption, bool singleEntry) {
        const auto choose = [&desk, singleEntry] {
            LapOptions options = desk.race.options();
            options.singleEntry = singleEntry;
            desk.race.setOptions(options);
            desk.refresh();
        };
        return Command(indexed("mod1", index), caption, choose).ticked([&desk, singleEntry] {
            return desk.race.options().singleEntry == singleEntry;
        });
    };
    return Command::menu(
        "Moda", text::modalitat, {mode(0, text::cursaPerVoltes, false), mode(1, text::cursaVoltesSolaEntrada, true)});
}

void openNotes(Desk& desk)
{
    platform::Window::open(new printing::FormRichText(desk.event->installation().folders(),
        {.path = desk.event->file(files::notes), .title = text::notesSobreLaCursa, .storedOnClosing = true},
        &desk.window));
}

void openHelp(Desk& desk)
{
    const common::Installation& installation = desk.event->installation();
    auto* help = new printing::FormRichText(
        installation.folders(), {installation.helpFile("cronometraje.rtf"), text::timingHelp}, &desk.window);
    desk.awaitUnder(*help);
    platform::Window::open(help);
}

Command utilitiesMenu(Desk& desk)
{
    const auto isTiming = [&desk] { return desk.race.clock().isRunning(); };
    const auto processTime = [&desk] {
        return text::lapProcessTime.with(common::RaceTime(desk.processTime.count()).textWithThousandths().right(6));
    };
    return Command::menu("utilitats", text::lapUtilities,
        statisticsCommands(desk)
            + Commands{
                Command::separator(),
                Command("ut3", text::enterListOfBibs, [&desk] { loadListOfBibs(desk); }).when(isTiming),
                Command("ut4", text::loadBibsAndTimes, [&desk] { loadPassesFromFile(desk); }).when(isTiming),
                Command("Command37", text::notesSobreLaCursa, [&desk] { openNotes(desk); }),
                Command("help", text::timingHelp, [&desk] { openHelp(desk); }),
                sprintsCommand(desk, "Command27", text::firstFourToSprints),
                Command::separator(),
                Command("Label47", text::lapProcessTime.with("")).captioned(processTime),
            });
}

}

Commands consoleMenus(Desk& desk, ChipCapture& capture, LinkDesk& link)
{
    return {optionsMenu(desk), modeMenu(desk), lapCorrections(desk), captureMenu(capture), remoteMenu(link),
        screensMenu(desk), utilitiesMenu(desk)};
}

Commands passOptions(Desk& desk)
{
    return {
        desk.option("Check1", text::canviaVoltaAut, text::activatCanviaVoltaCuanPasaDorsal, &O::canviVoltaAutomatic)
            .when(changesLaps(desk)),
        desk.option("Check4", text::avisCanviVolta, text::activatAvisaShaCanviarVoltaCuan, &O::warnsOfLapChange)
            .when(changesLaps(desk)),
        desk.option("Check8", text::pilot, text::donaMateixTempsNoHaMes, &O::packs),
    };
}

Command lapsAndDistances(Desk& desk)
{
    const auto open = [&desk] {
        const auto store = [&desk, shown = desk.race.timed().setup](const racedata::LapSetup& typed) {
            desk.window.attempt([&] {
                desk.race.gravasortida(typed, shown);
                desk.refresh();
            });
        };
        platform::Window::open(
            new LapsDialog(desk.race.timed(), desk.race.leader(), {&desk.window, store}, &desk.window));
    };
    return Command("voltesKms", text::canviVoltesIKms, open).when([&desk] {
        const TimedRace& timed = desk.race.timed();
        return timed.isSplit() || timed.laps != 1 || rules::withLapGroups.holdsFor(timed.kind)
            || rules::endsAfterATime.holdsFor(timed.kind) || rules::lapsAreLegs.holdsFor(timed.kind);
    });
}

}
