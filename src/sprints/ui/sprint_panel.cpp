#include "sprints/ui/sprint_panel.h"

#include "common/ui/typed_ahead.h"
#include "platform/text/numbers.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "setup/texts.h"
#include "sprints/texts.h"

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
    , count_(bibBox("Text2", platform::EntryKind::whole))
    , sheet_(named(new QGroupBox, "Frame1"))
    , number_(named(new SprintBar(Qt::Vertical), "VScroll1"))
{
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->addLayout(countRow());
    column->addWidget(sheet_);
    number_->setRange(1, 1);
    number_->setPageStep(1);
    number_->setFocusPolicy(Qt::StrongFocus);
    layOutSprint();
    on(count_, &platform::EntryBox::entered, this, [this] { setCount(); });
    on(number_, &QScrollBar::valueChanged, this, [this] { leaveSprint(); });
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
        on(each.bib, &platform::EntryBox::entered, this, [this, place] { enter(place); });
        on(each.bib, &QLineEdit::textEdited, this, [this, place] {
            desk_.window.takeBack(text::sprintIsStored);
            desk_.window.takeBack(text::placeIsEmpty.with(int(place) + 1));
        });
    }
    grid->addWidget(number_, 0, 4, 3, 1);

    platform::Commands& commands = desk_.window.commands();
    store_ = commands.button(Command("Command2", text::storeSprint, [this] { storeAndGoOn({}); })
                                 .withTip(text::injectarLesDadesDeEsprint)
                                 .withShortcut(Qt::CTRL | Qt::Key_S)
                                 .when([this] { return desk_.isOpen(); }));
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
    const Sprints& sprints = desk_.race.sprints();
    if (desk_.isOpen())
        count_->setText(QString::number(sprints.numEsprints()));
    const bool opens = desk_.isOpen() && !sheet_->isEnabledTo(this);
    sheet_->setEnabled(desk_.isOpen());
    number_->setMaximum(std::max(1, std::min(sprints.esprintsEntrats + 1, sprints.numEsprints())));
    if (opens || (stored() != storedWhenShown_ && !hasUnstoredBibs()))
        return follow(opens);
    count_->setEnabled(!desk_.isOpen());
    sheet_->setTitle(desk_.isOpen() ? text::sprintTitle.with(number_->value()) : text::sprints.trimmed());
    const std::vector<int>& scale = desk_.race.scoring().scale.points;
    for (size_t place = 0; place < places_.size(); ++place)
        places_[place].points->setText(
            place < scale.size() ? QString::number(scale[place] * sprints.weightOf(number_->value())) : QString());
}

void SprintPanel::follow(bool hasOpened)
{
    const QWidget* focused = desk_.window.focusWidget();
    if (focused == count_)
        number_->setFocus(); // a box that gets locked would hand the keys to any other control
    if (!storedWhenShown_) {
        const QSignalBlocker quiet(number_);
        number_->setValue(number_->maximum());
    }
    showSprint();
    if (hasOpened ? !focused || focused == count_ : isStored() && takesBibs(focused))
        takeFocus();
}

void SprintPanel::takeFocus()
{
    // Bibs that are typed without looking must not go over a sprint that is stored.
    if (desk_.isOpen() && isStored()) {
        if (desk_.window.said().isEmpty())
            desk_.window.report(text::sprintIsStored);
        return number_->setFocus();
    }
    QLineEdit* box = desk_.isOpen() ? places_.front().bib : count_;
    box->setFocus();
    box->selectAll();
}

void SprintPanel::showSprint()
{
    next_.clear();
    isTypingNext_ = false;
    notStored_.clear();
    missed_.reset();
    shownNumber_ = number_->value();
    storedWhenShown_ = stored();
    shown_ = desk_.race.proposed(shownNumber_);
    for (size_t place = 0; place < places_.size(); ++place)
        places_[place].bib->setText(platform::numberOrNothing(shown_[place]));
    display();
}

void SprintPanel::setCount()
{
    const int count = count_->text().toInt();
    if (count == 0)
        return desk_.refuse(text::sprintCountWanted, count_);
    desk_.window.attempt([&] { desk_.race.setNumEsprints(count); });
    takeFocus();
}

void SprintPanel::changeCount()
{
    if (!platform::confirmsLoss(&desk_.window, text::compteCanviaNumeroEsprintsPerdraTot, text::canviEsprints))
        return;
    desk_.race.setNumEsprints(0);
    showSprint();
    takeFocus();
}

Sprint SprintPanel::typed() const
{
    Sprint sprint{};
    for (size_t place = 0; place < places_.size(); ++place)
        sprint[place] = places_[place].bib->text().toInt();
    return sprint;
}

