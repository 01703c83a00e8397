#include "setup/ui/laps/form_btt.h"

#include "common/texts.h"
#include "common/ui/small_programs.h"
#include "platform/failure.h"
#include "platform/files/paths.h"
#include "platform/ui/boxes/choice_box.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "racedata/timing/start_offsets.h"
#include "setup/laps/group_setup.h"
#include "setup/laps/race_choices.h"
#include "setup/texts.h"
#include "setup/ui/categories/pick_categories.h"
#include "setup/ui/laps/group_panel.h"

#include <QGridLayout>
#include <QMenu>
#include <QStackedWidget>
#include <QTabBar>

namespace setup {

using platform::Command;
using platform::Label;
using platform::named;
using platform::NumberBox;
using platform::on;
using platform::Options;
using racedata::LapSetup;
using racedata::StartType;

namespace {

struct Titles {
    platform::Text window;
    platform::Text races;
};

Titles titlesOf(common::RaceCategory category)
{
    switch (category) {
    case common::RaceCategory::cicloCross:
        return {text::seleccioTascorDeCicloCross, text::numeroTascorSeparatCicloCross};
    case common::RaceCategory::mountainBike:
        return {text::seleccioDeTascorBtt, text::numeroTascorSeparatBtt};
    default:
        return {text::seleccioTascorDeCircuit, text::numeroTascorSeparatCircuit};
    }
}

}

FormBTT::FormBTT(std::shared_ptr<common::Race> shared, platform::Reply<> done, QWidget* opener)
    : SettingsWindow("FormBTT", std::move(shared), std::move(done), opener)
{
    const Titles titles = titlesOf(race().kind().category);
    setTitle(titles.window, race().record().titolCursa);
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    body()->addLayout(columns, 1);
    columns->addLayout(eventColumn(titles.races));
    columns->addLayout(groupColumn(), 1);
    addButtons();
    resize(1240, 640);

    carregaDades(emptyGroups(1));
    try {
        storeDiscipline(race(), disciplineOf(race()));
        load(racedata::ownLapSetup(race()));
    } catch (const platform::Failure& failure) {
        say(failure.message());
    }
    begin(stored());
}

// ---- Layout

QLayout* FormBTT::eventColumn(const QString& racesTitle)
{
    auto* column = new QVBoxLayout;
    QGridLayout* groups = sheet(column, text::grupsDeVoltes);
    groups->addWidget(groupCount_ = new platform::ChoiceBox("Combo2"), 0, 0);
    for (int count = 1; count <= LapSetup::mostGroups; ++count)
        groupCount_->addItem(QString::number(count));
    groups->addWidget(commands().button(Command("Command3", text::tipusDeSeleccio, [this] { offerPresets(); })), 0, 1);
    groups->addWidget(repeated_ = named(new platform::CheckBox(text::acepteCategoriesRepetides), "Check1"), 1, 0, 1, 2);
    repeated_->setChecked(race().record().repeatsCategories());

    QGridLayout* races = sheet(column, racesTitle);
    races_ = new Options("Option2", 0,
        {text::enUnaCursa, text::enDosTascor, text::enTresTascor, text::enCuatreTascor, text::enCincTascor}, 2);
    races->addWidget(races_, 0, 0, 1, 2);
    races->addWidget(platform::as("quiet", new Label(text::raceOfEachGroup)), 1, 0);
    races->addWidget(code_ = named(new Label, "Text5"), 1, 1);

    start_ = new Options("Option1", 0, {text::totsJunts, text::perGrups, text::perCategories, text::startOneByOne}, 2);
    sheet(column, text::tipusDeSortida)->addWidget(start_);

    discipline_ = new Options("Option12", 0, {text::crossCountry, text::marathon}, 2);
    sheet(column, text::lapDiscipline)->addWidget(discipline_);
    discipline_->choose(int(disciplineOf(race())));
    column->addStretch(1);

    on(groupCount_, &QComboBox::activated, this, [this] { changeGroupCount(); });
    races_->changed = [this] { changeRaces(); };
    start_->changed = [this] { changeStart(); };
    return column;
}

QLayout* FormBTT::groupColumn()
{
    auto* column = new QVBoxLayout;
    column->addWidget(tabs_ = platform::as("many", named(new QTabBar, "TabStrip1")));
    tabs_->setUsesScrollButtons(false);
    tabs_->setExpanding(false);
    tabs_->setDrawBase(false);
    column->addWidget(pages_ = new QStackedWidget, 1);

    auto* hint = platform::as("quiet", named(new Label(text::perqueFuncioniCorrectamentShanPosarFacin), "Label4"));
    hint->setWordWrap(true);
    auto* categories
        = commands().button(Command("Command2", text::modificarCategories, [this] { changeCategories(); }));
    auto* foot = new QHBoxLayout;
    foot->addWidget(hint, 1);
    foot->addWidget(categories);
    column->addLayout(foot);

    on(tabs_, &QTabBar::currentChanged, this, [this](int index) { pages_->setCurrentIndex(index); });
    on(tabs_, &QTabBar::tabBarClicked, this, [this](int index) { showGroup(index); });
    return column;
}

void FormBTT::addButtons()
{
    addButton(common::pocketCalculator("Image1", text::pocketCalculator), Role::aside);
    addButton(
        Command("Command1(1)", text::gravar, [this] { storeAsPreset(); }).withTip(text::desarSeleccioComPredeterminada),
        Role::aside);
    addButton(Command("leave", text::sortirSenseModificar, [this] { closeUnstored(); }));
    addButton(Command("Command1(0)", text::continuar, [this] { storeForRace(); }), Role::main);
}

// ---- Between the set-up and the controls

void FormBTT::load(const QString& path)
{
    const racedata::LapSetupRead read = racedata::lleguirFitxer(race(), path);
    carregaDades(read.setup);
    say(read.complaint);
}

void FormBTT::carregaDades(LapSetup setup)
{
    say({});
    setup_ = std::move(setup);
    divisions_.clear();
    startsOfAll_.clear();
    const int count = int(setup_.groups.size());
    if (count == 1)
        activaOpcionsCursa(setup_, 1);
    groupCount_->setCurrentIndex(count - 1);
    races_->choose(setup_.races - 1);
    enableOptions(*races_, [count](int place) { return place < count; });
    start_->choose(int(setup_.start));
    enableOptions(*start_, [count](int place) { return count > 1 || StartType(place) != StartType::byGroups; });
    code_->setText(setup_.codiCombinacio());

    // Without the focus in them the panels go quietly.
    groupCount_->setFocus();
    qDeleteAll(std::exchange(panels_, {}));
    while (tabs_->count() > 0)
        tabs_->removeTab(0);
    for (int number = 1; number <= count; ++number)
        addPanel(number);
    showGroup(0);
}

void FormBTT::addPanel(int number)
{
    const QStringList tips = {text::ponerCarreraMasCategoriaMayorNumero, text::ponerCarreraSegundaImportanciaSegundo,
        text::ponerCarreraTerceraImportanciaTercer, text::ponerCarreraCuartaImportanciaCuartoMayor};
    auto* panel = new GroupPanel(setup_, number);
    QWidget* before = panels_.empty() ? static_cast<QWidget*>(tabs_) : panels_.back()->boxes().back();
    panels_.push_back(panel);
    pages_->addWidget(panel);
    tabs_->setTabToolTip(tabs_->addTab(QString::number(number) + text::grupVoltes.trimmed()), tips.value(number - 1));

    panel->races().changed = [this] { carregaVariables(); };
    for (QWidget* button : panel->races().findChildren<QRadioButton*>())
        setTabOrder(std::exchange(before, button), button);
    for (NumberBox* box : panel->boxes()) {
        setTabOrder(std::exchange(before, box), box);
        on(box, &QLineEdit::editingFinished, this, [this, panel] {
            NumberBox* wrong = platform::firstWrong(panel->boxes());
            say(wrong ? wrong->problem() : QString(), wrong);
        });
    }
}

void FormBTT::carregaVariables()
{
    for (const GroupPanel* panel : panels_)
        panel->collect(setup_);
    code_->setText(setup_.codiCombinacio());
}

void FormBTT::showGroup(int index)
{
    if (index < 0)
        return;
    tabs_->setCurrentIndex(index);
    NumberBox* laps = panels_.at(size_t(index))->boxes().front();
    laps->setFocus();
    laps->selectAll();
}

// ---- Changes

void FormBTT::changeGroupCount()
{
    const int count = groupCount_->currentIndex() + 1;
    const int before = int(setup_.groups.size());
    if (count != before
        && platform::confirmsLoss(this, text::compteCanviesNumeroTascorBorraraTot, text::modificacioDeTascor))
        carregaDades(emptyGroups(count));
    else
        groupCount_->setCurrentIndex(before - 1);
}

void FormBTT::changeRaces()
{
    divisions_[setup_.races] = setup_.groups;
    activaOpcionsCursa(setup_, races_->chosen() + 1);
    if (const auto former = divisions_.find(setup_.races); former != divisions_.end())
        for (size_t group = 0; group < setup_.groups.size(); ++group)
            setup_.groups[group].race = former->second[group].race;
    for (GroupPanel* panel : panels_)
        panel->showRaces(setup_);
    carregaVariables();
}

void FormBTT::changeStart()
{
    setup_.start = StartType(start_->chosen());
    for (GroupPanel* panel : panels_)
        panel->offerStarts(setup_.start);
}

void FormBTT::offerPresets()
{
    const QString folder = race().installation().folders().btt;
    const QStringList names = platform::fileNames(folder, "*.txt");
    if (names.isEmpty())
        return say(text::noLapPresets.with(folder));
    auto* list = named(new QMenu(this), "File1");
    list->setAttribute(Qt::WA_DeleteOnClose);
    for (const QString& name : names)
        on(named(list->addAction(QString(name).replace(u'&', "&&")), name), &QAction::triggered, this,
            [this, path = platform::joined(folder, name)] { attempt([&] { load(path); }); });
    const auto* button = findChild<QWidget*>("Command3");
    list->popup(button->mapToGlobal(button->rect().bottomLeft()));
}

void FormBTT::changeCategories()
{
    if (!numbersAreSound())
        return;
    const int index = tabs_->currentIndex();
    const auto take = [this, index](const common::CategorySet& picked) {
        LapSetup changed = setup_;
        giveCategories(changed.groups.at(size_t(index)), picked);
        std::vector<racedata::LapGroup> starts;
        std::ranges::transform(panels_, std::back_inserter(starts), &GroupPanel::starts);
        auto known = startsOfAll_;
        for (const racedata::LapGroup& group : starts)
            known.insert(known.end(), group.categories.begin(), group.categories.end());
        carregaDades(changed);
        startsOfAll_ = known;
        panels_[size_t(index)]->showStarts({.categories = known});
        for (size_t group = 0; group < starts.size(); ++group)
            panels_[group]->showStarts(starts[group]);
        showGroup(index);
    };
    pickCategoriesOrNone(this, race().database(), setup_.group(index + 1).categorySet(), {this, take});
}

// ---- Leaving

bool FormBTT::numbersAreSound()
{
    for (size_t index = 0; index < panels_.size(); ++index) {
        if (NumberBox* wrong = platform::firstWrong(panels_[index]->boxes())) {
            showGroup(int(index));
            wrong->setFocus();
            say(wrong->problem(), wrong);
            return false;
        }
    }
    carregaVariables();
    return true;
}

bool FormBTT::mayBeStored()
{
    if (!numbersAreSound())
        return false;
    const auto accepts = [this](int group, const platform::Text& question, const QString& title) {
        if (group == 0 || platform::confirms(this, question, title))
            return true;
        showGroup(group - 1);
        return false;
    };
    if (!accepts(groupWithoutLaps(setup_), text::noEntresNumeroVoltesPorCada, text::faltaElNumeroDeVoltes)
        || !accepts(groupWithoutRiders(setup_), text::nobodyRidesInGroup, text::grupsDeVoltes)
        || !accepts(groupWithMoreLaps(setup_), text::laterGroupRidesMore, text::grupsDeVoltes))
        return false;
    const QStringList repeated = repeatedCategories(setup_);
    if (repeated.isEmpty() || repeated_->isChecked())
        return mayReplaceOwnStarts();
    say(QString("%1 %2 -  %3")
            .arg(text::compteLesCategories, repeated.join(" - "), text::estanRepetidesAixiNoPotContinuar));
    return false;
}

/// Those that riders have got one by one.
bool FormBTT::mayReplaceOwnStarts()
{
    const auto& before = opened_.read.setup;
    const bool areOwn = !before || before->start == StartType::individual;
    return !areOwn || setup_.start == StartType::individual || !racedata::haveOffsets(race().database())
        || platform::confirmsLoss(this, text::ownStartsWillGo);
}

void FormBTT::storeForRace()
{
    const auto settled = mayBeStored() ? toStore() : std::nullopt;
    if (!settled)
        return;
    storeDiscipline(race(), settled->discipline);
    closeStored(storeOwnSetup(race(), settled->setup.value_or(setup_), settled->repeatsCategories));
}

void FormBTT::storeAsPreset()
{
    if (!mayBeStored())
        return;
    const QString prompt = QString("%1 %2)").arg(text::entraNomFitxerDesa, race().installation().folders().btt);
    const QString name
        = platform::askForText(this, {text::entraNomFitxerDesa, "tta", text::desarSeleccioComPredeterminada, prompt})
              .value_or(QString())
              .trimmed();
    if (name.isEmpty() || !showsWhatIsStored())
        return;
    storeDiscipline(race(), Discipline(discipline_->chosen()));
    closeStored(storeNamedSetup(race(), setup_, repeated_->isChecked(), name));
}

LapSettings FormBTT::stored()
{
    race().lookForForeignChanges();
    return {racedata::readLapSetup(racedata::ownLapSetup(race())), race().record().repeatsCategories(),
        disciplineOf(race())};
}

LapSettings FormBTT::entered()
{
    carregaVariables();
    return {setup_, repeated_->isChecked(), Discipline(discipline_->chosen())};
}

}
