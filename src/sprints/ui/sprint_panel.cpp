#include "sprints/ui/sprint_panel.h"

#include "common/ui/typed_ahead.h"
#include "platform/text/listed.h"
#include "racedata/texts.h"
#include "riders/texts.h"
#include "setup/texts.h"
#include "sprints/texts.h"
#include "tools/texts.h"

#include <QCoreApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QScrollBar>

namespace sprints {

using platform::as;
using platform::Command;
using platform::indexed;
using platform::Label;
using platform::named;
using platform::on;

namespace {

constexpr int mostSprints = 99; ///< the lists have two figures for the sprints that a rider has won

void begin(QLineEdit* box)
{
    box->setFocus();
    box->selectAll();
}

}

/// Through the sprints.
class SprintPanel::SprintBar : public QScrollBar {
public:
    using QScrollBar::QScrollBar;
    /// A question takes the release of an arrow that was pressed with the mouse.
    void letGo() { setRepeatAction(SliderNoAction); }
};

SprintPanel::SprintPanel(const SprintDesk& desk)
    : desk_(desk)
    , entry_(desk.race, desk.clock)
    , count_(bibBox("Text2", platform::EntryKind::whole))
    , sheet_(named(new QGroupBox, "Frame1"))
    , arrows_(named(new SprintBar(Qt::Vertical), "VScroll1"))
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->addLayout(countRow());
    column->addWidget(sheet_);
    arrows_->setPageStep(1);
    arrows_->setFocusPolicy(Qt::StrongFocus);
    layOutSprint();
    sheet_->setEnabled(desk.isOpen());
    desk.window.keepSaying([this] { return remark_.text; });
    on(count_, &platform::EntryBox::entered, this, [this] { setCount(); });
    count_->installEventFilter(this);
    on(arrows_, &QScrollBar::valueChanged, this, [this](int number) { turnTo(number); });
    showSprint();
}

QLayout* SprintPanel::countRow()
{
    auto* row = new QHBoxLayout;
    count_->setFixedWidth(64);
    count_->setLimits(0, mostSprints);
    row->addWidget(named(new Label(text::numeroDeSprints), "Label2", 0));
    row->addWidget(count_);
    row->addWidget(desk_.window.commands().button(
        Command("Command4", text::modificar, [this] { changeCount(); }).when([this] { return desk_.isOpen(); })));
    row->addStretch();
    return row;
}

void SprintPanel::layOutSprint()
{
    auto* grid = new QGridLayout(sheet_);
    for (size_t place = 0; place < places_.size(); ++place) {
        const int index = int(place);
        Place& each = places_[place];
        each = {as("big", bibBox(indexed("Text1", index))), as("figure", named(new Label, "Label3", index)),
            as("caption", named(new Label(desk_.race.scoresPoints() ? text::punts : text::segons), "Label1", index))};
        each.bib->setFixedWidth(104);
        auto* worth = new QHBoxLayout;
        worth->addStretch();
        worth->addWidget(each.points);
        worth->addWidget(each.unit);
        grid->addWidget(as("caption", new Label(QString("%1º").arg(index + 1))), 0, index);
        grid->addWidget(each.bib, 1, index);
        grid->addLayout(worth, 2, index);
        on(each.bib, &platform::EntryBox::entered, this, [this, place] { goBehind(place, entry_.enter(place)); });
        on(each.bib, &QLineEdit::textChanged, this, [this, place](const QString& bib) {
            entry_.type(place, bib);
            if (!entry_.lastTyped())
                display(); // goes on when another computer has stored what was typed here
        });
        each.bib->installEventFilter(this);
        on(each.bib, &QLineEdit::textEdited, this, [this, place] {
            desk_.window.takeBack(text::sprintIsStored);
            if (remark_.text == text::placeIsEmpty.with(int(place) + 1))
                say({});
        });
    }
    grid->addWidget(arrows_, 0, 4, 3, 1);

    platform::Commands& commands = desk_.window.commands();
    store_ = commands.button(Command("Command2", text::storeSprint, [this] { storeAndGoOn({}); })
                                 .withTip(text::injectarLesDadesDeEsprint)
                                 .withShortcut(Qt::CTRL | Qt::Key_S)
                                 .when([this] { return takesSprints(); }));
    store_->installEventFilter(this);
    auto* row = new QHBoxLayout;
    for (const bool isDouble : {false, true})
        row->addWidget(commands.radioButton(Command(indexed("Option1", isDouble),
            isDouble ? text::ultimSprintDoble : text::esprintsTotsIguals, [this, isDouble] {
                desk_.nameReplaced(desk_.race.setUltimDoble(isDouble));
            }).ticked([this, isDouble] { return desk_.race.sprints().ultimDoble == isDouble; })));
    row->addStretch();
    row->addWidget(store_);
    grid->addLayout(row, 3, 0, 1, 5);
}

