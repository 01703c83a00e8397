#include "road/ui/form_entrada_class.h"

#include "common/texts.h"
#include "common/ui/leave_unstored.h"
#include "common/ui/race_buttons.h"
#include "platform/failure.h"
#include "platform/ui/boxes/arrow_keys.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/entry_box.h"
#include "racedata/event_race.h"
#include "results/texts.h"
#include "road/texts.h"
#include "road/ui/refusal_sound.h"

#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>

#include <algorithm>

namespace road {

using platform::as;

namespace {

/// Messages take no room from the first ten places: the window grows. Of more, the box that has the keys stays in
/// sight.
class PlacesArea : public QScrollArea {
public:
    PlacesArea()
    {
        platform::on(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* focus) {
            if (focus && isAncestorOf(focus))
                showBoxInWork();
        });
    }

    QSize minimumSizeHint() const override
    {
        constexpr int tenPlaces = 340; // pixels; more would not fit the smallest screen beside long messages
        return {widget()->minimumSizeHint().width() + verticalScrollBar()->sizeHint().width(),
            std::min(widget()->sizeHint().height(), tenPlaces)};
    }

protected:
    void resizeEvent(QResizeEvent* event) override
    {
        QScrollArea::resizeEvent(event);
        showBoxInWork();
    }

private:
    /// Whole, while `ensureWidgetVisible` is content with the cursor in it.
    void showBoxInWork()
    {
        if (const QWidget* box = focusWidget(); box && box != widget())
            ensureVisible(box->geometry().center().x(), box->geometry().center().y(), 0, box->height());
    }
};

}

FormEntradaClass::FormEntradaClass(
    PassEntry entry, const QString& ridersBefore, platform::Reply<Next> done, QWidget* opener)
    : Window("FormEntradaClass", opener)
    , entry_(std::move(entry))
    , done_(std::move(done))
{
    setTitle(entry_.pass().title.simplified(), text::specialPassEntry);
    setBandNote(text::passOfTheDay.with(entry_.pass().number));
    races_ = new common::RaceButtons("raceOfPass");
    races_->offer(1, racedata::racesOf(entry_.race().record(), entry_.race().kind()));
    addToBand(races_);
    platform::on(races_, &common::RaceButtons::chosen, this, [this](int race) {
        entry_.giveTo(race);
        store();
    });

    auto* places = new QWidget;
    auto* grid = new QGridLayout(places);
    grid->setHorizontalSpacing(12);
    grid->setVerticalSpacing(6);
    grid->setColumnStretch(3, 1);
    grid->setColumnStretch(4, 1);
    auto* arrows = new platform::ArrowKeys(this);
    for (size_t place = 0; place < entry_.places().size(); ++place) {
        const int line = int(place);
        auto* dorsal = new platform::EntryBox(QString("Text1(%1)").arg(line + 1), platform::EntryKind::digits, 9);
        dorsal->setAlignment(Qt::AlignRight);
        dorsal->setFixedWidth(80);
        rows_.push_back({dorsal, new QLabel, as("quiet", new QLabel)});
        grid->addWidget(new QLabel(QString("%1º").arg(line + 1)), line, 0, Qt::AlignRight | Qt::AlignVCenter);
        grid->addWidget(dorsal, line, 1);
        grid->addWidget(as("quiet", new QLabel(text::pointsUnit.with(entry_.places()[place].points))), line, 2);
        grid->addWidget(rows_.back().rider, line, 3);
        grid->addWidget(rows_.back().sponsor, line, 4);
        display(place);
        dorsal->installEventFilter(this);
        arrows->add(dorsal);
        platform::on(dorsal, &QLineEdit::textEdited, this, [this, place](const QString& text) {
            entry_.type(place, text);
            display(place);
            renewMessage();
        });
        platform::on(dorsal, &platform::EntryBox::entered, this, [this, place] { enter(place); });
    }
    grid->setRowStretch(int(rows_.size()), 1);

    auto* scroll = new PlacesArea;
    scroll->setWidget(places);
    scroll->setWidgetResizable(true);
    scroll->setFrameShape(QFrame::NoFrame);
    scroll->setFocusPolicy(Qt::NoFocus);
    scroll->viewport()->setAutoFillBackground(false);
    places->setAutoFillBackground(false);
    sheet(body(), text::llocs.trimmed(), 1)->addWidget(scroll, 0, 0);
    resize(760, std::min(700, 220 + places->sizeHint().height()));

    if (entry_.pass().number > 1)
        addButton("passBefore", text::passBefore, Role::aside, [this] {
            closeFor(Next::passBefore);
        })->setShortcut(Qt::Key_PageUp);
    addButton("Command1(0)", text::sortida, Role::quiet, [this] { close(); });
    continue_ = addButton("Command1(1)", text::continuar, Role::main, [this] { closeFor(Next::nextPass); });
    continue_->installEventFilter(this);
    keepSaying([this] { return (entry_.refusals() + QStringList(failure_)).join("  "); });
    keepSaying([this] { return entry_.absentees().join("  "); });
    keepSaying([this] { return entry_.strangers().join("  "); });
    keepSaying([this] { return entry_.servesSeveralRaces() ? QString(text::passOfAllRaces) : QString(); });
    displayAll();
    begin(ridersBefore);
    platform::on(&entry_.race(), &common::Race::changed, this, [this](common::Changes what) {
        if (what & common::Change::riders)
            follow();
    });
}

