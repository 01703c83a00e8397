#include "mtb/ui/panels/standings_panel.h"

#include "capture/texts.h"
#include "common/stored_names.h"
#include "mtb/race/rider_changes.h"
#include "mtb/reports/lap_listings.h"
#include "mtb/texts.h"
#include "mtb/ui/console/report_commands.h"
#include "mtb/ui/panels/standings_columns.h"
#include "platform/failure.h"
#include "platform/ui/boxes/choice_box.h"
#include "printing/texts.h"
#include "printing/ui/send_listing.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "setup/texts.h"
#include "setup/ui/categories/pick_categories.h"
#include "timetrial/texts.h"

#include <QApplication>
#include <QBoxLayout>
#include <QHeaderView>
#include <QTabBar>

namespace mtb {

using platform::as;
using platform::Command;
using platform::Label;
using platform::named;
using platform::on;
using Kind = View::Kind;

namespace {

const struct {
    Kind kind;
    const platform::Text& caption;
} tabs[] = {
    {Kind::general, text::classificacioGeneral},
    {Kind::notPassed, text::noPasen},
    {Kind::notClassified, text::notClassifiedTab},
    {Kind::withdrawn, text::withdrawnRiders},
};

int tabOf(Kind kind)
{
    for (int tab = 0; tab < int(std::size(tabs)); ++tab)
        if (tabs[tab].kind == kind)
            return tab;
    return 0;
}

QHBoxLayout* rowIn(QWidget* widget)
{
    auto* row = new QHBoxLayout(widget);
    row->setContentsMargins({});
    row->setSpacing(4);
    return row;
}

}

StandingsPanel::StandingsPanel(Desk& desk)
    : desk_(desk)
    , selections_(setup::categorySelection(*desk.event))
    , tabs_(named(new QTabBar, "llistes"))
    , title_(as("heading", named(new Label, "Label14")))
    , count_(named(new Label, "Label18"))
    , categories_(platform::withTip(text::triaCategoriesPreviamentIndicadesModul, new platform::ChoiceBox("Combo1")))
    , withdrawing_(new BibBox("Text13"))
    , sought_(searchBox("Text3", text::buscarDorsalAlsLlistatsDeClassificacions))
    , grid_(as("large", new platform::Grid("DataGrid1")))
    , finishing_(as("heading", named(new Label, "Text7")))
    , list_(new QWidget)
{
    for (const auto& tab : tabs)
        tabs_->addTab(tab.caption);
    tabs_->setDrawBase(false);
    tabs_->setUsesScrollButtons(false);
    tabs_->setFocusPolicy(Qt::TabFocus);
    title_->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    title_->setWordWrap(true);
    finishing_->setWordWrap(true);

    auto* head = new QHBoxLayout;
    head->setSpacing(8);
    head->addWidget(rankingChoices_ = rankingChoices());
    head->addWidget(withdrawals_ = withdrawals());
    head->addWidget(count_);
    head->addStretch(1);
    head->addWidget(sought_);
    auto* whole = new QVBoxLayout(this);
    whole->setContentsMargins({});
    whole->setSpacing(4);
    whole->addWidget(tabs_);
    whole->addWidget(title_);
    whole->addWidget(list_, 1);
    auto* list = new QVBoxLayout(list_);
    list->setContentsMargins({});
    list->setSpacing(4);
    list->addLayout(head);
    list->addWidget(grid_, 1);
    list->addWidget(finishing_);

    layOutColumns();
    rows_.setLook([&desk](const Rider& rider) {
        const bool isDoubtful = std::ranges::count(desk.doubts.passes(), rider.dorsal, &DoubtfulPass::dorsal) > 0;
        return isDoubtful ? platform::looks::attention : platform::CellLook();
    });
    grid_->setRows(&rows_);
    grid_->setSelectionMode(QAbstractItemView::SingleSelection);
    on(tabs_, &QTabBar::currentChanged, this, [this](int tab) { chooseTab(tab); });
    on(tabs_, &QTabBar::tabBarClicked, this, [this](int tab) {
        if (tab == tabs_->currentIndex())
            chooseTab(tab);
    });
    on(grid_->horizontalHeader(), &QHeaderView::sectionClicked, this, [this](int column) { sortByColumn(column); });
    on(grid_, &platform::Grid::chosen, this, [this](int row) { desk_.window.attempt([&] { openRow(row); }); });
    on(qApp, &QApplication::focusChanged, this, [this](const QWidget* before, const QWidget* now) {
        if (now == grid_ && before)
            isWithdrawing_ = before == withdrawing_;
    });
    on(sought_, &BibBox::entered, this, [this] { search(); });
    on(&desk.race, &LapRace::settingsChanged, this, [this] { layOutColumns(); });
    on(&desk.classification, &Classification::changed, this, [this] { display(); });
    on(&desk, &Desk::doubtsFound, this, [this] { grid_->viewport()->update(); });
    display();
}

QWidget* StandingsPanel::rankingChoices()
{
    auto* choices = new QWidget;
    QHBoxLayout* row = rowIn(choices);
    row->addWidget(as("caption", new Label(text::lapGroupNumber.with(""))));
    const QStringList tips = {text::classificacionsDeLaPrimeraCursa, text::classificacionsDeLaSegonaCursa,
        text::classificacionsDeLaTerceraCursa};
    for (int group = 1; group <= racedata::LapSetup::mostGroups; ++group) {
        const Command choose
            = Command(platform::indexed("Command8", group - 1), QString::number(group),
                [this, group] {
                    desk_.show({Kind::group, group});
                })
                  .withTip(tips.value(group - 1))
                  .ticked([&lists = desk_.classification, group] {
                      // Where categories are repeated, the other lists are of one group too.
                      return lists.view().group == group || lists.filters().grupClassificacio == group;
                  })
                  .shownWhen([this, group] { return std::ranges::count(desk_.race.timed().groups, group) > 0; });
        row->addWidget(as("race", desk_.window.commands().button(choose)));
    }

    QStringList titles;
    for (const setup::CategoryEntry& entry : selections_)
        titles.append(entry.title);
    categories_->setChoices(titles << text::triaCategoria);
    categories_->setPlaceholderText(text::categories);
    categories_->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    categories_->setMinimumContentsLength(12);
    categories_->setMinimumWidth(110); // nine groups must leave the passes their room
    categories_->setFocusPolicy(Qt::TabFocus);
    categories_->setEnabled(!desk_.race.timed().isRelay());
    on(categories_, &QComboBox::activated, this, [this](int index) { chooseCategories(index); });
    row->addWidget(categories_);
    return choices;
}

QWidget* StandingsPanel::withdrawals()
{
    auto* controls = new QWidget;
    QHBoxLayout* row = rowIn(controls);
    row->setSpacing(8);
    withdrawing_->setFixedWidth(70);
    on(withdrawing_, &BibBox::entered, this, [this] { desk_.window.attempt([this] { withdraw(); }); });
    row->addWidget(as("caption", new Label(text::dorsal)));
    row->addWidget(withdrawing_);
    row->addWidget(desk_.window.commands().button(Command("Command31", text::imprimir, [this] { printWithdrawn(); })));
    row->addWidget(as("quiet", named(new Label(text::doubleClickReadmits), "Label15")));
    return controls;
}

void StandingsPanel::layOutColumns()
{
    const bool thousandths = desk_.race.options().thousandths;
    const std::pair layout(thousandths, desk_.race.timed().kind.type);
    if (std::exchange(layout_, layout) == layout)
        return;
    std::vector<platform::Column<Rider>> columns;
    orders_.clear();
    for (const StandingsColumn& each : columnes(desk_.race.timed(), thousandths)) {
        columns.push_back(each.column);
        orders_.append(each.order);
    }
    rows_.setColumns(std::move(columns));
}

void StandingsPanel::display()
{
    const Standings& standings = desk_.classification.standings();
    const View& view = standings.view;
    if (!page_ || page_->isHidden()) {
        const QSignalBlocker quiet(tabs_);
        tabs_->setCurrentIndex(tabOf(view.kind));
    }
    // The rider who was sought stays selected, wherever he stands now.
    const Rider* current = rows_.at(grid_->currentRow());
    const int id = current ? current->id : 0;
    rows_.show(standings.riders);
    const auto found = std::ranges::find(standings.riders, id, &Rider::id);
    if (found == standings.riders.end())
        grid_->selectionModel()->clear();
    else if (const int row = int(found - standings.riders.begin()); row != grid_->currentRow())
        grid_->goTo(row);

    title_->setText(standings.title.simplified());
    count_->setText(standings.count);
    // What goes, goes first: the window would grow to hold both, and stay so.
    const bool isRanking = view.isRanking();
    (isRanking ? withdrawals_ : rankingChoices_)->hide();
    rankingChoices_->setVisible(isRanking);
    withdrawals_->setVisible(view.kind == Kind::withdrawn);
    if (view.kind != Kind::categories)
        categories_->setCurrentIndex(-1);
    const QStringList& finishing = desk_.classification.finishing();
    finishing_->setText(QString(text::acabenTotsCorredorsSeguentsCategories) + u' ' + finishing.join(" / "));
    finishing_->setVisible(desk_.race.options().showsFinishing && !finishing.isEmpty());
}

void StandingsPanel::show(const View& view)
{
    desk_.window.attempt([&] { desk_.show(view); });
    display();
}

void StandingsPanel::addPage(const QString& caption, QWidget* page)
{
    page_ = page;
    page_->hide();
    layout()->addWidget(page_);
    static_cast<QVBoxLayout*>(layout())->setStretchFactor(page_, 1);
    tabs_->addTab(caption);
}

void StandingsPanel::setPageOffered(bool offered)
{
    const QSignalBlocker quiet(tabs_); // a tab that goes would choose the one beside it
    tabs_->setTabVisible(tabs_->count() - 1, offered);
    if (!offered && !page_->isHidden()) {
        showPage(false);
        display();
    }
}

void StandingsPanel::openPage()
{
    const QSignalBlocker quiet(tabs_);
    tabs_->setCurrentIndex(tabs_->count() - 1);
    showPage(true);
}

void StandingsPanel::showPage(bool shown)
{
    QWidget* former = shown ? list_ : page_;
    const bool hadKeys = former->isAncestorOf(desk_.window.focusWidget());
    former->hide(); // first, or the window grows to hold both
    (shown ? page_ : list_)->show();
    title_->setVisible(!shown);
    if (hadKeys)
        Q_EMIT desk_.bibsWanted();
}

void StandingsPanel::chooseTab(int tab)
{
    if (tab == int(std::size(tabs)))
        return openPage();
    if (page_)
        showPage(false);
    show({tabs[tab].kind});
    if (!tabs_->hasFocus())
        focusOnBibs(false);
    if (withdrawals_->isVisible() && desk_.race.clock().isRunning() && desk_.window.said().isEmpty())
        desk_.window.report(text::withdrawnHaveTheirBox);
}

/// Whoever looks at a list while riders pass types on without looking up: bibs withdraw nobody unless the official has
/// gone to their box himself.
void StandingsPanel::focusOnBibs(bool isWithdrawing)
{
    if (withdrawals_->isVisible() && (isWithdrawing || !desk_.race.clock().isRunning()))
        withdrawing_->setFocus();
    else
        Q_EMIT desk_.bibsWanted();
}

void StandingsPanel::chooseCategories(int index)
{
    const auto showCategories = [this](const QString& title, const common::CategorySet& categories) {
        show({Kind::categories, 0, title, categories});
    };
    Q_EMIT desk_.bibsWanted();
    if (index < int(selections_.size()))
        return showCategories(selections_[size_t(index)].title, selections_[size_t(index)].categories);
    categories_->setCurrentIndex(-1);
    setup::pickCategories(&desk_.window, desk_.event->database(), desk_.classification.view().categories,
        {this, [showCategories](const common::CategorySet& picked) {
             showCategories(picked.codes().join(", "), picked);
         }});
}

void StandingsPanel::sortByColumn(int column)
{
    if (desk_.classification.view().kind == Kind::notPassed && !orders_.value(column).isEmpty())
        show({.kind = Kind::notPassed, .order = orders_[column]});
}

void StandingsPanel::search()
{
    const int dorsal = sought_->dorsal();
    sought_->clear();
    const auto found = std::ranges::find(rows_.entries(), dorsal, &Rider::dorsal);
    grid_->selectionModel()->clear();
    desk_.answerSearch(
        found == rows_.entries().end() && dorsal > 0 ? text::bibIsNotInThisList.with(dorsal) : QString());
    if (found != rows_.entries().end())
        grid_->goTo(int(found - rows_.entries().begin()));
}

void StandingsPanel::withdraw()
{
    const int dorsal = withdrawing_->dorsal();
    withdrawing_->clear();
    if (dorsal == 0)
        return;
    if (!retiraCorredor(desk_.race, dorsal))
        throw platform::Failure(whyAbsent(desk_.race, dorsal));
    desk_.soon(Desk::Due::classification);
    desk_.show({Kind::withdrawn});
    desk_.window.report(text::bibHasWithdrawn.with(dorsal));
}

/// A rider who has withdrawn comes back into the race; any other shows his statistics.
void StandingsPanel::openRow(int row)
{
    if (!rows_.at(row))
        return;
    if (desk_.classification.view().kind != Kind::withdrawn)
        return showRiderStatistics(desk_, rows_.at(row)->dorsal);
    readmit(desk_.race, rows_.at(row)->dorsal);
    desk_.soon(Desk::Due::classification);
    desk_.show({Kind::withdrawn});
    focusOnBibs(isWithdrawing_); // whoever took back a wrong one goes on with the right one
}

void StandingsPanel::printWithdrawn()
{
    const printing::Listing listing = LapListings(desk_.race, desk_.classification).withdrawn();
    platform::writeLines(desk_.event->file(files::withdrawn), listing.lines);
    printing::sendListing(&desk_.window, printing::Output::print, listing);
}

}