/// An Enter too many does no harm. But it may be the last one of a sprint in which a bib was left out.
void SprintPanel::enter(size_t place)
{
    const bool isLookedAt = missed_ == place && !next_.isEmpty();
    if (isLookedAt)
        missed_.reset();
    else if (places_[place].bib->text().isEmpty() && typed() != Sprint{}) {
        missed_ = place;
        if (!sayFaults())
            desk_.window.say(text::placeIsEmpty.with(int(place) + 1), places_[place].bib);
    }
    confirm(place);
}

/// Officials type without looking up. So a refused bib keeps its place, and the next one is typed behind it.
void SprintPanel::confirm(size_t place)
{
    const QString dorsal = places_[place].bib->text();
    if (dorsal.isEmpty())
        return;
    if (!sayFaults())
        desk_.select(dorsal.toInt());
    if (isLast(place))
        return store_->setFocus();
    places_[place + 1].bib->setFocus();
    places_[place + 1].bib->selectAll();
}

bool SprintPanel::isLast(size_t place) const
{
    return place + 1 == places_.size() || place + 1 == desk_.race.scoring().scale.points.size();
}

QLineEdit* SprintPanel::sayFaults()
{
    const Sprint sprint = typed();
    QLineEdit* last = nullptr; // of a bib that stands twice, the later one is the slip
    QStringList strangers, said;
    if (isTaken()) {
        last = places_.front().bib;
        said.append(text::sprintStoredElsewhere.with(
            shownNumber_, desk_.race.sprints().texts()[shownNumber_ - 1].remove(u' ')));
    }
    if (missed_ && !next_.isEmpty()) {
        last = places_[*missed_].bib;
        said.append(text::placeWasEmpty.with(int(*missed_) + 1));
    }
    for (size_t place = 0; place < places_.size(); ++place) {
        const bool isZero = sprint[place] == 0 && !places_[place].bib->text().isEmpty();
        const QString fault = isZero ? text::notInPointsRace.with(0) : desk_.race.faultOf(sprint, place);
        if (!fault.isEmpty()) {
            last = places_[place].bib;
            const bool isStranger = desk_.race.rowOf(sprint[place]) < 0;
            isStranger ? strangers.append(QString::number(sprint[place])) : said.append(fault);
        }
    }
    if (!notStored_.isEmpty())
        said.prepend(notStored_);
    if (!last) {
        if (!bibsForNext().isEmpty())
            desk_.window.say((said << saidOfNext()).join(u'\n'));
        return nullptr;
    }
    if (!strangers.isEmpty())
        said.prepend(text::notInPointsRace.with(strangers.join(", ")));
    said.removeDuplicates();
    if (!bibsForNext().isEmpty())
        said.append(saidOfNext());
    desk_.window.say(said.join('\n'), last);
    return last;
}

bool SprintPanel::leadsBack()
{
    QLineEdit* box = store_->hasFocus() ? sayFaults() : nullptr;
    if (!box)
        return false;
    box->setFocus();
    box->selectAll();
    return true;
}

bool SprintPanel::takesBibs(const QWidget* control) const
{
    return control == store_ || (isAncestorOf(control) && qobject_cast<const platform::EntryBox*>(control));
}

/// Whoever begins the next sprint has left out the Enter that stores this one.
void SprintPanel::keyPressEvent(QKeyEvent* event)
{
    if (!common::isFigure(*event) || !store_->hasFocus())
        return QWidget::keyPressEvent(event);
    const Sprints& sprints = desk_.race.sprints();
    const bool isOver = isStored() && !hasUnstoredBibs() && sprints.esprintsEntrats == sprints.numEsprints();
    if (sayFaults() || isOver || isTypingNext_ || missed_)
        return typeForNext(event->text());
    storeAndGoOn(event->text());
}

void SprintPanel::storeAndGoOn(QString begun)
{
    const int number = number_->value();
    if (!desk_.window.attempt([&] { store(begun); }) && (!begun.isEmpty() || !next_.isEmpty())) {
        notStored_ = desk_.window.said();
        sayFaults();
    }
    if (number_->value() == number && !begun.isEmpty())
        return typeForNext(begun);
    for (const QChar figure : begun)
        if (!number_->hasFocus()) {
            QKeyEvent typed(QEvent::KeyPress, figure.unicode(), Qt::NoModifier, figure);
            QCoreApplication::sendEvent(focusWidget(), &typed);
        }
}

void SprintPanel::typeForNext(const QString& figure)
{
    if (next_.isEmpty())
        bibsBeforeNext_ = bibs();
    if (!std::exchange(isTypingNext_, true))
        next_.append(QString());
    next_.last() += figure;
    sayFaults();
}

