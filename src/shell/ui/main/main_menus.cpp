#include "shell/ui/main/main_menus.h"

#include "challenge/texts.h"
#include "common/stored_names.h"
#include "common/texts.h"
#include "common/ui/frm_about.h"
#include "common/ui/small_programs.h"
#include "mtb/texts.h"
#include "mtb/ui/screens/form_btt_pantalla.h"
#include "platform/files/files.h"
#include "platform/lists.h"
#include "platform/ui/operator/documents.h"
#include "printing/ui/form_rich_text.h"
#include "results/texts.h"
#include "road/texts.h"
#include "screens/texts.h"
#include "screens/ui/display/open_display_screen.h"
#include "screens/ui/remote/form_pantalla_remota_peque.h"
#include "setup/ui/office/datos_mantenimiento.h"
#include "shell/jobs.h"
#include "shell/texts.h"
#include "shell/ui/commands/archive_commands.h"
#include "shell/ui/commands/folder_commands.h"
#include "shell/ui/commands/masters_commands.h"
#include "shell/ui/commands/series_commands.h"
#include "shell/ui/main/race_properties.h"
#include "shell/ui/tools/choose_drive.h"
#include "shell/ui/tools/club_lists.h"
#include "shell/ui/tools/folder_manager.h"
#include "shell/ui/tools/season_teams_window.h"
#include "shell/ui/tools/shared_prizes_window.h"
#include "timetrial/texts.h"

