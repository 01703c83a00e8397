#include "challenge/texts.h"
#include "mtb/texts.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "platform/programs.h"
#include "platform/texts.h"
#include "platform/ui/documents.h"
#include "printing/texts.h"
#include "printing/ui/form_rich_text.h"
#include "racedata/texts.h"
#include "road/texts.h"
#include "setup/texts.h"
#include "setup/ui/office/datos_mantenimiento.h"
#include "shell/texts.h"
#include "shell/ui/inici.h"
#include "shell/ui/list_panel.h"

#include <QMenuBar>
#include <QTabBar>

namespace shell {

namespace {

/// An entry whose command does not exist yet is off. One without a name is a line between others.
struct Entry {
    const char* name = nullptr;
    int index = -1;
    QString caption = {};
    std::function<void()> run = {};
};
const Entry line = {};

QAction* add(QMenu* menu, const Entry& entry)
{
    if (!entry.name)
        return menu->addSeparator();
    QAction* action = platform::named(menu->addAction(entry.caption.trimmed()), entry.name, entry.index);
    action->setEnabled(bool(entry.run));
    if (entry.run)
        platform::on(action, &QAction::triggered, menu->window(), [run = entry.run] { run(); });
    return action;
}

std::vector<QAction*> addAll(QMenu* menu, const std::vector<Entry>& entries)
{
    std::vector<QAction*> actions;
    for (const Entry& entry : entries)
        actions.push_back(add(menu, entry));
    return actions;
}

QMenu* menuIn(QWidget* parent, const char* name, const QString& caption)
{
    auto* bar = qobject_cast<QMenuBar*>(parent);
    return platform::named(bar ? bar->addMenu(caption) : static_cast<QMenu*>(parent)->addMenu(caption), name);
}

/// Starts a program, when it is there.
std::function<void()> starts(const QString& program)
{
    return program.isEmpty() ? std::function<void()>() : [program] { platform::startProgram(program); };
}

void writeSuggestion()
{
    platform::writeMail({
        .recipients = {text::suggerimentsExampleOrg},
        .subject = text::suggeriment,
        .text = text::escriuElSuggerimentOErrada,
    });
}

}

void Inici::buildMenus()
{
    buildSelectionMenu();
    buildRaceMenu();
    buildMaintenanceMenu();
    buildSpecialMenu();
    buildToolsMenu();
    buildHelpMenu();
}

void Inici::buildSelectionMenu()
{
    QMenu* menu = menuIn(menuBar(), "archi", text::seleccio);
    addAll(menu,
        {
            {"subArch", 0, text::seleccionarCrearTascor, [this] { showFirstList(); }},
            {"subArch", 1, text::mantenimientDeTascor,
                [this] {
                    const platform::Reply<> stored(this, [this] { showOffice(); });
                    open(new setup::Datos_Mantenimiento(installation_, stored, this, stored));
                }},
        });
    buildMastersMenu(menuIn(menu, "subArchiu", text::mantenimientDeMasters));
    addAll(menu,
        {
            {"subArchiu2", -1, text::mantenimentEquips},
            line,
            {"subArch4", -1, text::programaTascorEnMsdos},
            line,
            {"subArch7", -1, text::borrarFitxersAlDirectoriCopia},
            {"subArch8", -1, text::crearUnaCopiaComprimidaDelsMasters},
            {"subArch9", -1, text::recuperarUnaCopiaComprimidaDelsMasters},
            line,
            {"sortida", -1, text::sortida, [this] { close(); }},
        });
}

/// The masters of this computer, then that of the challenge or stage race in which one is.
void Inici::buildMastersMenu(QMenu* menu)
{
    const int beforeLines[] = {2, 8};
    int index = 0;
    for (const racedata::MasterTable& master : racedata::masterTables()) {
        add(menu, {"subMaster2", ++index, master.title, [this, nom = master.nom] {
                       openMaster(racedata::masterNamed(installation_, nom));
                   }});
        if (std::find(std::begin(beforeLines), std::end(beforeLines), index + 1) != std::end(beforeLines)) {
            add(menu, line);
            ++index;
        }
    }
    add(menu, line);
    const auto ofSeries = [this] { openMaster(racedata::masterOfSeries(place_.folder)); };
    challengeMaster_ = add(menu, {"subMaster2", 20, text::masterUnaChallenge, ofSeries});
    tourMaster_ = add(menu, {"subMaster2", 21, text::masterUnaVolta, ofSeries});
}

void Inici::buildRaceMenu()
{
    raceMenu_ = menuIn(menuBar(), "menuCursa", text::opcionsCursaTriada);
    int index = 0;
    for (const MenuJob& entry : menuJobs())
        jobCommands_[entry.job] = add(raceMenu_,
            {"cursa", index++, QString(entry.caption).remove(u':'), [this, job = entry.job] { begin(job); }});
    addAll(raceMenu_,
        {
            line,
            {"cursa2", 1, text::propietatsDeLaCursa},
            {"Command37", -1, text::notesSobreLaCursa, [this] { openNotes(); }},
        });
}

void Inici::buildMaintenanceMenu()
{
    maintenanceMenu_ = menuIn(menuBar(), "menuModificar", text::mantenimentDeLaCursa);
    raceCommands_ = addAll(maintenanceMenu_,
        {
            {"modif", 1, text::borrarUnaCursa, [this] { deleteChosenRace(); }},
            {"modif", 2, text::renombrarElTitolUnaCursa, [this] { askForRaceTitle(); }},
        });
    addAll(maintenanceMenu_,
        {
            {"modif", 3, text::enviarCursaComprimidaZipDisquette},
            {"modif", 4, text::enviarCursaComprimidaZipCorreuElectronic},
            {"modif", 5, text::enviarUnaCursaComprimidaZip + installation_.folders().copies},
            {"modif", 6, text::enviarCursaComprimidaZipE},
            {"modif", 7, text::enviarCursaComprimidaZipF},
            line,
            {"modif", 9, text::activarODesactivarDiscs},
            line,
        });
    seriesCommands_ = addAll(maintenanceMenu_,
        {
            {"Command6", 13, text::borrarLaChallengeSeleccionada, [this] { deleteChosenSeries(); }},
            {"Command7", -1, text::modificarElTitolDeLaChallenge, [this] { askForSeriesTitle(); }},
        });
    addAll(maintenanceMenu_,
        {
            {"Command6", 12, text::comprimirChallengeEnviarlaDisquette},
            {"Command6", 11, text::comprimirChallengeEnviarlaCorreu},
            {"Command6", 10, text::comprimirChallengeEnviarlaDirectoriC},
            {"Command6", 9, text::comprimirChallengeEnviarlaDisc},
            {"Command6", 8, text::comprimirChallengeEnviarlaDiscExtraibleF},
        });
}

void Inici::buildSpecialMenu()
{
    addAll(menuIn(menuBar(), "opes", text::opcionsEspecials),
        {
            {"subopes", 0, text::presentacioClassificacions},
            {"subopes", 1, text::presentacioClassificacionsBtt},
            {"subopes", 2, text::presentacioClassificacionsDiaVoltesRavod},
            {"subopes", 3, text::sortidaContrarellotge, starts(platform::ownProgram("ravod"))},
            {"subopes", 4, text::vuidaElDirectoriDeTransferencia, [this] { emptyTransferFolder(); }},
            line,
            {"subopes2", 1, text::recalcularTotaLaChallenge},
            {"subopes2", 2, text::recalcularTotaUnaVolta},
            {"subopes2", 3, text::busquedaPorCognomEnUnaChallenge},
            {"subopes2", 4, text::controlCorredorsMarcatsPuntuarChallenge},
            line,
            {"subopes2", 6, text::ferClassificacioEquipsVariesTascor},
            line,
            {"premis", -1, text::repartimentDePremisEnVariesTascor},
        });
}

void Inici::buildToolsMenu()
{
    addAll(menuIn(menuBar(), "tools", text::tools),
        {
            {"Command4", 1, text::rozuzozizevDeWindows, starts(platform::calculator())},
            {"Command4", 2, text::rozuzozizevDeTemps, starts(platform::ownProgram("Rozuzozizev"))},
            {"Command4", 3, text::cronometre, starts(platform::ownProgram("Zadidaroza"))},
            line,
            {"Command4", 5, text::fitxersDocPdfHemGuardatNosaltres},
            {"Command4", 7, text::opcioPujarFitxersRedMitjantFtp, starts(platform::ownProgram("Zuzaziv"))},
            {"Command4", 9, text::opcioPerCrearCodigSQr, starts(platform::ownProgram("Qubrix"))},
            line,
            {"Command4", 4, text::enviarSuggerenciesODubtesDelPrograma, writeSuggestion},
            {"Command4", 8, text::enllacPaginaWebDescarregarActualitzar,
                [] { platform::openPage(text::refereesPage); }},
        });
}

void Inici::buildHelpMenu()
{
    QMenu* menu = menuIn(menuBar(), "menuAjut", text::ajuda);
    const auto shows
        = [this](const char* file, const platform::Text& title) { return [=, this] { openHelp(file, title); }; };
    add(menu, {"Command4", 6, text::ajudaGeneral, shows("información_general.rtf", text::tutorialsDadesGenerals)});
    addAll(menuIn(menu, "ajut1(1)", text::ajuts),
        {
            {"ajut", 1, text::informacioGeneral, shows("información_general.rtf", text::tutorialsInformacioGeneral)},
            {"ajut", 2, text::mantenimentDelsMasters, shows("masters.rtf", text::tutorialsMantenimentDelsMasters)},
            {"ajut", 3, text::entradaDeDadesPerUnaCursa,
                shows("entrada_datos.rtf", text::tutorialsEntradaDadesUnaCursa)},
            {"ajut", 4, text::inscripcionsAUnaCursa, shows("Inscripciones.rtf", text::tutorialsInscripcions)},
            {"ajut", 5, text::entradaArribadaDeCorrerdors, shows("Entrada.rtf", text::tutorialsEntradaDadesCorredors)},
            {"ajut", 6, text::consultaClasificacions, shows("clasificaciones.rtf", text::tutorialsClassificacions1923)},
        });
    addAll(menuIn(menu, "ajut3", text::opcionsPerAjudaAvancada),
        {
            {"subajut", 1, text::contrarrellotjeIndividual},
            {"subajut", 2, text::contrarrellotjePerEquips},
            {"subajut", 3, text::cronometreBtt},
        });
    addAll(menu, {line, {"ajut5", -1, text::aPropositDelProgramaDeTascor}});
}

void Inici::openHelp(const QString& file, const QString& title)
{
    const common::Folders& folders = installation_.folders();
    open(new printing::FormRichText(folders, {.path = installation_.helpFile(file), .title = title}, this));
}

void Inici::openNotes()
{
    open(new printing::FormRichText(installation_.folders(),
        {.path = race_->file("Observacions.txt"), .title = text::notesSobreLaCursa, .storedOnClosing = true}, this));
}

/// What needs a race or a series is off without one.
void Inici::switchMenus()
{
    const bool hasRace = race_ != nullptr;
    const bool inSeries = place_.isInSeries();
    raceMenu_->setEnabled(hasRace);
    maintenanceMenu_->setEnabled(hasRace || inSeries);
    for (QAction* action : raceCommands_)
        action->setEnabled(hasRace);
    for (QAction* action : seriesCommands_)
        action->setEnabled(inSeries);
    challengeMaster_->setEnabled(inSeries && place_.competition() == common::Competition::challenge);
    tourMaster_->setEnabled(inSeries && place_.competition() == common::Competition::stageRace);
    const RaceState race = hasRace ? state() : RaceState();
    for (const auto& [job, action] : jobCommands_)
        action->setEnabled(hasRace && windows_.count(job) && isOpen(rulesOf(job), race));
}

}
