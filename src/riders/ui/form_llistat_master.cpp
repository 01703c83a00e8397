#include "riders/ui/form_llistat_master.h"

#include "common/list_format.h"
#include "common/race_folder.h"
#include "platform/failure.h"
#include "platform/ui/entry_box.h"
#include "racedata/licence_files.h"
#include "racedata/race_categories.h"
#include "racedata/texts.h"
#include "racedata/transponders.h"
#include "riders/entry_rules.h"
#include "riders/leaving.h"
#include "riders/texts.h"
#include "riders/ui/list_grid.h"
#include "riders/ui/quick_entry_panel.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QStatusBar>
#include <QToolButton>
#include <QVBoxLayout>

namespace riders {

using common::Change;
using common::Job;
using platform::named;
using platform::on;

/// The riders of a challenge are those of its category.
static common::CategorySet firstCategories(const racedata::MasterChoice& master)
{
    const QString category = ListSetting::ofMaster(master).series.categoriaChallenge;
    return category.isEmpty() ? common::CategorySet()
                              : racedata::zuzazivCategories(platform::Database(master.path), category);
}

FormLlistatMaster::FormLlistatMaster(
    std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("formLlistatMaster", race, std::move(closed), opener)
    , installation_(race->installation())
    , masters_(std::make_shared<racedata::Masters>(installation_))
    , master_(racedata::masterOf(*race))
    , list_(std::make_unique<RiderList>(race, master_))
{
    masters_->prepareSurnames();
    // Whoever enters riders says first for which of the races.
    entryIsOpen_ = !list_->race().numCursa;
    layOut();
    useMaster(master_);
    if (!entryIsOpen_)
        grid_->setFocus();
    act([&] {
        race->store(Change::riders, [&](platform::Transaction& transaction) {
            racedata::actualitzaValidesaTransponders(transaction, list_->table().name(),
                common::parseDate(race->record().dataCursa).value_or(QDate::currentDate()));
        });
        racedata::anotaHistorial(race->file("cursa.mdb"), text::enteredTheList);
    });
}

FormLlistatMaster::FormLlistatMaster(const common::Installation& installation, const racedata::MasterChoice& master,
    platform::Reply<common::NextJob> closed, QWidget* opener)
    : JobWindow("formLlistatMaster", nullptr, std::move(closed), opener)
    , installation_(installation)
    , masters_(std::make_shared<racedata::Masters>(master.path))
    , master_(master)
    , list_(std::make_unique<RiderList>(RiderTable(master, masters_), master, firstCategories(master)))
{
    layOut();
    display();
    grid_->setFocus();
    if (holds(When::masterPrincipal, list_->setting()))
        act([&] { racedata::anotaHistorial(master.path, text::enteredTheList); });
}

void FormLlistatMaster::layOut()
{
    buildMenus();
    buildToolbar();
    if (list_->setting().isRace()) {
        keys_ = new QuickEntryPanel;
        body()->addWidget(keys_);
        on(keys_, &QuickEntryPanel::submitted, this,
            [this](EntryBy by, const QString& typed) { act([&] { follow(entry_->submit(by, typed)); }); });
        on(keys_, &QuickEntryPanel::byChosen, this, [this] { displayRider(); });
        on(keys_, &QuickEntryPanel::sourceChosen, this, [this](BibSource source) { entry_->setBibSource(source); });
    }
    body()->addLayout(viewBar());
    grid_ = new ListGrid;
    body()->addWidget(grid_, 1);
    body()->addLayout(selectionBar());
    buildJobButtons();
    for (int panel = 1; panel <= 3; ++panel) {
        status_.push_back(named(new QLabel, "StatusBar1", panel));
        status_.back()->setContentsMargins(10, 2, 10, 2);
        statusBar()->addWidget(status_.back(), panel == 2 ? 1 : 0);
    }

    on(grid_, &ListGrid::currentRowChanged, this, [this] {
        if (!displaying_)
            displayRider();
    });
    on(grid_, &ListGrid::chosen, this, [this] { choose(grid_->current()); });
    on(grid_, &ListGrid::entryWanted, this, [this] { keys_ ? keys_->takeKeys() : bibSearch_->setFocus(); });
    on(grid_, &ListGrid::deletePressed, this, [this] { deleteRiders(); });
    on(grid_, &ListGrid::letterTyped, this, [this](QChar letter) {
        const int row = list_->goToLetter(letter);
        display(row < 0 ? 0 : list_->rows()[size_t(row)]->id);
    });
    on(grid_, &ListGrid::titleClicked, this, [this](Col column) {
        if (sorted_->isChecked() && list_->sortBy(column))
            display();
    });
    on(grid_, &ListGrid::viewChosen, this, [this](int identity, int team) {
        show({ColumnSet::format, identity, team});
    });
    grid_->setContextMenuPolicy(Qt::CustomContextMenu);
    on(grid_, &QWidget::customContextMenuRequested, this,
        [this](const QPoint& point) { modifyMenu_->popup(grid_->viewport()->mapToGlobal(point)); });

    // As many riders as the screen has room for.
    resize(1280, screen()->availableSize().height() * 9 / 10);

    const common::ListFormat format = common::readListFormat(installation_.folders());
    ColumnView view;
    if (format.identity >= 0 && format.identity < int(identityChoices().size()))
        view.identity = format.identity;
    if (format.team >= 0 && format.team < int(teamChoices().size()))
        view.team = format.team;
    list_->setView(view);
}

void FormLlistatMaster::takeEntry(const QString& typed)
{
    if (keys_ && !typed.isEmpty()) {
        keys_->setText(typed);
        keys_->takeKeys();
    }
}

void FormLlistatMaster::show(const ColumnView& view)
{
    list_->setView(view);
    display();
}

void FormLlistatMaster::display(int rider)
{
    {
        const auto quiet = qScopeGuard([this] { displaying_ = false; });
        displaying_ = true;
        grid_->display(*list_, rider ? rider : current_);
    }
    displayTitle();
    displayCommands();
    displayRider();
}

void FormLlistatMaster::displayTitle()
{
    const common::RegistreCursa& record = list_->setting().record;
    const bool isRace = list_->setting().isRace();
    QStringList detail = {(isRace ? text::fullInscripcions : text::mantenimentMaster).caption()};
    if (isRace)
        detail << record.categoriaCursa;
    if (const ListRace& race = list_->race(); race.number > 0) {
        detail << text::raceOfEvent.with(race.number);
        if (race.km > 0)
            detail << QLocale().toString(race.km) + " Km";
    }
    detail << categoriesShown_ << list_->filterText();
    detail.removeAll({});
    setTitle(isRace ? record.titolCursa : list_->table().title(), detail.join("  ·  "));
    setBandNote(isRace ? entry_ ? entry_->master().title() : QString() : QString());
}

void FormLlistatMaster::displayCommands()
{
    const bool hasRiders = !list_->rows().empty();
    const bool isFiltered = list_->activeFilter() != nullptr;
    for (const auto& [entry, action] : actions_)
        action->setEnabled(isOpen(entry, hasRiders, isFiltered));
    for (const auto& [command, button] : modes_) {
        const bool wholeList
            = command != Command::deleteRiders && command != Command::editRider && command != Command::changeBib;
        button->setEnabled((hasRiders || command == Command::newRider) && !(isFiltered && wholeList));
        if (button->isCheckable())
            button->setChecked(pressed_ == command);
    }
    filterButton_->setChecked(isFiltered);
    filterButton_->setText(isFiltered ? text::endFilter.trimmed() : text::startFilter.trimmed());
    markBox_->setCurrentIndex(mark_ ? markBox_->findData(QVariant::fromValue(int(mark_ - listMarks().data()))) : 0);
    if (keys_) {
        keys_->setEnabled(entryIsOpen_ && !isFiltered);
        keys_->setHint(entryIsOpen_ ? QString() : text::triaLaCursaQueCorrera.trimmed());
        keys_->setCount(int(list_->rows().size()));
    }
    if (QAbstractButton* button = raceButtons_->button(list_->race().number))
        button->setChecked(true);
    if (QAbstractButton* button = setButtons_->button(int(list_->view().set)))
        button->setChecked(true);
    for (QWidget* step : steps_)
        step->setEnabled(hasRiders);
    order_->setText(list_->isSorted() ? list_->order().label.caption() : QString());
}

/// "1995   31 anys"
static QString ageText(const QString& codiUCI)
{
    const int year = QDate::currentDate().year();
    const auto age = ageOf(codiUCI, year);
    return age ? QString("  (%1)   %2 %3").arg(year - *age).arg(*age).arg(text::anys.trimmed()) : QString();
}

void FormLlistatMaster::displayRider()
{
    const ListRow rider = grid_->current();
    current_ = rider ? rider->id : 0;
    status_[0]->setText(text::corredorsInscrits.caption() + QString(" : %1").arg(list_->rows().size()));
    status_[1]->setText(rider ? QString("%1 : %2  -  %3%4")
                                    .arg(text::corredorSeleccionat.caption())
                                    .arg(rider->dorsal)
                                    .arg(rider->nomCognom(), ageText(rider->codiUCI))
                              : QString());
    status_[2]->setText(rider ? QString("%1 / %2").arg(grid_->currentRow() + 1).arg(list_->rows().size()) : QString());
    club_->setText(rider ? rider->club : QString());
    grid_->markClub(rider && keys_ && keys_->by() == EntryBy::club ? rider->club : QString());
}

void FormLlistatMaster::act(const std::function<void()>& work)
{
    say({});
    try {
        work();
    } catch (const platform::Failure& failure) {
        say(failure.message());
    }
}

void FormLlistatMaster::changed(int rider)
{
    if (!list_->table().isRace())
        list_->refresh();
    display(rider);
}

void FormLlistatMaster::riderChanged(int id)
{
    if (!list_->table().isRace())
        list_->refreshRider(id);
    display(id);
}

void FormLlistatMaster::refresh(common::Changes what)
{
    if (what & Change::settings)
        list_->refreshSetting(master_);
    list_->refresh();
    display();
}

racedata::Rider FormLlistatMaster::stored(int id) const
{
    const auto rider = racedata::findRider(list_->table().database(), list_->table().name(), id);
    if (!rider)
        throw platform::Failure(text::riderIsGone);
    return *rider;
}

racedata::EntryRules FormLlistatMaster::rules() const
{
    racedata::EntryRules rules;
    if (list_->table().isRace())
        rules = racedata::EntryRules::of(*list_->table().race());
    rules.categories = list_->categories();
    return rules;
}

bool FormLlistatMaster::agrees(const platform::Text& question, const platform::Text& title, const QString& shown)
{
    using platform::Answer;
    return platform::agrees(this, {question, shown, title.caption(), {Answer::ok, Answer::cancel}});
}

void FormLlistatMaster::keyPressEvent(QKeyEvent* event)
{
    // The box for riders keeps the keys; the next one is typed there.
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!enter || !keys_ || focusWidget() != keys_->box())
        JobWindow::keyPressEvent(event);
}

void FormLlistatMaster::leave()
{
    if (keys_ && focusWidget() != keys_->box() && keys_->isEnabled())
        keys_->takeKeys();
    else
        close();
}

bool FormLlistatMaster::mayClose()
{
    QStringList problems;
    {
        const platform::Busy busy(this);
        problems = list_->table().isRace() ? leaveRace(race()) : leaveMaster(list_->table());
    }
    if (!problems.isEmpty())
        platform::tell(this, problems.join('\n'));
    return true;
}

}
