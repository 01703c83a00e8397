#include "road/ui/finish_commands.h"

#include "common/stored_names.h"
#include "common/texts.h"
#include "common/ui/frm_about.h"
#include "common/ui/small_programs.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/machine/programs.h"
#include "platform/ui/operator/documents.h"
#include "printing/texts.h"
#include "printing/ui/form_rich_text.h"
#include "racedata/backups.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "riders/changes/recovery.h"
#include "riders/texts.h"
#include "riders/ui/list/backup_question.h"
#include "road/arrivals/start_offsets.h"
#include "road/arrivals/status_listings.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "road/ui/form_entrada_class.h"
#include "road/ui/imports/import_commands.h"
#include "road/ui/sky_speed_window.h"
#include "screens/texts.h"
#include "setup/texts.h"
#include "sprints/texts.h"
#include "sprints/ui/form_sprints.h"
#include "stored/texts.h"
#include "tools/texts.h"

namespace road {

using common::SmallProgram;
using platform::Command;
using platform::indexed;
using racedata::Special;

namespace {

using Commands = std::vector<Command>;
using Desk = const FinishDesk&;

/// Buttons of the toolbar that work on entered riders, and their lines in the edit menu.
const struct {
    int index;
    EntryMode mode;
    platform::Text caption;
    platform::Text tip;
    const platform::Text* once = nullptr; ///< in the edit menu
} modes[] = {
    {4, EntryMode::edit, text::shortEdit, text::editarElCorredorSeleccionat1578, &text::editarCorredor},
    {5, EntryMode::remove, text::borrar, text::borrarElCorredorSeleccionat, &text::suprimirCorredor},
    {6, EntryMode::insert, text::shortInsert, text::intercalarCorredorAlLlocSeleccionat, &text::intercalarCorredor},
    {7, EntryMode::time, text::canviarTemps, text::modificarElTempsDelCorredorSeleccionat, &text::canviarTemps},
    {8, EntryMode::laps, text::canviarVoltes, text::modificarLesVoltesDelCorredorSeleccionat, &text::canviarVoltes},
    {9, EntryMode::tie, text::exaequo, text::posarOTreureExaequo, &text::canviarExaequo},
    {10, EntryMode::withdrawn, text::shortWithdrawn, text::posarTreureCorredorsRetiratsCursa},
    {11, EntryMode::bonus, text::bonificacio, text::posarOTreureBonificacionsDeTemps},
    {12, EntryMode::penalty, text::penalitzacio, text::posarOTreurePenalitzacionsDeTemps},
};

/// The classifications that are won at passes, in the order of their menu.
const struct Passes {
    Special kind;
    platform::Text caption;
    platform::Text tip;
} passes[] = {
    {Special::muntanya, text::muntanya, text::entrarDadesDeLaMuntanya},
    {Special::metesVolants, text::metesVolants556, text::entrarDadesDeLesMetesVolants},
    {Special::esprintsEspecials, text::esprintsEspecials557, text::entrarDadesDelsSprintsEspecials},
    {Special::interVolta, text::interVolta534, text::entrarDadesDeLaInterVolta},
    {Special::especial, text::classificacioEspecial, text::entrarDadesClassificacionsEspecials1596},
};

// ---- What the commands do

void saveBackup(Desk desk)
{
    if (!platform::confirmsLoss(
            desk.window, text::compteCopiaseguretatmasterSubstituira, text::creacioUnaCopiaDeSeguretat))
        return;
    desk.race->store({}, [](platform::Transaction& transaction) {
        racedata::copiaSeguretatTaula(transaction, tables::riders, racedata::manualBackup);
    });
    desk.window->report(text::backupMade);
}

void restoreBackup(Desk desk, const platform::Text& warning, const QString& backup)
{
    const riders::RiderTable table(desk.race);
    QString remark;
    if (!common::takesAway(desk.window, table.database(),
            riders::questionToRestore(table, backup, warning, racedata::CopiedResults::ofAll),
            [&] { remark = riders::recuperaCopiaSeguretat(table, backup, racedata::CopiedResults::ofAll); }))
        return;
    desk.entry().book().judge();
    desk.entry().goToDorsal();
    if (!remark.isEmpty())
        desk.window->say(remark);
}

void subtractOffsets(Desk desk)
{
    ArrivalBook& book = desk.entry().book();
    const QStringList dorsals = dorsalsWithOffset(book), others = dorsalsWithOtherOffset(book),
                      races = otherRacesWithOffset(book);
    QStringList remarks;
    if (!others.isEmpty())
        remarks.append(text::otherOffsetThanCategory.with(others.join(", ")));
    if (!races.isEmpty())
        remarks.append(text::offsetsLeftInOtherRaces.with(races.join(", ")));
    const QString given = text::offsetsByCategory.with(offsetsByCategory(book));
    if (dorsals.isEmpty())
        return desk.window->report(text::noOffsetIsLeft + u'\n' + given, remarks);
    const auto& question = text::estaOpcioRestaraIndividualmentTempsShagi;
    const QString whose = text::timesWithOffset.with(int(dorsals.size()), dorsals.join(", "));
    if (platform::confirmsLoss(
            desk.window, question, text::restaDeTemps3141, question.trimmed() + "\n\n" + whose + u'\n' + given))
        desk.window->report(text::ridersChanged.with(restaDifTemps(book)), remarks);
}

void showText(Desk desk, const QString& path, const platform::Text& title)
{
    platform::Window::open(
        new printing::FormRichText(desk.race->installation().folders(), {path, title.trimmed()}, desk.window));
}

void showStatistics(Desk desk)
{
    const QString path = desk.race->file(files::withdrawn);
    const racedata::Condition field = desk.entry().book().arrivals().race().condition();
    const auto riders = racedata::readRows<racedata::Rider>(desk.race->database(), tables::riders,
        racedata::columnsNamed<racedata::Rider>({"dorsal", "retirat"}), field.where() + " ORDER BY dorsal",
        field.values);
    platform::writeLines(path, escriuPendentsRetirats(riders));
    showText(desk, path, text::estadistiquesActualsDeEntrada);
}

void enterSprints(Desk desk)
{
    // Withdrawals there leave gaps among the arrivals.
    const platform::Reply<> renumber(desk.window, [&desk] {
        desk.act([&] { desk.entry().book().store({}, [](racedata::Arrivals& arrivals) { arrivals.renumber(); }); });
    });
    platform::Window::open(
        new sprints::FormSprints(desk.race, desk.entry().book().raceOfSprints(), renumber, desk.window));
}

void enterHeats(Desk desk)
{
    platform::Window::open(new SkySpeedWindow(
        desk.race, [&desk] { return ridersForHeats(desk.entry().book()); }, desk.window));
}

// ---- Commands that are offered in more than one place

/// Whatever it does, the boxes have the focus again afterwards and the refusals still stand.
Command command(Desk desk, const QString& name, const QString& caption, std::function<void(Desk)> work)
{
    return {name, caption, [&desk, work] { desk.act([&] { work(desk); }); }};
}

Command once(Desk desk, const QString& name, const QString& caption, EntryMode mode)
{
    return command(desk, name, caption, [mode](Desk d) { d.entry().doOnce(mode); }).when([&desk, mode] {
        return desk.entry().canPress(mode);
    });
}

Command copy(Desk desk, const QString& name, const QString& caption)
{
    return command(desk, name, caption, [](Desk d) { d.entry().copy(); }).when([&desk] {
        return !desk.entry().showsWithdrawn() && desk.entry().book().arrivals().last();
    });
}

Command paste(Desk desk, const QString& name, const QString& caption, FinishEntry::Copied afterwards)
{
    return command(desk, name, caption, [afterwards](Desk d) { d.entry().paste(afterwards); }).when([&desk] {
        return !desk.entry().showsWithdrawn() && desk.entry().copiedDorsal() != 0;
    });
}

Command enterPasses(Desk desk, const QString& name, const Passes& those)
{
    const QString own = those.kind == Special::especial ? desk.race->record().nomClasEspecial.trimmed() : QString();
    return command(desk, name, own.isEmpty() ? those.caption : own, [kind = those.kind](Desk d) {
        entraPassos(d.race, d.entry().book().number(), kind, d.window);
    }).when([&desk, kind = those.kind] { return racedata::isHeld(desk.race->record(), kind); });
}

// ---- The menus

// clang-format off
Commands fileMenu(Desk desk)
{
    return {
        command(desk, "suFitxer1(2)", text::copiaDeSeguretat, saveBackup),
        command(desk, "suFitxer1(3)", text::recuperarCopiaDeSeguretat,
            [](Desk d) { restoreBackup(d, text::compteOpcioBorraraTotaAnteriorment, racedata::manualBackup); }),
        command(desk, "suFitxer1(4)", text::recuperarCopiaDeSeguretatAutomatica,
            [](Desk d) { restoreBackup(d, text::compteOpcioBorraraTotaSortirPrograma, racedata::automaticBackup); }),
        Command::separator(),
        command(desk, "Toolbar1(17)", text::veureEstadisticaNoArribatsORetirats, showStatistics),
        command(desk, "Command2(6)", text::calcularRetrasTempsSortida, subtractOffsets),
        Command::menu("imports", text::importFinishes, importCommands(desk)),
        command(desk, "Command2(0)", text::entreCorredorsPerCalculaEl80, openDorsals80),
        desk.diplomas,
        Command::separator(),
        command(desk, "Toolbar1(18)", text::rozuzozizev, [](Desk) { platform::startProgram(platform::calculator()); })
            .when([isThere = !platform::calculator().isEmpty()] { return isThere; }),
        command(desk, "Command2(5)", text::zezavorur, [](Desk) { common::start(SmallProgram::timeCalculator); }),
        command(desk, "Command9", text::cronometre, [](Desk) { common::start(SmallProgram::stopwatch); }),
        Command::separator(),
        command(desk, "Command12", text::narrowStrip, [](Desk d) { d.setNarrow(true); }),
        Command::separator(),
        Command("suFitxer5", text::sortida, [&desk] { desk.window->close(); }),
    };
}
// clang-format on

Commands modifyMenu(Desk desk)
{
    const auto pasteCaption = [&desk] {
        const int copied = desk.entry().copiedDorsal();
        return copied ? text::enganxarCorredorDorsal.trimmed() + QString(" %1").arg(copied) : text::enganxarCorredor;
    };
    Commands entries = {copy(desk, "submodificar(1)", text::copiarCorredor),
        paste(desk, "submodificar(2)", text::enganxarCorredor, FinishEntry::Copied::kept).captioned(pasteCaption),
        Command::separator()};
    for (const auto& each : modes)
        if (each.once)
            entries.push_back(once(desk, indexed("submodificar", each.index), *each.once, each.mode));
    entries.insert(entries.end(),
        {Command::separator(),
            command(desk, "Command1(1)", text::anarAlPrimerRegistre1598, [](Desk d) { d.entry().select(0); }),
            command(desk, "Command1(0)", text::anarAUltimRegistre1597,
                [](Desk d) { d.entry().select(int(d.entry().rows().size()) - 1); })});
    return entries;
}

Commands passesMenu(Desk desk)
{
    Commands entries;
    for (const Passes& those : passes)
        entries.push_back(enterPasses(desk, indexed("clasEntrada1", int(entries.size())), those));
    return entries;
}

/// By hand or after each finish, the screens are only updated once one has been opened.
Commands screenMenu(Desk desk)
{
    screens::ScreenLink& screens = *desk.screens;
    const auto open = [&screens] {
        if (screens.bringToFront())
            return;
        if (const auto where = screens.askWhere())
            screens.open(*where);
    };
    const auto toggle = [&screens](Desk) { screens.setAutomatic(!screens.isAutomatic()); };
    return {
        // Bibs that are typed under its question are shown by their own command, and not by this one.
        Command("Command4", text::activarPantalla, open).withTip(text::obrePantallaVeureClassificacioActual),
        command(desk, "Command6", text::updateScreens, [&screens](Desk) { screens.update(); })
            .withTip(text::actualitzaClassificacionsAltraPantalla)
            .when([&screens] { return screens.isOpen() && !screens.isAutomatic(); }),
        command(desk, "Command35(0)", text::actualizaEnAutomatic, toggle).ticked([&screens] {
            return screens.isAutomatic();
        }),
    };
}

Commands helpMenu(Desk desk)
{
    const QString page = desk.race->installation().helpFile("Entrada.rtf");
    const QString video = desk.race->installation().helpFile("arribada.wmv");
    Commands entries = {command(desk, "subayuda(1)", text::ajudaGeneralEntradaCorredors,
        [page](Desk d) { showText(d, page, text::tutorialsEntradaCorredors); })};
    // An office may have its own.
    if (platform::exists(video))
        entries.push_back(
            command(desk, "Command11(1)", text::tutorials.caption(), [video](Desk) { platform::openDocument(video); }));
    entries.push_back(Command::separator());
    entries.push_back(command(desk, "subayuda(3)", text::aPropositDelProgramaDeTascor,
        [](Desk d) { platform::Window::open(new common::FrmAbout(d.window)); }));
    return entries;
}

}

Commands finishMenus(Desk desk)
{
    return {Command::menu("menu1", text::arxiu, fileMenu(desk)),
        Command::menu(editMenu, text::modificar, modifyMenu(desk)),
        Command::menu("clas1", text::classificacionsEspecials, passesMenu(desk)),
        Command::menu("menuPantalla", text::screens, screenMenu(desk)).shownWhen([&desk] {
            return !rules::withoutScreens.holdsFor(desk.race->kind());
        }),
        Command::menu("menuayuda", text::ajuda, helpMenu(desk))};
}

Commands finishTools(Desk desk)
{
    Commands tools;
    for (const auto& each : modes)
        tools.push_back(command(desk, indexed("Toolbar1", each.index), each.caption, [mode = each.mode](Desk d) {
            d.entry().press(mode);
        }).when([&desk, mode = each.mode] {
              return desk.entry().canPress(mode);
          }).ticked([&desk, mode = each.mode] {
                return desk.entry().isPressed(mode);
            }).withTip(each.tip));
    tools.insert(tools.end(),
        {Command::separator(), copy(desk, "Toolbar1(14)", text::copiar).withTip(text::copiarDadesCorredor),
            paste(desk, "Toolbar1(15)", text::enganxar, FinishEntry::Copied::forgotten)
                .withTip(text::enganxarInsertarDadesCorredor),
            Command::separator()});
    for (int index = 20; const Passes& those : passes) {
        const Command tool = enterPasses(desk, indexed("Toolbar1", index++), those).withTip(those.tip);
        tools.push_back(tool.shownWhen(tool.onWhen));
    }
    return tools;
}

Command sprintsOrHeats(Desk desk)
{
    const auto hasHeats = [&desk] { return rules::heatsReplaceTimes.holdsFor(desk.entry().book().kind()); };
    return Command("Command3", text::sprints, [&desk, hasHeats] {
        hasHeats() ? enterHeats(desk) : enterSprints(desk);
    }).captioned([hasHeats] {
          return (hasHeats() ? text::skySpeedButton : text::sprints).trimmed();
      }).shownWhen([&desk, hasHeats] {
        return hasHeats() || rules::withSprintsEntry.holdsFor(desk.entry().book().kind());
    });
}

Command removeFromStrip(Desk desk)
{
    return once(desk, "Command13(1)", text::borrar, EntryMode::remove);
}

}
