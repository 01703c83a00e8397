#include "results/ui/form_classificacions.h"

#include "platform/files.h"
#include "platform/numbers.h"
#include "platform/ui/background.h"
#include "platform/ui/choice_box.h"
#include "platform/ui/entry_box.h"
#include "printing/texts.h"
#include "results/race_day.h"
#include "results/texts.h"
#include "results/ui/torv.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "screens/texts.h"
#include "setup/categories/category_selection.h"
#include "setup/texts.h"
#include "setup/ui/categories/pick_categories.h"

#include <QApplication>
#include <QButtonGroup>
#include <QCheckBox>
#include <QClipboard>
#include <QLabel>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QStackedWidget>
#include <QStatusBar>
#include <QToolButton>

namespace results {

using common::Change;
using platform::named;
using platform::on;
using racedata::Rider;

FormClassificacions::FormClassificacions(
    std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener, Opens opens)
    : JobWindow("FormClassificacions", std::move(race), std::move(closed), opener)
    , opens_(opens)
    , list_(&resultLists().front())
{
    setTitle(this->race().record().titolCursa, text::classificacions);
    layOut();
    displayCommands();
    resize(1280, 720);
}

void FormClassificacions::showEvent(QShowEvent* event)
{
    JobWindow::showEvent(event);
    if (!std::exchange(started_, true))
        fetchResults(opens_, number_);
}

void FormClassificacions::fetchResults(Opens how, int number)
{
    options_.race = number;
    auto results = std::make_shared<EventResults>(race(), options_);
    platform::inBackground(
        this, text::classifying,
        [results, how](platform::Progress& progress) {
            if (how == Opens::asStored)
                return results->read();
            results->classify([&progress](int percent) {
                progress.reached(percent, 100);
                return !progress.cancelled();
            });
        },
        [this, results, number] { take(results, number); });
}

void FormClassificacions::take(std::shared_ptr<EventResults> results, int number)
{
    results_ = std::move(results);
    {
        // The run had a connection of its own: its changes are not somebody else's.
        const QScopedValueRollback own(settling_, true);
        results_->finish(race());
        race().lookForForeignChanges();
    }

    const bool several = results_->races().size() > 1;
    for (QAbstractButton* button : raceButtons_->buttons())
        button->setVisible(several && raceButtons_->id(button) <= int(results_->races().size()));
    showRace(number);
    say(results_->remarks().join(u'\n'));
}

void FormClassificacions::refresh(common::Changes what)
{
    if (!settling_ && results_ && what & (Change::riders | Change::finishes | Change::settings))
        say(text::resultsAreOld);
}

const printing::ClassifiedRace& FormClassificacions::shownRace() const
{
    return *results_->race(number_);
}

platform::Grid& FormClassificacions::shownGrid() const
{
    return *static_cast<platform::Grid*>(grids_->currentWidget());
}

void FormClassificacions::showRace(int number)
{
    number_ = number;
    if (QAbstractButton* button = raceButtons_->button(number))
        button->setChecked(true);
    QStringList titles;
    for (const setup::CategoryEntry& entry : setup::categorySelection(race()))
        titles.append(entry.title);
    categoryBox_->setChoices(titles << text::triaCategoria);
    categoryBox_->setText(text::triarPerCategoria);
    const auto& lists = resultLists();
    if (!isHeld(*list_, shownRace())) {
        const auto held
            = std::find_if(lists.begin(), lists.end(), [this](const auto& list) { return isHeld(list, shownRace()); });
        list_ = held == lists.end() ? &lists.front() : &*held;
    }
    showList(*list_);
}

void FormClassificacions::showList(const ResultList& list)
{
    list_ = &list;
    selection_.clear();
    categories_ = {};
    categoryBox_->setText(text::triarPerCategoria);
    const printing::ClassifiedRace& race = shownRace();
    if (list.kind == ResultKind::teams || list.kind == ResultKind::secondTeams) {
        const bool second = list.kind == ResultKind::secondTeams;
        title_ = titleOf(list, race);
        teams_.setColumns(teamColumns(race, second));
        teams_.show(second ? race.secondTeams : race.teams);
        grids_->setCurrentWidget(teamGrid_);
        teamGrid_->goTo(0);
        teamGrid_->setFocus();
        setTitle(race.record.titolCursa, title_);
    } else {
        showRiders(titleOf(list, race), ridersOf(list, race));
    }
    displayCommands();
    displayStatus();
}

void FormClassificacions::showRiders(const QString& title, std::vector<Rider> riders)
{
    title_ = title;
    riders_.setColumns(riderColumns(shownRace(), *list_, ColumnView::ofList));
    riders_.show(std::move(riders));
    grids_->setCurrentWidget(riderGrid_);
    riderGrid_->goTo(0);
    riderGrid_->setFocus();
    setTitle(race().record().titolCursa, title);
}

void FormClassificacions::showColumns(ColumnView view)
{
    if (grids_->currentWidget() != riderGrid_)
        showList(resultLists().front());
    const int row = riderGrid_->currentRow();
    riders_.setColumns(riderColumns(shownRace(), *list_, view));
    riderGrid_->goTo(row);
}

void FormClassificacions::showCategories(const QString& title, const common::CategorySet& categories)
{
    const auto races = racesOfTheDay(race());
    const auto day = std::find_if(
        races.begin(), races.end(), [this](const RaceOfTheDay& one) { return one.number == shownRace().race; });
    auto riders = classificaConjunt(race().database(), *day, shownRace().titles, categories, marks());
    list_ = &resultLists().front();
    selection_ = title;
    categories_ = categories;
    showRiders(titleOf(*list_, shownRace()) + " - " + selectionName(), std::move(riders));
    displayCommands();
}

int FormClassificacions::marks() const
{
    return marked_[0]->isChecked() ? 1 : marked_[1]->isChecked() ? 2 : 0;
}

QString FormClassificacions::selectionName() const
{
    const bool ofMarked = marks() > 0 && !selection_.isEmpty();
    return ofMarked ? selection_ + " - " + marked_[marks() - 1]->text() : selection_;
}

void FormClassificacions::chooseCategories(int entry)
{
    const auto selection = setup::categorySelection(race());
    if (entry >= 0 && entry < int(selection.size())) {
        showCategories(selection[size_t(entry)].title, selection[size_t(entry)].categories);
        return;
    }
    setup::pickCategories(this, race().database(), categories_,
        {this, [this](const common::CategorySet& picked) { showCategories(picked.codes().join(", "), picked); }});
}

void FormClassificacions::displayCommands()
{
    const bool ready = results_ && !results_->races().empty();
    for (const auto& [list, button, place] : lists_) {
        place->setVisible(!ready || isHeld(*list, shownRace()));
        button->setEnabled(ready);
        button->setChecked(ready && list == list_ && categories_.isEmpty());
    }
    for (const auto& [entry, action] : reports_) {
        const Offer offer = ready ? offerOf(*entry, shownRace()) : Offer::closed;
        action->setVisible(offer != Offer::hidden);
        action->setEnabled(offer == Offer::open);
    }
    const bool withRiders = ready && isHeld(resultLists().front(), shownRace());
    for (QAction* view : columnViews_)
        view->setEnabled(withRiders);
    const bool ofRiders = ready && grids_->currentWidget() == riderGrid_;
    search_->setEnabled(ofRiders);
    categoryBox_->setEnabled(withRiders);
    const auto held = [ready, this](racedata::Special kind) {
        return ready && std::any_of(shownRace().byPoints.begin(), shownRace().byPoints.end(), [&](const auto& group) {
            return group.kind == kind;
        });
    };
    provisional_->setEnabled(!options_.provisional
        && (held(racedata::Special::muntanya) || held(racedata::Special::metesVolants)
            || held(racedata::Special::esprintsEspecials) || held(racedata::Special::interVolta)));
}

void FormClassificacions::displayStatus()
{
    const common::RegistreCursa& record = shownRace().record;
    const common::Grup& group = record.grup(std::max(shownRace().race, 1));
    const auto figure = [](const platform::Text& caption, double value, const QString& unit = {}) {
        return caption.caption() + "  " + platform::decimalText(value, u',') + unit;
    };
    const QString texts[] = {figure(text::inscrits, record.inscrits), figure(text::classificats, record.classificats),
        figure(text::retirats, record.retirats), figure(text::foraDeControl, record.foraControl),
        figure(text::distancia, group.km, ' ' + text::kms.trimmed()),
        figure(text::promig, group.mitjana, ' ' + text::kmsH.trimmed())};
    for (size_t panel = 0; panel < status_.size(); ++panel)
        status_[panel]->setText(texts[panel]);
}

void FormClassificacions::findBib()
{
    const auto bib = platform::parseWhole(search_->text());
    search_->clear();
    if (!bib)
        return;
    const auto& shown = riders_.entries();
    const auto found
        = std::find_if(shown.begin(), shown.end(), [&](const Rider& rider) { return rider.dorsal == *bib; });
    if (found == shown.end()) {
        say(QString::number(*bib) + " - " + text::aquestCorredorNoEstaClassificat.trimmed());
        return;
    }
    say({});
    riderGrid_->goTo(int(found - shown.begin()));
    riderGrid_->setFocus();
}

void FormClassificacions::showCard(int row)
{
    if (const Rider* rider = riders_.at(row))
        open(new Torv(shownRace(), *rider, this));
}

void FormClassificacions::chooseCompetition(const QString& only)
{
    race().changeRecord([&](common::RegistreCursa& record) { record.competicio = only; });
    classify(number_);
}

void FormClassificacions::makeProvisional()
{
    const platform::Question question{text::activarOpcioClassificacioMetesVolants, {},
        text::estilClassificacioMetasVolantesMuntanya, {platform::Answer::ok, platform::Answer::cancel}};
    if (!platform::agrees(this, question))
        return;
    options_.provisional = true;
    classify(number_);
}

void FormClassificacions::leave()
{
    // The next one to open the results sees everybody again.
    if (!race().record().competicio.isEmpty()) {
        const QScopedValueRollback own(settling_, true);
        race().changeRecord([](common::RegistreCursa& record) { record.competicio.clear(); });
    }
    close();
}

}