QStringList SprintPanel::bibs() const
{
    QStringList bibs;
    for (const Place& place : places_)
        bibs.append(place.bib->text());
    while (!bibs.isEmpty() && bibs.last().isEmpty())
        bibs.removeLast();
    return bibs;
}

/// Behind a bib too many the others were typed a place late. Those that have moved up into this sprint wait no longer,
/// nor does a single one that was typed again at once and then took the place of a refused one.
QStringList SprintPanel::bibsForNext() const
{
    const QStringList now = bibs();
    if (next_.size() == 1 && now.contains(next_.front()) && !bibsBeforeNext_.contains(next_.front()))
        return {};
    const qsizetype moved = bibsBeforeNext_.isEmpty() ? 0 : now.size() - 1 - now.lastIndexOf(bibsBeforeNext_.last());
    const bool haveMoved
        = moved > 0 && moved < now.size() && moved <= next_.size() && now.last(moved) == next_.first(moved);
    return haveMoved ? next_.mid(moved) : next_;
}

QString SprintPanel::saidOfNext() const
{
    const Sprints& sprints = desk_.race.sprints();
    const bool isWaiting = (!isStored() || isTaken()) && number_->value() < sprints.numEsprints();
    return (isWaiting ? text::typedForNextSprint : text::typedForNoSprint).with(bibsForNext().join(", "));
}

const std::optional<Sprint>& SprintPanel::stored() const
{
    static const std::optional<Sprint> none;
    const auto& sprints = desk_.race.sprints().esprints;
    return shownNumber_ <= int(sprints.size()) ? sprints[size_t(shownNumber_ - 1)] : none;
}

bool SprintPanel::isTaken() const
{
    return isStored() && stored() != storedWhenShown_ && stored() != typed() && hasUnstoredBibs();
}

QStringList SprintPanel::takenBibs() const
{
    return isTaken() ? bibs() + bibsForNext() : QStringList();
}

bool SprintPanel::mayLeave()
{
    if (!hasUnstoredBibs() && next_.isEmpty())
        return true;
    number_->letGo();
    return platform::confirmsLoss(&desk_.window, text::leaveSprintUnstored);
}

void SprintPanel::stay()
{
    const QSignalBlocker quiet(number_);
    number_->setValue(shownNumber_);
    for (size_t place = 0; place < places_.size(); ++place)
        confirm(place);
}

/// Bibs of a sprint that another computer has stored meanwhile go along to the next one that is free.
void SprintPanel::leaveSprint()
{
    const bool isGone = shownNumber_ > number_->maximum();
    if (!isGone && !isTaken() && !mayLeave())
        return stay();
    desk_.window.say({});
    const QStringList bibs = takenBibs();
    if (!bibs.isEmpty()) {
        const QSignalBlocker quiet(number_);
        number_->setValue(number_->maximum());
    }
    showSprint();
    if (number_->hasFocus())
        takeFocus();
    if (!bibs.isEmpty())
        showNext(bibs);
}

/// Work goes on behind them.
void SprintPanel::showNext(QStringList waiting)
{
    if (isStored()) {
        next_ = std::move(waiting);
        bibsBeforeNext_ = bibs();
        sayFaults();
        return;
    }
    for (size_t place = 0; !waiting.isEmpty(); ++place) {
        places_[place].bib->setText(waiting.takeFirst());
        if (isLast(place)) {
            next_ = std::exchange(waiting, {});
            bibsBeforeNext_ = bibs();
        }
        confirm(place);
    }
}

/// Whoever types on has not read the question.
void SprintPanel::confirmScoring(QString& begun)
{
    const common::TypedAhead keys(begun, [this](const QString& dorsal) {
        typeForNext(dorsal);
        isTypingNext_ = false;
    });
    desk_.confirmScoring();
}

void SprintPanel::store(QString& begun)
{
    const bool onlyEndsBib = std::exchange(isTypingNext_, false) && isStored() && !hasUnstoredBibs();
    store_->setFocus(); // where the bibs of the next sprint, typed on, change nothing in this one
    if (sayFaults() || onlyEndsBib)
        return;
    confirmScoring(begun);
    const int number = number_->value();
    const QStringList next = bibsForNext();
    const QStringList replaced = desk_.race.storeSprint(number, typed());
    showSprint();
    // The list has followed the bibs as they were typed; now everybody asks who leads.
    if (!desk_.race.ranked().empty())
        desk_.select(desk_.race.ranked().front().dorsal);
    number_->setValue(number + 1);
    const Sprints& sprints = desk_.race.sprints();
    if (sprints.esprintsEntrats == sprints.numEsprints())
        desk_.window.findChild<QWidget*>("DataGrid1")->setFocus();
    else
        takeFocus();
    showNext(next);
    desk_.nameReplaced(replaced);
}

}
