#include "mtb/ui/link/remote_panel.h"

#include "capture/texts.h"
#include "common/values/names.h"
#include "mtb/passes/pass_list.h"
#include "mtb/texts.h"
#include "platform/text/numbers.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "timetrial/texts.h"

#include <QBoxLayout>
#include <QStackedWidget>

namespace mtb {

using platform::as;
using platform::CellLook;
using platform::Command;
using platform::Emphasis;
using platform::Grid;
using platform::Label;
using platform::named;
using platform::numberOrNothing;
using platform::on;

namespace {

const CellLook wrong{Qt::white, QColor(0xC62828)};

/// Words that take a second line take it from the lists, not from the window.
class Views : public QStackedWidget {
public:
    bool hasHeightForWidth() const override { return false; }
};

QVBoxLayout* columnIn(QWidget* widget)
{
    auto* column = new QVBoxLayout(widget);
    column->setContentsMargins({});
    column->setSpacing(6);
    return column;
}

QLabel* heading(const QString& words, const QString& name = {}, int index = -1)
{
    auto* label = as("heading", named(new Label(words.simplified()), name, index));
    label->setWordWrap(true);
    return label;
}

}

RemotePanel::RemotePanel(LinkDesk& link)
    : link_(link)
    , desk_(link.desk)
    , folder_(as("quiet", named(new Label, "Label19")))
    , views_(new Views)
{
    auto* head = new QHBoxLayout;
    const auto add = [&](const char* name, const platform::Text& caption, const platform::Text& tip, Shown shown) {
        const auto show = [this, shown] {
            views_->setCurrentIndex(int(shown));
            read();
        };
        const auto isShown = [this, shown] { return views_->currentIndex() == int(shown); };
        head->addWidget(desk_.window.commands().button(Command(name, caption, show).withTip(tip).ticked(isShown)));
    };
    add("mostraPassos", text::passesThere, text::actualitzarDadesVoltaActualAltre, Shown::passes);
    add("mostraComparacio", text::comparePasses, text::comparaDorsalsEntreDosOrdinadors, Shown::comparison);
    add("mostraClassificacions", text::compareRankings, text::beIndicaClassificacioOrdinadorRemot,
        Shown::classifications);
    head->addStretch(1);

    QVBoxLayout* whole = columnIn(this);
    whole->addLayout(head);
    whole->addWidget(folder_);
    whole->addWidget(views_, 1);
    views_->addWidget(passesView());
    views_->addWidget(comparisonView());
    views_->addWidget(classificationsView());
    follow();
}

void RemotePanel::follow()
{
    const auto showFolder = [this] { folder_->setText(link_.links().carpetaRemota); };
    on(&link_, &LinkDesk::linksChanged, this, showFolder);
    showFolder();
    on(&link_, &LinkDesk::wanted, this, [this](Shown what) {
        views_->setCurrentIndex(int(what));
        lap_ = desk_.race.voltaVista();
        // What was read before must not pass for the answer when none comes.
        if (what == Shown::passes)
            passes_.show({});
        if (what == Shown::classifications) {
            displayClassifications({});
            judge(sameOrder_, text::comparisonFailed, false);
        }
        desk_.window.commands().refresh();
    });
    on(&link_, &LinkDesk::passesRead, this, [this](int lap, const LapPasses& passes) {
        passHeading_->setText(QString("%1  ·  %2 %3").arg(text::ordinadorRemotB, text::volta).arg(lap));
        passes_.show(passes);
        passGrid_->scrollToBottom();
    });
    on(&link_, &LinkDesk::compared, this, [this] { displayComparison(); });
    on(&link_, &LinkDesk::comparisonFailed, this, [this](const QString& failure) {
        displayComparison();
        judge(verdict_, text::comparisonFailed, false);
        desk_.window.say(failure);
    });
    on(&link_, &LinkDesk::classificationsCompared, this,
        [this](const LinkDesk::Classifications& both) { displayClassifications(both); });
    on(&link_, &LinkDesk::comparisonOver, this, [this] {
        if (views_->currentIndex() == int(Shown::passes))
            return;
        views_->setCurrentIndex(int(Shown::passes));
        lap_ = 0; // it is read once it can be seen
        readAnotherLap();
    });
    on(&desk_, &Desk::bibSought, this, [this](int dorsal) {
        if (const int place = buscaDorsalVolta(passes_.entries(), dorsal))
            passGrid_->goTo(place - 1);
    });
    on(&desk_.race, &LapRace::raceChosen, this, [this] { lap_ = 0; });
    on(&desk_.race, &LapRace::passesChanged, this, [this] { readAnotherLap(); });
}

void RemotePanel::showEvent(QShowEvent*)
{
    readAnotherLap();
}

/// The lap that is compared is always the one on the left, as it stands there.
void RemotePanel::readAnotherLap()
{
    const bool isOutdated = views_->currentIndex() == int(Shown::comparison) && link_.isComparisonOutdated();
    if (isVisible() && link_.isLinked() && (desk_.race.voltaVista() != lap_ || isOutdated))
        read();
}

QWidget* RemotePanel::passesView()
{
    using R = const DadesPas&;
    passes_.setColumns({
        {text::orText, 3, Qt::AlignRight, [](R pass) { return QString::number(pass.Posicio); }, Emphasis::bold},
        {text::dorsal, 5, Qt::AlignRight, [](R pass) { return numberOrNothing(pass.Dorsal); }},
        {text::cognomsNom, 0, Qt::AlignLeft, [](R pass) { return QString(pass.Nom).replace(u',', ", "); }},
        {text::categ, 5, Qt::AlignLeft, [](R pass) { return pass.Categoria; }, Emphasis::small},
        {text::temps, 7, Qt::AlignRight, [](R pass) { return pass.Temps; }, Emphasis::bold},
    });
    passes_.setLook(
        [](R pass) { return pass.kind() == DadesPas::Kind::rider ? CellLook() : platform::looks::attention; });
    auto* view = new QWidget;
    QVBoxLayout* column = columnIn(view);
    column->addWidget(passHeading_ = heading(text::ordinadorRemotB, "Text5", 0));
    column->addWidget(passGrid_ = as("large", new Grid("MSFlexGrid2")), 1);
    passGrid_->setRows(&passes_);
    passGrid_->setSelectionMode(QAbstractItemView::SingleSelection);
    on(passGrid_, &Grid::chosen, this, [this](int row) { goToBibHere(passes_.at(row)->Dorsal); });
    return view;
}

QWidget* RemotePanel::oneSided(int index, const QString& words, platform::Rows<OneSidedPass>& rows, Grid*& grid)
{
    using R = const OneSidedPass&;
    rows.setColumns({
        {text::orText, 4, Qt::AlignRight, [](R pass) { return QString::number(pass.number); }, Emphasis::bold},
        {text::dorsal, 6, Qt::AlignRight, [](R pass) { return QString::number(pass.dorsal); }},
        {text::cognomsNom, 0, Qt::AlignLeft,
            [this](R pass) { return pass.mark.isEmpty() ? nameOf(pass.dorsal) : pass.mark; }, Emphasis::small},
    });
    auto* view = new QWidget;
    QVBoxLayout* column = columnIn(view);
    column->addWidget(heading(words, "Text6", index));
    column->addWidget(grid = new Grid(index == 0 ? "List3" : "List4"), 1);
    grid->setMinimumHeight(60);
    grid->setRows(&rows);
    grid->setSelectionMode(QAbstractItemView::SingleSelection);
    on(grid, &Grid::chosen, this, [this, &rows](int row) { goToPlace(rows.at(row)->number); });
    return view;
}

QWidget* RemotePanel::comparisonView()
{
    using R = const ComparedPass&;
    compared_.setColumns({
        {text::orText, 4, Qt::AlignRight, [](R pass) { return QString::number(pass.number); }, Emphasis::bold},
        {text::dorsal, 6, Qt::AlignRight, [](R pass) { return numberOrNothing(pass.dorsal); }, Emphasis::plain,
            [](R pass) { return pass.differs ? wrong : CellLook(); }},
        {text::cognomsNom, 0, Qt::AlignLeft, [this](R pass) { return nameOf(pass.dorsal); }, Emphasis::small},
    });
    auto* view = new QWidget;
    auto* columns = new QHBoxLayout(view);
    columns->setContentsMargins({});
    columns->setSpacing(12);

    auto* there = new QVBoxLayout;
    there->setSpacing(6);
    there->addWidget(verdict_ = as("message", named(new QLabel, "Text11")));
    verdict_->setAlignment(Qt::AlignCenter);
    there->addWidget(comparedGrid_ = as("large", new Grid("MSFlexGrid3")), 1);
    comparedGrid_->setRows(&compared_);
    comparedGrid_->setSelectionMode(QAbstractItemView::SingleSelection);
    desk_.window.commands().setContextMenu(comparedGrid_, "llistaRemota");
    on(comparedGrid_, &Grid::currentRowChanged, this, [this](int row) {
        const ComparedPass* pass = compared_.at(row);
        link_.selectedThere = pass ? *pass : ComparedPass();
        desk_.window.commands().refresh();
    });
    on(comparedGrid_, &Grid::chosen, this, [this](int row) {
        const ComparedPass pass = *compared_.at(row);
        if (desk_.race.options().singleEntry)
            return goToPlace(pass.number);
        goToBibHere(pass.dorsal);
    });
    columns->addLayout(there, 5);

    auto* lists = new QVBoxLayout;
    lists->setSpacing(6);
    lists->addWidget(oneSided(0, text::posicioDorsalNoEntratOrdinador, onlyThere_, onlyThereGrid_), 1);
    const auto insert = [this] { link_.insertMissing(); };
    lists->addWidget(desk_.window.commands().button(Command("Command41", text::insertBibs, insert).when([this] {
        return !link_.comparison().onlyThere.empty() && lap_ == desk_.race.voltaVista();
    })));
    lists->addWidget(oneSided(1, text::noEntratsOrdinadorBEntratsOrdinador, onlyHere_, onlyHereGrid_), 1);
    columns->addLayout(lists, 6);
    return view;
}

QWidget* RemotePanel::classificationsView()
{
    using R = const Placed&;
    auto* view = new QWidget;
    view->setObjectName("Frame21");
    QVBoxLayout* whole = columnIn(view);
    whole->addWidget(sameOrder_
        = platform::withTip(text::beIndicaClassificacioOrdinadorRemot, as("message", named(new QLabel, "Label59"))));
    sameOrder_->setAlignment(Qt::AlignCenter);
    auto* lists = new QHBoxLayout;
    lists->setSpacing(12);
    whole->addLayout(lists, 1);
    const platform::Text* captions[] = {&text::ordinadorActual, &text::ordinadorRemot};
    const platform::Text* alone[] = {&text::dorsalsClasOrdinadorActualNoClas, &text::dorsalsClasOrdinadorRemotNoClas};
    for (const int side : {0, 1}) {
        rankings_[side].setColumns({
            {text::cls, 5, Qt::AlignRight, [](R row) { return QString::number(row.place); }, Emphasis::bold},
            {text::dorsal, 6, Qt::AlignRight, [](R row) { return QString::number(row.dorsal); }, Emphasis::plain,
                [this](R row) {
                    const Placed* here = rankings_[0].at(row.place - 1);
                    const Placed* there = rankings_[1].at(row.place - 1);
                    return here && there && here->dorsal == there->dorsal ? CellLook() : wrong;
                }},
            {text::cognomsNom, 0, Qt::AlignLeft, [this](R row) { return nameOf(row.dorsal); }, Emphasis::small},
        });
        auto* column = new QVBoxLayout;
        column->setSpacing(6);
        column->addWidget(heading(*captions[side], "Label57", side));
        column->addWidget(rankingGrids_[side] = as("large", new Grid(platform::indexed("List13", side))), 1);
        auto* caption = as("caption", new Label(*alone[side]));
        column->addWidget(caption);
        column->addWidget(missing_[side] = as("heading", named(new QLabel, "Text12", 1 - side)));
        caption->setWordWrap(true);
        missing_[side]->setWordWrap(true);
        rankingGrids_[side]->setRows(&rankings_[side]);
        rankingGrids_[side]->setSelectionMode(QAbstractItemView::SingleSelection);
        lists->addLayout(column, 1);
    }
    for (const int side : {0, 1})
        on(rankingGrids_[side], &Grid::currentRowChanged, this, [this, side](int row) {
            Grid* other = rankingGrids_[1 - side];
            if (row >= 0 && row < other->model()->rowCount() && row != other->currentRow())
                other->goTo(row);
        });
    return view;
}

QString RemotePanel::nameOf(int dorsal) const
{
    const Rider* rider = desk_.race.field().buscaCorredor(dorsal, desk_.race.voltaVista());
    return rider ? common::shownName(*rider) : QString();
}

void RemotePanel::read()
{
    switch (Shown(views_->currentIndex())) {
    case Shown::passes:
        return link_.showPasses();
    case Shown::comparison:
        return link_.compare();
    case Shown::classifications:
        return link_.compareClassifications();
    }
}

void RemotePanel::judge(QLabel* verdict, const QString& words, bool good)
{
    verdict->setText(words.trimmed());
    platform::setState(verdict, "done", good);
}

void RemotePanel::displayComparison()
{
    const PassComparison& comparison = link_.comparison();
    compared_.show(comparison.passes);
    onlyThere_.show(comparison.onlyThere);
    onlyHere_.show(comparison.onlyHere);
    comparedGrid_->selectionModel()->clear();
    if (comparison.errors > 0)
        judge(verdict_, QString("%1 %2").arg(comparison.errors).arg(text::errors), false);
    else if (comparison.missingThere > 0)
        judge(verdict_, text::passesMissingThere.with(comparison.missingThere), false);
    else
        judge(verdict_, text::be, true);
    desk_.window.commands().refresh();
}

void RemotePanel::displayClassifications(const LinkDesk::Classifications& both)
{
    const std::vector<int>* lists[] = {&both.here, &both.there};
    for (const int side : {0, 1}) {
        std::vector<Placed> rows;
        for (const int dorsal : *lists[side])
            rows.push_back({int(rows.size()) + 1, dorsal});
        rankings_[side].show(std::move(rows));
    }
    missing_[0]->setText(joinedBibs(both.compared.missingThere));
    missing_[1]->setText(joinedBibs(both.compared.missingHere));
    judge(sameOrder_, both.compared.equal ? text::be : text::malament, both.compared.equal);
    desk_.window.commands().refresh();
}

/// Its pass in the list of this computer.
void RemotePanel::goToBibHere(int dorsal)
{
    const int lap = desk_.race.voltaVista();
    if (const int place = buscaDorsalVolta(desk_.race.book().lap(lap), dorsal))
        Q_EMIT desk_.passChosen({lap, place});
    else
        desk_.window.say(text::bibIsNotInThisList.with(dorsal));
}

/// The same place in both pass lists.
void RemotePanel::goToPlace(int number)
{
    Q_EMIT desk_.passChosen({desk_.race.voltaVista(), number});
    if (number <= passes_.rowCount())
        passGrid_->goTo(number - 1);
}

}