void SprintPanel::display()
{
    // When another computer takes the number away to set it anew, whoever types a sprint here goes on.
    const bool hasOpened = desk_.isOpen() && !takesSprints();
    if (hasOpened) {
        sheet_->setEnabled(true);
        if (desk_.window.focusWidget() == count_)
            arrows_->setFocus(); // a box that gets locked would hand the keys to any other control
    }
    if (entry_.number() > entry_.highestNumber())
        say({}); // what it says is about a sprint that is no more
    if (entry_.follow(hasOpened)) {
        keep({});
        showAnother();
        if (const SprintEntry::Remark remark = entry_.remark(); !remark.text.isEmpty())
            say(remark);
        return;
    }
    lockCount();
    const QSignalBlocker quiet(arrows_);
    arrows_->setRange(1, entry_.highestNumber());
    arrows_->setValue(entry_.number());
    sheet_->setTitle(desk_.isOpen() ? text::sprintTitle.with(entry_.number()) : text::sprints.trimmed());
    const std::vector<int>& scale = desk_.race.scoring().scale.points;
    for (size_t place = 0; place < places_.size(); ++place)
        places_[place].points->setText(place < scale.size()
                ? QString::number(scale[place] * desk_.race.sprints().weightOf(entry_.number()))
                : QString());
}

void SprintPanel::showSprint()
{
    for (size_t place = 0; place < places_.size(); ++place)
        places_[place].bib->setText(entry_.bib(place));
    display();
}

void SprintPanel::showAnother()
{
    const QWidget* focused = desk_.window.focusWidget();
    showSprint();
    if (!focused || takesBibs(focused))
        takeFocus();
}

void SprintPanel::takeFocus()
{
    if (!takesSprints())
        return begin(count_);
    if (entry_.hasUnstoredBibs())
        return goBehindLastTyped();
    if (!entry_.isStored())
        return begin(places_.front().bib);
    // Bibs that are typed without looking must not go over a sprint that is stored.
    if (entry_.hasBibsForNext())
        say(entry_.remark());
    else if (desk_.window.said().isEmpty())
        desk_.window.report(text::sprintIsStored);
    arrows_->setFocus();
}

void SprintPanel::setCount()
{
    const int count = count_->text().toInt();
    if (count == 0 && !desk_.isOpen())
        return desk_.refuse(text::sprintCountWanted, count_);
    const std::vector<int> lost = entry_.lostWith(count);
    if (!lost.empty()
        && !platform::confirmsLoss(
            &desk_.window, text::fewerSprints, text::canviEsprints, text::fewerSprints.with(platform::listed(lost))))
        return takeFocus();
    QStringList replaced;
    if (!desk_.window.attempt([&] { replaced = entry_.setCount(count); }))
        return begin(count_);
    sheet_->setEnabled(desk_.isOpen());
    say(entry_.remark());
    showSprint();
    takeFocus();
    desk_.nameReplaced(replaced);
}

void SprintPanel::changeCount()
{
    count_->setEnabled(true);
    begin(count_);
}

void SprintPanel::lockCount()
{
    const bool isTyped = !desk_.isOpen() || desk_.window.focusWidget() == count_;
    if (!isTyped)
        count_->setText(QString::number(desk_.race.sprints().numEsprints()));
    count_->setEnabled(isTyped);
}

void SprintPanel::say(const SprintEntry::Remark& remark)
{
    keep(remark);
    desk_.window.say({});
}

void SprintPanel::keep(const SprintEntry::Remark& remark)
{
    remark_ = remark;
    for (size_t place = 0; place < places_.size(); ++place)
        platform::setState(places_[place].bib, "wrong", remark.place == place);
    desk_.window.renewMessage();
}

void SprintPanel::forget()
{
    entry_.forgetWhatWasToRead();
    keep({});
}

void SprintPanel::goBehind(size_t place, const SprintEntry::Remark& remark)
{
    say(remark);
    const QString& dorsal = entry_.bib(place);
    if (dorsal.isEmpty())
        return;
    if (!remark.place)
        desk_.select(dorsal.toInt());
    entry_.isLast(place) ? store_->setFocus() : begin(places_[place + 1].bib);
}

void SprintPanel::goBehindLastTyped()
{
    if (const auto place = entry_.lastTyped())
        goBehind(*place, entry_.remark());
    else
        begin(places_.front().bib);
}

bool SprintPanel::leadsBack()
{
    if (count_->hasFocus() && desk_.isOpen()) {
        takeFocus();
        return true;
    }
    const SprintEntry::Remark remark = entry_.remark();
    if (!remark.place || places_[*remark.place].bib->hasFocus())
        return false;
    say(remark);
    begin(places_[*remark.place].bib);
    return true;
}

void SprintPanel::storeWhole()
{
    const auto last = entry_.lastTyped();
    if (last && entry_.isLast(*last) && entry_.hasUnstoredBibs() && entry_.nextFigureStoresIt())
        storeAndGoOn({});
}

void SprintPanel::goOn()
{
    if (entry_.goToFree())
        showSprint();
    takeFocus();
}

void SprintPanel::choose(int number)
{
    arrows_->setFocus();
    arrows_->setValue(number);
}

