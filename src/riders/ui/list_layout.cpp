#include "platform/ui/entry_box.h"
#include "printing/texts.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "riders/ui/form_llistat_master.h"
#include "riders/ui/list_grid.h"
#include "setup/texts.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QMenuBar>
#include <QPushButton>
#include <QToolBar>
#include <QToolButton>
#include <QVBoxLayout>

/// The bars and menus of the rider list.
namespace riders {

using common::Job;
using platform::as;
using platform::named;
using platform::on;

namespace {

/// The buttons that work on the current rider; those that stay pressed do it again with every
/// rider who is chosen.
struct ToolCommand {
    int index; ///< in Toolbar1
    Command command;
    platform::Text caption;
    platform::Text tip;
    bool stays = true;
};
const ToolCommand toolCommands[] = {
    {7, Command::newRider, text::toolNew, text::entradaRegistreDeDadesNou, false},
    {8, Command::deleteRiders, text::toolDelete, text::borrarRegistre},
    {9, Command::editRider, text::toolEdit, text::editarRegistre},
    {10, Command::changeBib, text::dorsal, text::modificarDorsal},
    {11, Command::changeCategory, text::categoria, text::modificarCategoria},
    {12, Command::changeTransponder, text::transponder, text::cambiarNumeroDeTransponder},
};
constexpr int filterIndex = 17;

struct SetButton {
    ColumnSet set;
    const char* caption;
    platform::Text tip;
};
const SetButton setButtons[] = {
    {ColumnSet::format, "FO", text::columnsFormat},
    {ColumnSet::transponders, "TR", text::columnsTransponders},
    {ColumnSet::all, "TO", text::columnsAll},
    {ColumnSet::punts, "UCI", text::columnsRankings},
};

}

void FormLlistatMaster::buildToolbar()
{
    tools_ = named(new QToolBar, "Toolbar1");
    tools_->setMovable(false);
    addToolBar(tools_);
    for (const ToolCommand& tool : toolCommands) {
        auto* button = named(new QToolButton, "Toolbar1", tool.index);
        button->setText(tool.caption.caption());
        button->setToolTip(tool.tip.trimmed());
        button->setFocusPolicy(Qt::NoFocus);
        button->setCheckable(tool.stays);
        on(button, &QToolButton::clicked, this,
            [this, command = tool.command](bool pressed) { press(command, pressed); });
        tools_->addWidget(button);
        modes_.emplace_back(tool.command, button);
    }
    tools_->addSeparator();

    filterButton_ = named(new QToolButton, "Toolbar1", filterIndex);
    filterButton_->setCheckable(true);
    filterButton_->setToolTip(text::ferUnaBusquedaDeterminada.trimmed());
    filterButton_->setFocusPolicy(Qt::NoFocus);
    on(filterButton_, &QToolButton::clicked, this, [this] {
        if (list_->activeFilter())
            return endFilter();
        filterButton_->setChecked(false);
        editMenu_->popup(filterButton_->mapToGlobal(filterButton_->rect().bottomLeft()));
    });
    tools_->addWidget(filterButton_);

    markBox_ = named(new QComboBox, "Combo3");
    markBox_->setToolTip(text::estableixModeComActuaraDobleclicRatoli.trimmed());
    markBox_->setFocusPolicy(Qt::TabFocus);
    markBox_->addItem(text::marcarClassificacions.caption());
    const std::vector<ListMark>& marks = listMarks();
    for (int place = 0; place < int(marks.size()); ++place)
        if (holds(marks[size_t(place)].when, list_->setting()))
            markBox_->addItem(captionOf(marks[size_t(place)], list_->setting()), place);
    on(markBox_, &QComboBox::activated, this, [this](int entry) {
        mark_ = entry == 0 ? nullptr : &listMarks()[size_t(markBox_->itemData(entry).toInt())];
        pressed_.reset();
        if (mark_ && mark_->column == QLatin1String("orden"))
            list_->setView({ColumnSet::punts, list_->view().identity, list_->view().team});
        display();
        grid_->setFocus();
    });
    tools_->addWidget(markBox_);

    if (holds(When::masterPrincipal, list_->setting())) {
        auto* sanctions = named(new QToolButton, "Command3", 1);
        sanctions->setText(text::toolSanctions.trimmed());
        sanctions->setToolTip(text::activaBotoMarcarDblClicCorredors.trimmed());
        sanctions->setCheckable(true);
        sanctions->setFocusPolicy(Qt::NoFocus);
        on(sanctions, &QToolButton::toggled, this, [this](bool pressed) { marksSanctions_ = pressed; });
        tools_->addWidget(sanctions);
    }

    auto* gap = new QWidget;
    gap->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    tools_->addWidget(gap);
    bibSearch_ = new platform::EntryBox("Text1", platform::EntryKind::digits, 4);
    bibSearch_->setLimits(1, 9999);
    bibSearch_->setPlaceholderText(text::busquedaDeDorsal.trimmed());
    bibSearch_->setToolTip(text::busquedaDeDorsal.trimmed());
    bibSearch_->setFixedWidth(150);
    on(bibSearch_, &platform::EntryBox::entered, this, [this] {
        const QString bib = bibSearch_->text();
        bibSearch_->clear();
        act([&] {
            if (const auto row = list_->search(listSearches().front(), bib))
                display(list_->rows()[size_t(*row)]->id);
            else
                say(text::corredorNoTrobat.trimmed());
        });
        grid_->setFocus();
    });
    tools_->addWidget(bibSearch_);
}

void FormLlistatMaster::buildMenus()
{
    // Only later: this may be the work of one of them.
    for (QAction* old : menuBar()->actions())
        old->menu()->deleteLater();
    menuBar()->clear();
    actions_.clear();
    for (const MenuEntry& entry : listMenus(list_->setting(), installation_.raceCategories())) {
        QMenu* menu = named(menuBar()->addMenu(entry.caption), entry.name);
        fillMenu(menu, entry.entries);
        if (menu->objectName() == "menuEdicio")
            editMenu_ = menu;
        if (menu->objectName() == "MenuModificar")
            modifyMenu_ = menu;
    }
}

void FormLlistatMaster::fillMenu(QMenu* menu, const std::vector<MenuEntry>& entries)
{
    for (const MenuEntry& entry : entries) {
        if (entry.isLine()) {
            menu->addSeparator();
        } else if (entry.isMenu()) {
            fillMenu(named(menu->addMenu(entry.caption), entry.name, entry.index), entry.entries);
        } else {
            QAction* action = named(menu->addAction(entry.caption), entry.name, entry.index);
            on(action, &QAction::triggered, this, [this, entry] { act([&] { run(entry); }); });
            actions_.emplace_back(entry, action);
        }
    }
}

QBoxLayout* FormLlistatMaster::viewBar()
{
    auto* bar = new QHBoxLayout;
    bar->setSpacing(8);
    raceRow_ = new QHBoxLayout;
    raceRow_->setSpacing(4);
    bar->addLayout(raceRow_);
    buildRaceButtons();

    sorted_ = named(new QCheckBox(text::ordenatPer.caption()), "Check1");
    sorted_->setChecked(true);
    sorted_->setFocusPolicy(Qt::TabFocus);
    order_ = as("quiet", named(new QLabel, "LabelTipusdeMaster"));
    on(sorted_, &QCheckBox::toggled, this, [this](bool sorted) {
        sorted_->setText((sorted ? text::ordenatPer : text::senseOrdenar).caption());
        list_->setSorted(sorted);
        display();
    });
    bar->addWidget(sorted_);
    bar->addWidget(order_, 1);

    if (common::rules::repeatedBibsOffered.holdsFor(list_->setting().kind)) {
        auto* repeated = named(new QCheckBox(text::repeatedBibsAllowed.trimmed()), "Check4");
        repeated->setChecked(list_->setting().record.dorsalsRepetits == 1);
        on(repeated, &QCheckBox::toggled, this, [this](bool allowed) {
            race().changeRecord([&](common::RegistreCursa& record) { record.dorsalsRepetits = allowed; });
        });
        bar->addWidget(repeated);
    }

    setButtons_ = new QButtonGroup(this);
    int index = 0;
    for (const SetButton& entry : setButtons) {
        auto* button = named(new QToolButton, "Command29", index++);
        button->setText(entry.caption);
        button->setToolTip(entry.tip.trimmed());
        button->setCheckable(true);
        button->setFocusPolicy(Qt::NoFocus);
        setButtons_->addButton(button, int(entry.set));
        bar->addWidget(button);
    }
    on(setButtons_, &QButtonGroup::idClicked, this, [this](int set) {
        show({ColumnSet(set), list_->view().identity, list_->view().team});
    });
    return bar;
}

void FormLlistatMaster::buildRaceButtons()
{
    delete raceButtons_;
    raceButtons_ = new QButtonGroup(this);
    if (list_->races().size() > 1)
        for (const ListRace& race : list_->races()) {
            auto* button = named(new QToolButton, "Command1", race.number);
            button->setText(race.caption);
            button->setToolTip(race.number ? text::raceOfEvent.with(race.number) : text::totaLaInscripcio.trimmed());
            button->setCheckable(true);
            button->setFocusPolicy(Qt::TabFocus);
            raceButtons_->addButton(button, race.number);
            raceRow_->addWidget(button);
        }
    on(raceButtons_, &QButtonGroup::idClicked, this, [this](int number) { act([&] { chooseRace(number); }); });
}

QBoxLayout* FormLlistatMaster::selectionBar()
{
    auto* bar = new QHBoxLayout;
    bar->setSpacing(4);
    struct Step {
        const char* name;
        const char* caption;
        platform::Text tip;
        int (*row)(int current, int last);
    };
    static const Step steps[] = {
        {"botoPrimerRegistre", "|<", text::anarAlPrimerRegistre, [](int, int) { return 0; }},
        {"botoRegistreAtras", "<", text::anarAlRegistreAnterior,
            [](int current, int) { return std::max(current - 1, 0); }},
        {"botoRegistreAbant", ">", text::anarAlSeguentRegistre,
            [](int current, int last) { return std::min(current + 1, last); }},
        {"botoUltimRegistre", ">|", text::anarAUltimRegistre, [](int, int last) { return last; }},
    };
    for (const Step& step : steps) {
        auto* button = named(new QToolButton, step.name);
        button->setText(step.caption);
        button->setToolTip(step.tip.trimmed());
        button->setFocusPolicy(Qt::TabFocus);
        on(button, &QToolButton::clicked, this, [this, &step] {
            grid_->goTo(step.row(grid_->currentRow(), int(list_->rows().size()) - 1));
            grid_->setFocus();
        });
        bar->addWidget(button);
        steps_.push_back(button);
    }
    bar->addSpacing(16);
    bar->addWidget(as("quiet", new QLabel(text::club.caption())));
    club_ = new platform::EntryBox("Text3");
    club_->setMaximumWidth(280);
    club_->setToolTip(text::buscaEquipSegonsCadenaTextSeleccionada.trimmed());
    bar->addWidget(club_, 1);
    const auto add
        = [&](const char* name, const platform::Text& caption, const platform::Text& tip, ClubChange change) {
              auto* button = named(new QPushButton(caption.caption()), name);
              button->setToolTip(tip.trimmed());
              on(button, &QPushButton::clicked, this, [this, change] { changeClubs(change, club_->text()); });
              bar->addWidget(button);
              steps_.push_back(button);
          };
    add("Command5", text::canviDeClub1003, text::buscaEquipSegonsCadenaTextSeleccionada, ClubChange::fusio);
    add("Command6", text::canviDePublicitat, text::llistaPublicitatsHaInscripcioSegonsEquip, ClubChange::unificacio);
    on(static_cast<platform::EntryBox*>(club_), &platform::EntryBox::entered, this,
        [this] { changeClubs(ClubChange::fusio, club_->text()); });
    bar->addStretch(1);
    return bar;
}

void FormLlistatMaster::buildJobButtons()
{
    struct JobButton {
        int index;
        Job job;
        platform::Text caption;
        platform::Text tip;
    };
    static const JobButton jobs[] = {
        {0, Job::raceData, text::raceSettings, text::entrarModulDadesCursa1875},
        {2, Job::lapTiming, text::lapTiming, text::programaEntradaTempsEnDirecteBtt},
        {5, Job::timeTrialTiming, text::timeTrialTiming, text::programaEntradaTempsCriYDescens},
        {1, Job::finishEntry, text::finishEntryJob, text::entrarModulEntradaDadesCorredors},
    };
    addButton("Command2(3)", text::sortida.caption(), Role::quiet, [this] {
        close();
    })->setToolTip(text::sortlirMenuPrincipalCreaCopiaSeguretat.trimmed());
    if (!list_->setting().isRace())
        return;
    const bool isTimeTrial = common::rules::classifiedInTheTiming.holdsFor(list_->setting().kind);
    for (const JobButton& entry : jobs) {
        auto* button = addButton(QString("Command2(%1)").arg(entry.index), entry.caption.caption(),
            entry.job == Job::finishEntry ? Role::main : Role::quiet, [this, job = entry.job] { goOnWith({job}); });
        button->setToolTip(entry.tip.trimmed());
        button->setFocusPolicy(Qt::TabFocus);
        leadsTo(entry.job, button);
        if (entry.job == Job::lapTiming || entry.job == Job::timeTrialTiming)
            button->setEnabled((entry.job == Job::timeTrialTiming) == isTimeTrial);
    }
}

}