namespace shell {

using platform::Command;
using platform::indexed;

namespace {

const Command separator = Command::separator();

void writeSuggestion()
{
    platform::writeMail({
        .recipients = {text::suggerimentsExampleOrg},
        .subject = text::suggeriment,
        .text = text::escriuElSuggerimentOErrada,
    });
}

void openEditor(MainDesk& desk, const printing::TextFile& file)
{
    platform::Window::open(new printing::FormRichText(desk.installation().folders(), file, &desk.frame()));
}

/// The masters of this computer, then that of the challenge or stage race in which one is.
Command mastersMenu(MainDesk& desk)
{
    const QList<int> separatorPlaces = {2, 8};
    std::vector<Command> entries;
    for (const racedata::MasterTable& master : racedata::masterTables()) {
        entries.emplace_back(indexed("subMaster2", int(entries.size()) + 1), master.title,
            [&desk, nom = master.nom] { desk.openMaster(racedata::masterNamed(desk.installation(), nom)); });
        if (separatorPlaces.contains(int(entries.size()) + 1))
            entries.push_back(separator);
    }
    const auto ofSeries = [&desk] { desk.openMaster(racedata::masterOfSeries(desk.place().folder)); };
    entries.push_back(separator);
    entries.push_back(Command("subMaster2(20)", text::masterUnaChallenge, ofSeries).when([&desk] {
        return desk.place().isInSeries()
            && desk.place().competition(desk.installation()) == common::Competition::challenge;
    }));
    entries.push_back(Command("subMaster2(21)", text::masterUnaVolta, ofSeries).when([&desk] {
        return desk.place().isInSeries()
            && desk.place().competition(desk.installation()) == common::Competition::stageRace;
    }));
    return Command::menu("subArchiu", text::mantenimientDeMasters, entries);
}

Command selectionMenu(MainDesk& desk)
{
    const auto maintain = [&desk] {
        desk.beginWork();
        const platform::Reply<> stored(&desk.frame(), [&desk] { desk.showOffice(); });
        platform::Window::open(new setup::Datos_Mantenimiento(desk.installation(), stored, &desk.frame(), stored));
    };
    std::vector<Command> entries = {
        {"subArch(0)", text::seleccionarCrearTascor, [&desk] { desk.showFirstList(); }},
        {"subArch(1)", text::mantenimientDeTascor, maintain},
        mastersMenu(desk),
        {"subArchiu2", text::mantenimentEquips,
            [&desk] { platform::Window::open(new ClubLists(desk.installation(), &desk.frame())); }},
        separator,
        {"subArch7", text::borrarFitxersAlDirectoriCopia, [&desk] { emptyCopiesFolder(desk); }},
    };
    entries += mastersCopyCommands(desk);
    const Command drive("chooseDrive", text::seleccioDeDisc, [&desk] { chooseDrive(desk); });
    entries += {separator, drive.withTip(text::indicaAlDiscEnQueEsTraballara), separator};
    entries.emplace_back("sortida", text::sortida, [&desk] { desk.frame().close(); });
    return Command::menu("archi", text::seleccio, entries);
}

Command raceMenu(MainDesk& desk)
{
    std::vector<Command> entries;
    for (const MenuJob& entry : menuJobs()) {
        const common::Job job = entry.job;
        const Command command(indexed("cursa", int(entries.size())), QString(entry.caption).remove(u':'),
            [&desk, job] { desk.begin(job); });
        entries.push_back(command.when([&desk, job] { return desk.mayBegin(job); }));
    }
    const auto openNotes = [&desk] {
        openEditor(desk,
            {.path = desk.race()->file(files::notes),
                .title = text::notesSobreLaCursa,
                .about = desk.race()->record().titolCursa,
                .storedOnClosing = true});
    };
    entries.push_back(separator);
    entries.emplace_back("cursa2(1)", text::propietatsDeLaCursa, [&desk] { showRaceProperties(desk); });
    entries.emplace_back("Command37", text::notesSobreLaCursa, openNotes);
    return Command::menu("menuCursa", text::opcionsCursaTriada, entries).when([&desk] { return desk.hasRace(); });
}

Command maintenanceMenu(MainDesk& desk)
{
    const auto hasRace = [&desk] { return desk.hasRace(); };
    const auto isInSeries = [&desk] { return desk.place().isInSeries(); };
    std::vector<Command> entries = {
        Command("modif(1)", text::borrarUnaCursa, [&desk] { deleteChosenRace(desk); }).when(hasRace),
        Command("modif(2)", text::renombrarElTitolUnaCursa, [&desk] { askForRaceTitle(desk); }).when(hasRace),
    };
    entries += raceArchiveCommands(desk);
    entries += {
        separator,
        Command("Command6(13)", text::borrarLaChallengeSeleccionada, [&desk] { deleteChosenSeries(desk); })
            .when(isInSeries),
        Command("Command7", text::modificarElTitolDeLaChallenge, [&desk] { askForSeriesTitle(desk); }).when(isInSeries),
        Command("Command6(14)", text::propertiesOfSeries, [&desk] { showSeriesProperties(desk); }).when(isInSeries),
    };
    entries += seriesArchiveCommands(desk);
    return Command::menu("menuModificar", text::mantenimentDeLaCursa, entries);
}

Command specialMenu(MainDesk& desk)
{
    return Command::menu("opes", text::opcionsEspecials,
        {
            {"subopes(0)", text::presentacioClassificacions,
                [&desk] { screens::openRemoteScreen(desk.installation(), &desk.frame()); }},
            {"subopes(1)", text::presentacioClassificacionsBtt,
                [&desk] { mtb::openResultsScreen(desk.installation(), &desk.frame()); }},
            {"subopes(2)", text::presentacioClassificacionsDiaVoltesRavod,
                [&desk] { screens::openSharedDisplayScreen(desk.installation(), &desk.frame()); }},
            {"subopes(3)", text::sortidaContrarellotge, common::starter(common::SmallProgram::startClock)},
            {"subopes(4)", text::vuidaElDirectoriDeTransferencia, [&desk] { emptyTransferFolder(desk); }},
            separator,
            {"subopes2(1)", text::recalcularTotaLaChallenge, [&desk] { recalculateSeries(desk, List::challenges); }},
            {"subopes2(2)", text::recalcularTotaUnaVolta, [&desk] { recalculateSeries(desk, List::voltes); }},
            {"subopes2(3)", text::busquedaPorCognomEnUnaChallenge, [&desk] { trobarCorredor(desk); }},
            {"subopes2(4)", text::controlCorredorsMarcatsPuntuarChallenge, [&desk] { trobarAsterisc(desk); }},
            separator,
            {"subopes2(6)", text::ferClassificacioEquipsVariesTascor,
                [&desk] { platform::Window::open(new SeasonTeamsWindow(desk.installation(), &desk.frame())); }},
            separator,
            {"premis", text::repartimentDePremisEnVariesTascor,
                [&desk] { platform::Window::open(new SharedPrizesWindow(desk, &desk.frame())); }},
        });
}

Command toolsMenu(MainDesk& desk)
{
    const auto manageFiles = [&desk] {
        const QString title = desk.race() ? desk.race()->record().titolCursa : QString();
        platform::Window::open(new FolderManager(desk.installation(), title, &desk.frame()));
    };
    return Command::menu("tools", text::tools,
        {
            common::pocketCalculator("Command4(1)", text::rozuzozizevDeWindows),
            {"Command4(2)", text::rozuzozizevDeTemps, common::starter(common::SmallProgram::timeCalculator)},
            {"Command4(3)", text::cronometre, common::starter(common::SmallProgram::stopwatch)},
            separator,
            {"Command4(5)", text::fitxersDocPdfHemGuardatNosaltres, manageFiles},
            {"Command4(7)", text::opcioPujarFitxersRedMitjantFtp, common::starter(common::SmallProgram::upload)},
            {"Command4(9)", text::opcioPerCrearCodigSQr, common::starter(common::SmallProgram::qrCode)},
            separator,
            {"Command4(4)", text::enviarSuggerenciesODubtesDelPrograma, writeSuggestion},
            {"Command4(8)", text::enllacPaginaWebDescarregarActualitzar,
                [] { platform::openPage(text::refereesPage); }},
        });
}

Command helpMenu(MainDesk& desk)
{
    const auto shows = [&desk](const char* file, const platform::Text& title) {
        return [=, &desk] { openEditor(desk, {.path = desk.installation().helpFile(file), .title = title}); };
    };
    const Command topics = Command::menu("ajut1(1)", text::ajuts,
        {
            {"ajut(1)", text::informacioGeneral, shows("información_general.rtf", text::tutorialsInformacioGeneral)},
            {"ajut(2)", text::mantenimentDelsMasters, shows("masters.rtf", text::tutorialsMantenimentDelsMasters)},
            {"ajut(3)", text::entradaDeDadesPerUnaCursa,
                shows("entrada_datos.rtf", text::tutorialsEntradaDadesUnaCursa)},
            {"ajut(4)", text::inscripcionsAUnaCursa, shows("Inscripciones.rtf", text::tutorialsInscripcions)},
            {"ajut(5)", text::entradaArribadaDeCorrerdors, shows("Entrada.rtf", text::tutorialsEntradaDadesCorredors)},
            {"timingHelp", text::timingHelp, shows("cronometraje.rtf", text::timingHelp)},
            {"ajut(6)", text::consultaClasificacions, shows("clasificaciones.rtf", text::tutorialsClassificacions1923)},
        });
    return Command::menu("menuAjut", text::ajuda,
        {
            {"Command4(6)", text::ajudaGeneral, shows("información_general.rtf", text::tutorialsDadesGenerals)},
            topics,
            separator,
            {"ajut5", text::aPropositDelProgramaDeTascor,
                [&desk] { platform::Window::open(new common::FrmAbout(&desk.frame())); }},
        });
}

}

std::vector<Command> mainMenus(MainDesk& desk)
{
    return {
        selectionMenu(desk), raceMenu(desk), maintenanceMenu(desk), specialMenu(desk), toolsMenu(desk), helpMenu(desk)};
}

}