bool SprintPanel::takesBibs(const QWidget* control) const
{
    return control == store_ || control == arrows_
        || (sheet_->isAncestorOf(control) && qobject_cast<const platform::EntryBox*>(control));
}

bool SprintPanel::mayLeave()
{
    if (!isBegun())
        return true;
    arrows_->letGo();
    const QStringList left = entry_.leftOver();
    return left.isEmpty() ? platform::confirmsLoss(&desk_.window, text::leaveSprintUnstored)
                          : platform::confirmsLoss(&desk_.window, text::leaveBibsOfNoSprint, {},
                              text::leaveBibsOfNoSprint.with(left.join(", ")));
}

void SprintPanel::turnTo(int number)
{
    if (!entry_.isTaken() && !mayLeave()) {
        display();
        return goBehindLastTyped();
    }
    entry_.leaveFor(number);
    say(entry_.remark());
    showAnother();
}

bool SprintPanel::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == store_ && event->type() == QEvent::MouseButtonDblClick)
        return true; // one press, which must not store the next sprint, too
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    if (key.key() != Qt::Key_Tab || key.modifiers() != Qt::NoModifier)
        return false;
    // Tab does what Enter does. But it leads through the window while there is nothing to store.
    if (watched == count_ ? !count_->isModified() : !isBegun())
        return false;
    watched == store_ ? storeAndGoOn({}) : platform::pressEnter(static_cast<QWidget*>(watched));
    return true;
}

/// Figures and arrows that no box takes.
void SprintPanel::keyPressEvent(QKeyEvent* event)
{
    const bool isUp = event->key() == Qt::Key_Up;
    if ((isUp || event->key() == Qt::Key_Down) && takesBibs(focusWidget()))
        return arrows_->triggerAction(isUp ? QScrollBar::SliderSingleStepSub : QScrollBar::SliderSingleStepAdd);
    const bool isAtArrows = arrows_->hasFocus();
    if (!common::isFigure(*event) || (!isAtArrows && !store_->hasFocus()))
        return QWidget::keyPressEvent(event);
    if (isAtArrows && entry_.goToFree())
        showSprint();
    if (!entry_.isStored() && (isAtArrows || !entry_.lastTyped())) {
        takeFocus();
        QCoreApplication::sendEvent(focusWidget(), event);
        return;
    }
    store_->setFocus();
    entry_.nextFigureStoresIt() ? storeAndGoOn(event->text()) : typeBehind(event->text());
}

void SprintPanel::typeBehind(const QString& figures)
{
    entry_.typeForNext(figures);
    say(entry_.remark());
}

void SprintPanel::storeAndGoOn(QString begun)
{
    const bool isDone = desk_.window.attempt([&] { storeShown(begun); });
    if (!isDone && (!begun.isEmpty() || entry_.hasBibsForNext())) {
        keep({}); // it is said anew behind the failure
        entry_.keepFailure(desk_.window.said());
        say(entry_.remark());
    }
    if (begun.isEmpty())
        return;
    if (!isDone || entry_.isOver())
        return typeBehind(begun);
    for (const QChar figure : begun) {
        QKeyEvent typed(QEvent::KeyPress, figure.unicode(), Qt::NoModifier, figure);
        QCoreApplication::sendEvent(focusWidget(), &typed);
    }
}

/// A Failure when the operator keeps points that were typed by hand.
bool SprintPanel::mayStore(QString& begun)
{
    // Whoever types on has not read the question.
    const common::TypedAhead keys(begun, [this](const QString& dorsal) {
        typeBehind(dorsal);
        entry_.endBibForNext();
    });
    desk_.confirmScoring();
    return !entry_.replacesStored()
        || platform::confirmsLoss(&desk_.window, text::replaceSprint, {}, entry_.questionToReplace());
}

void SprintPanel::storeShown(QString& begun)
{
    const bool onlyEndsBib = entry_.endBibForNext();
    store_->setFocus(); // where the bibs of the next sprint, typed on, change nothing in this one
    if (entry_.goToStored()) {
        display();
        return say(entry_.remark());
    }
    const SprintEntry::Remark remark = entry_.remark();
    say(remark);
    if (remark.place || onlyEndsBib)
        return;
    if (const auto empty = entry_.placeToAskFor()) {
        if (!entry_.lastTyped())
            begin(places_.front().bib);
        return say({text::placeIsEmpty.with(int(*empty) + 1), empty});
    }
    if (!mayStore(begun)) {
        entry_.keepStored();
        say(entry_.remark());
        return showAnother();
    }
    const int number = entry_.number();
    const QStringList replaced = entry_.store();
    desk_.haveScored(desk_.race.sprints().esprints[size_t(number - 1)].value_or(Sprint()));
    say(entry_.remark());
    // The list has followed the bibs as they were typed; now everybody asks who leads.
    if (!desk_.race.ranked().empty())
        desk_.select(desk_.race.ranked().front().dorsal);
    if (entry_.isOver()) {
        showSprint();
        say(entry_.remark());
        desk_.window.findChild<QWidget*>("DataGrid1")->setFocus();
    } else {
        showAnother();
    }
    desk_.nameReplaced(replaced);
}

}