FormEntradaClass::~FormEntradaClass()
{
    done_(next_);
}

void FormEntradaClass::begin(const QString& ridersBefore)
{
    const bool namesBefore = !ridersBefore.isEmpty() && !entry_.isCorrection();
    report(namesBefore ? text::passBeforeHas.with(ridersBefore) : QString());
    // Bibs that are typed without looking must not go over a pass that is stored.
    if (entry_.isCorrection())
        continue_->setFocus();
    else if (!rows_.empty())
        goTo(0);
}

void FormEntradaClass::closeFor(Next next)
{
    next_ = next;
    if (!close())
        next_ = Next::leave;
}

void FormEntradaClass::enter(size_t place)
{
    const QString before = entry_.places()[place].dorsal;
    entry_.type(place, rows_[place].dorsal->text());
    if (!entry_.take())
        warn();
    else if (typedOn_.isTyped())
        typedOn_.goOn();
    // Whoever was sent here may not have seen who stood here; whoever went here has.
    const bool isRefused = entry_.places()[place].isRefused(); // then he still stands here
    if (!hasGoneHere_ && !isRefused && entry_.isWithoutPlace(before)) {
        entry_.refuseBehind(before);
        warn();
    }
    displayAll();
    say({});
    if (takesBack())
        return;
    store();
    if (const size_t next = entry_.placeBehind(place); next < rows_.size())
        goTo(next);
    else
        continue_->setFocus();
}

void FormEntradaClass::warn()
{
    soundRefusal();
    typedOn_.goOn();
}

bool FormEntradaClass::hasRefusedMoreThan(const QStringList& told) const
{
    return !std::ranges::all_of(entry_.refusals(), [&](const QString& each) { return told.contains(each); });
}

bool FormEntradaClass::store()
{
    const QStringList refused = entry_.refusals();
    failure_.clear();
    try {
        entry_.gravaPas();
    } catch (const platform::Failure& failure) {
        failure_ = failure.message();
    }
    displayAll();
    say({});
    const bool isStored = failure_.isEmpty() && !hasRefusedMoreThan(refused);
    if (!isStored)
        warn();
    return isStored;
}

bool FormEntradaClass::takesBack()
{
    if (!entry_.isTypedOver())
        return false;
    {
        const common::TypedAhead keys(begunBehind_, [this](const QString& dorsal) { entry_.refuseBehind(dorsal); });
        const QString question = text::passIsTypedOver.with(entry_.added().join(", "), entry_.dropped().join(", "));
        if (platform::confirmsLoss(this, text::passIsTypedOver, {}, question)) {
            entry_.agreeToTypingOver();
            refusesBegun();
            return false;
        }
    }
    entry_.takeBack();
    store();
    warn();
    continue_->setFocus();
    return true;
}

void FormEntradaClass::follow()
{
    try {
        entry_.follow();
    } catch (const platform::Failure& failure) {
        failure_ = failure.message();
    }
    displayAll();
    renewMessage();
}

void FormEntradaClass::display(size_t place)
{
    const PassEntry::Place& shown = entry_.places()[place];
    const Row& row = rows_[place];
    if (row.dorsal->text() != shown.box()) {
        row.dorsal->setText(shown.box());
        if (row.dorsal->hasFocus())
            row.dorsal->selectAll();
    }
    platform::setState(row.dorsal, "wrong", shown.isRefused());
    const PassEntry::Name name = entry_.nameAt(place);
    row.rider->setText(name.rider);
    row.sponsor->setText(name.sponsor);
}

void FormEntradaClass::displayAll()
{
    for (size_t place = 0; place < rows_.size(); ++place)
        display(place);
    races_->setVisible(entry_.needsRace());
    races_->setCurrent(entry_.ofRace());
}

void FormEntradaClass::goTo(size_t place)
{
    hasGoneHere_ = false;
    rows_[place].dorsal->setFocus();
    rows_[place].dorsal->selectAll();
}

