#include "common/stored_names.h"
#include "platform/files.h"
#include "platform/paths.h"
#include "platform/programs.h"
#include "platform/ui/documents.h"
#include "printing/texts.h"
#include "printing/ui/form_rich_text.h"
#include "racedata/backups.h"
#include "racedata/entries/status_listings.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "road/kind_rules.h"
#include "road/texts.h"
#include "road/ui/form_entrada.h"
#include "road/ui/form_entrada_class.h"
#include "setup/texts.h"

#include <QButtonGroup>
#include <QHBoxLayout>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QPushButton>
#include <QToolBar>
#include <QToolButton>

/// The commands of the finish entry: toolbar, menus, race buttons, and what they do.
namespace road {

using common::Change;
using common::Job;
using platform::Answer;
using platform::named;
using platform::on;
using racedata::Special;

namespace {

/// Buttons of the toolbar that work on entered riders, and their lines in the edit menu.
struct ModeCommand {
    EntryMode mode;
    platform::Text caption;
    platform::Text tip;
    const platform::Text* once = nullptr; ///< in the edit menu
};
const ModeCommand modeCommands[] = {
    {EntryMode::edit, text::shortEdit, text::editarElCorredorSeleccionat1578, &text::editarCorredor},
    {EntryMode::remove, text::borrar, text::borrarElCorredorSeleccionat, &text::suprimirCorredor},
    {EntryMode::insert, text::shortInsert, text::intercalarCorredorAlLlocSeleccionat, &text::intercalarCorredor},
    {EntryMode::time, text::canviarTemps, text::modificarElTempsDelCorredorSeleccionat, &text::canviarTemps},
    {EntryMode::laps, text::canviarVoltes, text::modificarLesVoltesDelCorredorSeleccionat, &text::canviarVoltes},
    {EntryMode::tie, text::exaequo, text::posarOTreureExaequo, &text::canviarExaequo},
    {EntryMode::withdrawn, text::shortWithdrawn, text::posarTreureCorredorsRetiratsCursa},
    {EntryMode::bonus, text::bonificacio, text::posarOTreureBonificacionsDeTemps},
    {EntryMode::penalty, text::penalitzacio, text::posarOTreurePenalitzacionsDeTemps},
};
constexpr int firstMode = 4; ///< number of the first one's button

/// The classifications that are won at passes, in the order of their menu.
struct SpecialCommand {
    Special kind;
    platform::Text caption;
    platform::Text tip;
};
const SpecialCommand specialCommands[] = {
    {Special::muntanya, text::muntanya, text::entrarDadesDeLaMuntanya},
    {Special::metesVolants, text::metesVolants556, text::entrarDadesDeLesMetesVolants},
    {Special::esprintsEspecials, text::esprintsEspecials557, text::entrarDadesDelsSprintsEspecials},
    {Special::interVolta, text::interVolta534, text::entrarDadesDeLaInterVolta},
    {Special::especial, text::classificacioEspecial, text::entrarDadesClassificacionsEspecials1596},
};
constexpr int firstSpecial = 20;

/// What the race buttons say, "T" first; the ninth race has no words of its own.
const platform::Text raceTips[]
    = {text::totsElsCorredors, text::nomesCorredorsPrimeraCursa, text::nomesCorredorsSegonaCursa,
        text::nomesCorredorsTerceraCursa, text::nomesCorredorsQuartaCursa, text::nomesCorredorsCinquenaCursa,
        text::nomesCorredorsSisenaCursa, text::solsCorredoresSeptimaCursa, text::solsCorredoresOctavaCursa};

QString captionOf(const SpecialCommand& command, const common::RegistreCursa& record)
{
    const QString own = command.kind == Special::especial ? record.nomClasEspecial.trimmed() : QString();
    return own.isEmpty() ? command.caption.trimmed() : own;
}

/// A command that cannot work yet is off.
QAction* add(QMenu* menu, const QString& name, int index, const QString& caption, std::function<void()> run)
{
    QAction* action = named(menu->addAction(caption), name, index);
    action->setEnabled(bool(run));
    if (run)
        on(action, &QAction::triggered, menu->parentWidget()->window(), [run] { run(); });
    return action;
}

/// Starts a program, when the computer has it.
std::function<void()> starts(const QString& program)
{
    return program.isEmpty() ? std::function<void()>() : [program] { platform::startProgram(program); };
}

}

void FormEntrada::buildToolbar()
{
    tools_ = named(new QToolBar, "Toolbar1");
    tools_->setMovable(false);
    addToolBar(tools_);
    const auto add = [&](int index, const QString& caption, const platform::Text& tip, std::function<void()> run) {
        auto* button = named(new QToolButton, "Toolbar1", index);
        button->setText(caption);
        button->setToolTip(tip.trimmed());
        // The keys stay where they are needed.
        button->setFocusPolicy(Qt::NoFocus);
        on(button, &QToolButton::clicked, this, [run] { run(); });
        tools_->addWidget(button);
        return button;
    };
    int index = firstMode;
    for (const ModeCommand& command : modeCommands) {
        auto* button = add(index++, command.caption.trimmed(), command.tip,
            [this, mode = command.mode] { act([&] { entry_->press(mode); }); });
        button->setCheckable(true);
        modes_.emplace_back(command.mode, button);
    }
    tools_->addSeparator();
    copy_ = add(14, text::copiar.trimmed(), text::copiarDadesCorredor, [this] { act([&] { entry_->copy(); }); });
    paste_ = add(15, text::enganxar.trimmed(), text::enganxarInsertarDadesCorredor,
        [this] { act([&] { entry_->paste(FinishEntry::Copied::forgotten); }); });
    tools_->addSeparator();
    for (size_t i = 0; i < std::size(specialCommands); ++i) {
        const SpecialCommand& command = specialCommands[i];
        if (racedata::isHeld(race().record(), command.kind))
            add(firstSpecial + int(i), captionOf(command, race().record()), command.tip,
                [this, kind = command.kind] { enterPasses(kind); });
    }
}

void FormEntrada::buildMenus()
{
    buildFileMenu();
    buildEditMenu();
    buildSpecialMenu();
    buildHelpMenu();
}

void FormEntrada::buildFileMenu()
{
    QMenu* menu = named(menuBar()->addMenu(text::arxiu.trimmed()), "menu1");
    add(menu, "suFitxer1", 2, text::copiaDeSeguretat.trimmed(),
        [this] { saveBackup(text::compteCopiaseguretatmasterSubstituira); });
    add(menu, "suFitxer1", 3, text::recuperarCopiaDeSeguretat.trimmed(),
        [this] { restoreBackup(text::compteOpcioBorraraTotaAnteriorment, racedata::manualBackup); });
    add(menu, "suFitxer1", 4, text::recuperarCopiaDeSeguretatAutomatica.trimmed(),
        [this] { restoreBackup(text::compteOpcioBorraraTotaSortirPrograma, racedata::automaticBackup); });
    menu->addSeparator();
    add(menu, "Toolbar1", 17, text::veureEstadisticaNoArribatsORetirats.trimmed(), [this] { showStatistics(); });
    add(menu, "Command2", 6, text::calcularRetrasTempsSortida.trimmed(), [this] { subtractOffsets(); });
    add(menu, "Command2", 0, text::entreCorredorsPerCalculaEl80.trimmed(), {});
    menu->addSeparator();
    add(menu, "Toolbar1", 18, text::rozuzozizev.trimmed(), starts(platform::calculator()));
    add(menu, "Command2", 5, text::zezavorur.trimmed(), starts(platform::ownProgram("Rozuzozizev")));
    add(menu, "Command9", -1, text::cronometre.trimmed(), starts(platform::ownProgram("Zadidaroza")));
    menu->addSeparator();
    add(menu, "Command12", -1, text::narrowStrip.trimmed(), [this] { setNarrow(true); });
    menu->addSeparator();
    add(menu, "suFitxer5", -1, text::sortida.trimmed(), [this] { leaveTo(Job::none); });
}

void FormEntrada::buildEditMenu()
{
    editMenu_ = named(menuBar()->addMenu(text::modificar.trimmed()), "modificar");
    add(editMenu_, "submodificar", 1, text::copiarCorredor.trimmed(), [this] { act([&] { entry_->copy(); }); });
    pasteAction_ = add(editMenu_, "submodificar", 2, text::enganxarCorredor.trimmed(),
        [this] { act([&] { entry_->paste(FinishEntry::Copied::kept); }); });
    editMenu_->addSeparator();
    int index = firstMode;
    for (const ModeCommand& command : modeCommands)
        if (command.once)
            edits_.emplace_back(command.mode,
                add(editMenu_, "submodificar", index++, command.once->trimmed(),
                    [this, mode = command.mode] { act([&] { entry_->doOnce(mode); }); }));
    editMenu_->addSeparator();
    const auto goTo = [this](bool last) { act([&] { entry_->select(last ? int(entry_->rows().size()) - 1 : 0); }); };
    add(editMenu_, "Command1", 1, text::anarAlPrimerRegistre1598.trimmed(), [goTo] { goTo(false); });
    add(editMenu_, "Command1", 0, text::anarAUltimRegistre1597.trimmed(), [goTo] { goTo(true); });
}

void FormEntrada::buildSpecialMenu()
{
    QMenu* menu = named(menuBar()->addMenu(text::classificacionsEspecials.trimmed()), "clas1");
    int index = 0;
    for (const SpecialCommand& command : specialCommands) {
        const bool held = racedata::isHeld(race().record(), command.kind);
        add(menu, "clasEntrada1", index++, captionOf(command, race().record()),
            held ? [this, kind = command.kind] { enterPasses(kind); } : std::function<void()>());
    }
}

void FormEntrada::buildHelpMenu()
{
    QMenu* menu = named(menuBar()->addMenu(text::ajuda.trimmed()), "menuayuda");
    const common::Folders& folders = race().installation().folders();
    add(menu, "subayuda", 1, text::ajudaGeneralEntradaCorredors.trimmed(), [this, &folders] {
        open(new printing::FormRichText(folders,
            {platform::joined(folders.ajuda, "Entrada.rtf"), text::tutorialsEntradaCorredors.trimmed()}, this));
    });
    const QString video = platform::joined(folders.ajuda, "arribada.wmv");
    add(menu, "Command11", 1, text::tutorials.caption(),
        platform::exists(video) ? [video] { platform::openDocument(video); } : std::function<void()>());
}

void FormEntrada::buildRaceButtons(QBoxLayout* into)
{
    const int count = racedata::racesOf(race().record(), race().kind());
    races_ = new QButtonGroup(this);
    if (count == 0)
        return;
    auto* row = new QHBoxLayout;
    row->setSpacing(8);
    // Races with types of their own are never entered together.
    const int first = rules::withSeveralRaces.holdsFor(race().kind().category) ? 1 : 0;
    for (int number = first; number <= count; ++number) {
        auto* button = named(new QPushButton(number ? QString::number(number) : QString("T")), "Command5", number);
        if (size_t(number) < std::size(raceTips))
            button->setToolTip(raceTips[number].trimmed());
        button->setCheckable(true);
        button->setFocusPolicy(Qt::NoFocus);
        races_->addButton(button, number);
        row->addWidget(button);
        onlyWide_.push_back(button);
    }
    row->addStretch(1);
    into->addLayout(row);
    on(races_, &QButtonGroup::idClicked, this, [this](int number) { chooseRace(number); });
}

void FormEntrada::buildStrip(QBoxLayout* into)
{
    strip_ = new QWidget;
    auto* column = new QVBoxLayout(strip_);
    column->setContentsMargins(0, 0, 0, 0);
    const auto add = [&](int index, const platform::Text& caption, std::function<void()> run) {
        auto* button = named(new QPushButton(caption.trimmed()), "Command13", index);
        button->setFocusPolicy(Qt::TabFocus);
        on(button, &QPushButton::clicked, this, [run] { run(); });
        column->addWidget(button);
    };
    add(1, text::borrar, [this] { act([&] { entry_->doOnce(EntryMode::remove); }); });
    add(0, text::classificacions, [this] { leaveTo(Job::classifications); });
    add(2, text::wideWindow, [this] { setNarrow(false); });
    strip_->hide();
    into->addWidget(strip_);
}

void FormEntrada::displayCommands()
{
    for (const auto& [mode, button] : modes_) {
        button->setEnabled(entry_->canPress(mode));
        button->setChecked(entry_->isPressed(mode));
    }
    for (const auto& [mode, action] : edits_)
        action->setEnabled(entry_->canPress(mode));
    const bool canMove = !entry_->rows().empty() && !entry_->showsWithdrawn();
    const int copied = entry_->copiedDorsal();
    copy_->setEnabled(canMove);
    paste_->setEnabled(canMove && copied);
    pasteAction_->setEnabled(canMove && copied);
    pasteAction_->setText(copied ? text::enganxarCorredorDorsal.trimmed() + QString(" %1").arg(copied)
                                 : text::enganxarCorredor.trimmed());
    if (QAbstractButton* button = races_->button(entry_->book().number()))
        button->setChecked(true);
}

void FormEntrada::saveBackup(const platform::Text& warning)
{
    if (!platform::agrees(
            this, {warning, {}, text::creacioUnaCopiaDeSeguretat.trimmed(), {Answer::ok, Answer::cancel}}))
        return;
    act([&] {
        race().store({}, [](platform::Transaction& transaction) {
            racedata::copiaSeguretatTaula(transaction, tables::riders, racedata::manualBackup);
        });
    });
}

void FormEntrada::restoreBackup(const platform::Text& warning, const QString& backup)
{
    if (!platform::agrees(
            this, {warning, {}, text::substitucioBaseDadesCopiaSeguretat.trimmed(), {Answer::ok, Answer::cancel}}))
        return;
    act([&] {
        race().store(Change::riders | Change::finishes | Change::places, [&](platform::Transaction& transaction) {
            racedata::recuperaCopiaSeguretat(transaction, tables::riders, backup);
        });
        entry_->goToDorsal();
    });
}

void FormEntrada::subtractOffsets()
{
    const auto& warning = text::estaOpcioRestaraIndividualmentTempsShagi;
    if (platform::agrees(this, {warning, {}, text::restaDeTemps3141.trimmed(), {Answer::ok, Answer::cancel}}))
        act([&] { entry_->book().restaDifTemps(); });
}

void FormEntrada::showStatistics()
{
    const QString path = race().file("retirats.txt");
    const auto riders = racedata::readRows<racedata::Rider>(race().database(), tables::riders,
        racedata::columnsNamed<racedata::Rider>({"dorsal", "retirat"}),
        "WHERE " + entry_->book().arrivals().race().condition() + " ORDER BY dorsal");
    platform::writeLines(path, racedata::escriuPendentsRetirats(riders));
    open(new printing::FormRichText(
        race().installation().folders(), {path, text::estadistiquesActualsDeEntrada.trimmed()}, this));
}

void FormEntrada::enterPasses(Special kind)
{
    entraPassos(sharedRace(), kind, this);
}

}