void FormEntradaClass::wentHere()
{
    typedOn_.end();
    hasGoneHere_ = true;
    entry_.beginCorrection();
}

void FormEntradaClass::leave()
{
    for (size_t place = 0; place < rows_.size(); ++place)
        if (entry_.places()[place].isChanged() && rows_[place].dorsal->hasFocus()) {
            entry_.restore(place);
            displayAll();
            return say({});
        }
    if (const auto refused = entry_.refusedPlace())
        return goTo(*refused);
    if (entry_.refusals().isEmpty())
        return Window::leave();
    entry_.forgetRefusals();
    say({});
}

bool FormEntradaClass::mayClose()
{
    if (refusesBegun())
        return false;
    // What was typed without Enter counts too; a wrong bib is told before it is lost, and so is a place left empty.
    const QStringList told = entry_.refusals();
    entry_.take();
    displayAll();
    if (const auto refused = entry_.refusedPlace()) {
        warn();
        say(text::refusedBibKeepsPassOpen);
        if (!continue_->hasFocus()) // there somebody may be typing the next pass
            goTo(*refused);
        return false;
    }
    if (takesBack())
        return false;
    if (const auto empty = entry_.placeToAskFor()) {
        warn();
        say(text::placeOfPassIsEmpty.with(int(*empty) + 1));
        return false;
    }
    if (hasRefusedMoreThan(told)) {
        warn();
        say({});
        return false;
    }
    return store() || (!failure_.isEmpty() && common::leavesUnstored(this, failure_));
}

bool FormEntradaClass::eventFilter(QObject* object, QEvent* event)
{
    if (object == continue_ && event->type() == QEvent::KeyPress)
        return leadsToPlaces(*static_cast<QKeyEvent*>(event)) || typesBehind(*static_cast<QKeyEvent*>(event))
            || Window::eventFilter(object, event);
    if (event->type() == QEvent::FocusIn) {
        const auto reason = static_cast<QFocusEvent*>(event)->reason();
        if (reason == Qt::MouseFocusReason || reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason)
            wentHere();
    }
    return Window::eventFilter(object, event);
}

bool FormEntradaClass::leadsToPlaces(const QKeyEvent& key)
{
    if (rows_.empty() || (key.key() != Qt::Key_Up && key.key() != Qt::Key_Down))
        return false;
    goTo(key.key() == Qt::Key_Down ? 0 : rows_.size() - 1);
    wentHere();
    return true;
}

/// Enter leads on to the next pass, but nobody who types on has seen what was refused here.
bool FormEntradaClass::typesBehind(const QKeyEvent& key)
{
    if (common::isFigure(key)) {
        begunBehind_ += key.text();
        return true;
    }
    if (!platform::isEnter(key))
        return false;
    if (refusesBegun())
        return true;
    if (!typedOn_.isTyped())
        return false;
    soundRefusal();
    renewMessage();
    return true;
}

bool FormEntradaClass::refusesBegun()
{
    if (begunBehind_.isEmpty())
        return false;
    entry_.refuseBehind(std::exchange(begunBehind_, {}));
    warn();
    say(entry_.isCorrection() ? text::passIsStored : QString());
    return true;
}

void FormEntradaClass::keyPressEvent(QKeyEvent* event)
{
    // A refused bib keeps the focus.
    if (!platform::isEnter(*event) || qobject_cast<QPushButton*>(focusWidget()))
        Window::keyPressEvent(event);
}

namespace {

void showPass(std::shared_ptr<common::Race> race, int chosen, std::vector<racedata::RacePass> passes, size_t number,
    QWidget* opener)
{
    if (number >= passes.size())
        return;
    PassEntry entry(*race, passes[number], chosen);
    const QString ridersBefore = number > 0 ? ridersAt(*race, passes[number - 1]) : QString();
    const platform::Reply<FormEntradaClass::Next> done(opener, [=](FormEntradaClass::Next next) {
        if (next != FormEntradaClass::Next::leave)
            showPass(race, chosen, passes, next == FormEntradaClass::Next::nextPass ? number + 1 : number - 1, opener);
    });
    platform::Window::open(new FormEntradaClass(std::move(entry), ridersBefore, done, opener));
}

}

void entraPassos(std::shared_ptr<common::Race> race, int chosen, racedata::Special kind, QWidget* opener)
{
    const auto passes = racedata::passesOf(race->record(), kind);
    if (passes.empty())
        throw platform::Failure(text::noPassesSetUp);
    const size_t number = passToType(*race, passes);
    showPass(std::move(race), chosen, passes, number, opener);
}

}
