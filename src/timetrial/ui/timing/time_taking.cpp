#include "timetrial/ui/timing/time_taking.h"

#include "common/ui/typed_ahead.h"
#include "common/values/with_colons.h"
#include "platform/attempted.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/window.h"
#include "road/texts.h"
#include "timetrial/texts.h"
#include "timetrial/timing/chronometer_lines.h"
#include "timetrial/ui/start_list_grid.h"
#include "timetrial/ui/timing/arrival_panel.h"
#include "timetrial/ui/trial_dialog.h"

#include <QApplication>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QScopeGuard>

#include <algorithm>

namespace timetrial {

using platform::Command;
using platform::Failure;
using platform::on;
using Kind = TimeEntry::Kind;
using State = TrialClock::State;

namespace {

bool belongsTo(const QWidget* control, const QWidget& window)
{
    while (control && control != &window)
        control = control->parentWidget();
    return control;
}

}

TimeTaking::TimeTaking(
    platform::Window& window, Trial& trial, Timekeeper& timekeeper, ArrivalPanel& panel, const StartListGrid& startList)
    : window_(window)
    , trial_(trial)
    , timekeeper_(timekeeper)
    , panel_(panel)
    , startList_(startList)
    , chronometers_(capture::Chronometers::of(trial.race()))
{
    addButtons();
    on(&chronometers_, &capture::Chronometers::received, &window_,
        [this](const capture::AlgeLine& line) { takeLine(line); });
    on(&chronometers_, &capture::Chronometers::lost, &window_, [this](const QString& reason) {
        Q_EMIT changed();
        window_.say(reason);
    });
    window_.keepSaying([this] { return leftOut().join(u'\n'); });
    window_.every(std::chrono::seconds(1), [this] {
        window_.renewMessage(); // a time may have been typed on, or come from another computer
        giveWaiting();
    });
    qApp->installEventFilter(this);
}

void TimeTaking::addButtons()
{
    platform::Commands& commands = window_.commands();
    QHBoxLayout* row = panel_.lowestRow();
    const auto runs = [this] { return timekeeper_.clock().runs(); };
    if (trial_.track() && !trial_.track()->hasOnlyStartOrder()) {
        const auto cancel = [this] {
            timekeeper_.cancelRide();
            panel_.bibBox()->setFocus();
            Q_EMIT changed();
        };
        const auto toggle = [this] {
            usesClock_ = !usesClock_;
            timekeeper_.stopClock();
            Q_EMIT changed();
        };
        window_.addToFooter(
            commands.checkBox(Command("Check1", text::chronometer, toggle).ticked([this] { return usesClock_; })),
            Qt::AlignRight);
        startRide_ = commands.button(Command("Command39", text::startRide,
            [this] { startRide(); }).when([=, this] { return usesClock_ && !runs(); }));
        row->addWidget(startRide_);
        row->addWidget(commands.button(Command("Command41", text::cancelRide, cancel).when(runs)));
    }
    // The time is that of the press, not of the release.
    capture_ = platform::named(new platform::Button(text::introEspai), "Command10");
    capture_->setFocusPolicy(Qt::TabFocus);
    on(capture_, &QPushButton::pressed, &window_, [this] {
        const auto reading = timekeeper_.clock().reading();
        window_.attempt([&] { pressCaptureButton(reading); });
    });
    row->addWidget(capture_);
}

bool TimeTaking::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() != QEvent::KeyPress || !watched->isWidgetType())
        return false;
    auto* control = static_cast<QWidget*>(watched);
    const auto* key = static_cast<QKeyEvent*>(event);
    // It may have waited while the time before it was stored.
    const auto waited = keys_.of(std::chrono::milliseconds(key->timestamp()), trial_.computerClock().ofKeys());
    auto reading = timekeeper_.clock().reading();
    if (reading)
        reading = std::max(*reading - RaceTime(waited.count()), RaceTime());

    const auto work = belongsTo(control, window_) ? meaningOf(*key, control, reading) : nullptr;
    if (work && !window_.attempt(work))
        QApplication::beep();
    if (!work)
        interrupted_.bib.clear();
    if (control == panel_.timeBox() && common::isFigure(*key))
        noteBeginning();
    if (!work && belongsToBib(*key, control)) {
        panel_.bibBox()->setFocus();
        QApplication::sendEvent(panel_.bibBox(), event);
        return true;
    }
    const bool mayComeBetweenFigures = key->key() == Qt::Key_Alt || key->key() == Qt::Key_Tab;
    if (!mayComeBetweenFigures && !(control == panel_.bibBox() && common::isFigure(*key)))
        panel_.underWay().end();
    return bool(work);
}

/// A figure that no other box takes. On the track the rider whose clock runs stays in the bib box once he is there.
bool TimeTaking::belongsToBib(const QKeyEvent& key, const QWidget* focus) const
{
    const bool isRiding = trial_.track() && timekeeper_.clock().runs() && timekeeper_.dorsal() > 0;
    if (!common::isFigure(key) || isRiding || focus != window_.focusWidget() || focus == panel_.bibBox())
        return false;
    // It would be nobody's, or comes after a slip to the Tab key.
    const bool isNoTime = focus == panel_.timeBox() && panel_.timeBox()->text().isEmpty()
        && (timekeeper_.dorsal() == 0
            || (panel_.isTyping() && timekeeper_.clock().runs() && !mayBeginTime(key.text()[0])));
    return isNoTime || !qobject_cast<const QLineEdit*>(focus);
}

/// With 0, or from ten hours on, as the time of day, with 1 or 2.
bool TimeTaking::mayBeginTime(QChar figure) const
{
    const auto reading = timekeeper_.clock().reading();
    return figure.digitValue() <= (reading ? reading->seconds() / 36'000 : 2);
}

std::function<void()> TimeTaking::meaningOf(const QKeyEvent& key, QWidget* focus, std::optional<RaceTime> reading)
{
    const auto takeTime = [=, this] { pressCaptureButton(reading); };
    if (key.key() == Qt::Key_F1 || key.key() == Qt::Key_F3)
        return takeTime;
    if (focus == panel_.bibBox() && goesOnWithInterruptedBib(key))
        return [this, figure = key.text()] { completeInterruptedBib(figure); };
    if (focus == panel_.timeBox() && leavesTypedTime(key))
        return [this] { takeTyped(); };

    const bool isEnter = platform::isEnter(key);
    const bool isSpace = key.key() == Qt::Key_Space;
    if ((!isEnter && !isSpace) || focus != window_.focusWidget() || !panel_.isVisible())
        return {};
    if (focus == capture_)
        return takeTime;
    if (focus == startRide_)
        return [this] { startRide(); };
    if (focus != panel_.bibBox() && focus != panel_.timeBox() && !isListenedIn(focus))
        return {};
    return isEnter ? meaningOfEnter(focus, reading) : [this] { posadadesCaptura(); };
}

bool TimeTaking::goesOnWithInterruptedBib(const QKeyEvent& key) const
{
    return common::isFigure(key) && !interrupted_.bib.isEmpty() && panel_.underWay().isTyped()
        && beginsBib(interrupted_.bib + key.text());
}

void TimeTaking::completeInterruptedBib(const QString& figure)
{
    panel_.underWay().goOn();
    interrupted_.bib += figure;
    correct([this] { return timekeeper_.completeDorsal(interrupted_.entry, interrupted_.bib.toInt()); });
}

bool TimeTaking::leavesTypedTime(const QKeyEvent& key) const
{
    const common::TimeBox& time = *panel_.timeBox();
    return key.key() == Qt::Key_Tab && key.modifiers() == Qt::NoModifier && time.isModified() && !time.text().isEmpty();
}

std::function<void()> TimeTaking::meaningOfEnter(const QWidget* focus, std::optional<RaceTime> reading)
{
    const bool runs = timekeeper_.clock().state() == State::running;
    const bool inBibBox = focus == panel_.bibBox();
    const bool inTimeBox = focus == panel_.timeBox();
    if (const TimeEntry entry = timeEntry(); inTimeBox && entry.kind != Kind::nothing) {
        const bool isForAwaited = entry.kind == Kind::time || entry.kind == Kind::part;
        if (!runs || isForAwaited || trial_.track())
            return [this] { takeTyped(); };
        return [=, this] {
            leaveFor(entry.dorsal);
            takeReading(reading);
        };
    }
    if (const auto time = inBibBox ? timeInBibBox() : std::nullopt)
        return [=, this] { refuse(*time, 0); };
    // Whose bib is typed behind his start has not arrived yet.
    if (trial_.track() && inBibBox && reading && *reading < trial_.track()->shortestRide())
        return [this] { posadadesCaptura(); };
    if (runs)
        return [=, this] { pressCaptureButton(reading); };
    return inBibBox || inTimeBox ? std::function<void()>([this] { buscaDorsalSortida(); }) : nullptr;
}

/// Somebody has one that begins so. Else its last figure is the first one of the next bib.
bool TimeTaking::beginsBib(const QString& figures) const
{
    return std::ranges::any_of(
        trial_.starters(), [&](const Starter& starter) { return QString::number(starter.dorsal).startsWith(figures); });
}

TimeEntry TimeTaking::timeEntry() const
{
    const common::TimeBox& box = *panel_.timeBox();
    QStringList problems;
    const bool isTime = platform::attempted(problems, [&] { wholeTimeIn(box); });
    return TimeEntry::of(box.text(), isTime, box.isModified(), beginning_);
}

/// Before each figure: once a time has begun, a bib that is typed over it does not go on with the one before.
void TimeTaking::noteBeginning()
{
    const Kind kind = timeEntry().kind;
    if (kind != Kind::bib)
        beginning_ = {figuresUnderWay(), kind == Kind::refused || kind == Kind::unclear};
}

QString TimeTaking::figuresUnderWay() const
{
    return panel_.isTyping() ? panel_.bibBox()->text() : QString();
}

void TimeTaking::posadadesCaptura()
{
    const Row awaited = timekeeper_.awaited();
    if (trial_.isOfTeams() && awaited && awaited->time(trial_.at())) {
        timekeeper_.awaitDorsal(0);
        Q_EMIT changed();
        Q_EMIT timed(awaited);
    } else if (timekeeper_.clock().state() == State::running) {
        capture_->setFocus();
    } else if (startRide_ && usesClock_) {
        startRide_->setFocus();
    } else {
        buscaDorsalSortida();
    }
}

/// It has more figures than any bib.
std::optional<RaceTime> TimeTaking::timeInBibBox() const
{
    const QString text = common::withColons(panel_.bibBox()->text());
    const common::TimeBox& times = *panel_.timeBox();
    return text.size() == times.form().size() ? common::TimeBox::parse(text, precisionOf(trial_)) : std::nullopt;
}

void TimeTaking::buscaDorsalSortida()
{
    const int dorsal = timekeeper_.dorsal();
    if (dorsal == 0 && !panel_.bibBox()->problem().isEmpty()) {
        panel_.bibBox()->selectAll();
        throw Failure(panel_.bibBox()->problem());
    }
    if (timekeeper_.awaited())
        return panel_.timeBox()->setFocus();
    timekeeper_.awaitDorsal(0);
    panel_.bibBox()->setFocus();
    Q_EMIT changed();
    if (dorsal > 0) {
        timekeeper_.leftOut().add(LeftOut::Why::unknownBib, dorsal);
        throw Failure(leftOut().join(u'\n'));
    }
    if (timekeeper_.clock().runs()) // while its display stands, times are typed
        throw Failure(text::clockDoesNotRun);
}

QStringList TimeTaking::leftOut() const
{
    const int dorsal = timekeeper_.dorsal();
    QStringList lines = timekeeper_.leftOut().lines(dorsal);
    const Kind kind = timeEntry().kind;
    if (kind == Kind::refused)
        lines.append(text::timeIsIncomplete.with(panel_.timeBox()->form()));
    // It could not be stored. Other times that wait go in by themselves, and this one does not.
    if (kind == Kind::time && dorsal > 0 && !panel_.timeBox()->isModified() && !trial_.track())
        lines.append(text::bibGotNoTime.with(dorsal));
    return lines.join(u'\n').split(u'\n', Qt::SkipEmptyParts);
}

void TimeTaking::takeBack()
{
    const Kind kind = timeEntry().kind;
    const bool isTyped = timekeeper_.dorsal() > 0 || (!trial_.track() && kind != Kind::nothing);
    if (!isTyped)
        timekeeper_.leftOut().clear();
    else if (kind != Kind::bib) // else only the next bib was wrong
        timekeeper_.leftOut().settle(timekeeper_.dorsal());
    panel_.timeBox()->clear();
}

void TimeTaking::startRide()
{
    timekeeper_.pressStart(false);
    panel_.timeBox()->clear(); // what still waited there is not his
    capture_->setFocus();
    Q_EMIT changed();
    if (timekeeper_.dorsal() == 0)
        window_.say(text::leftWithoutBib);
}

bool TimeTaking::hasHalfTime() const
{
    const Kind kind = timeEntry().kind;
    return kind != Kind::nothing && kind != Kind::time;
}

void TimeTaking::forgetBibOf(const Row& rider)
{
    if (rider && timeEntry().dorsal == rider->dorsal)
        panel_.timeBox()->clear();
}

bool TimeTaking::isPutRight(int dorsal) const
{
    const Row selected = startList_.selected();
    const QWidget* menu = QApplication::activePopupWidget();
    return menu && menu->objectName() == "modif" && selected && selected->dorsal == dorsal;
}

/// A team that is clicked then waits for its riders. Whoever types its bib again wants another time for it.
bool TimeTaking::hasCrossed() const
{
    const Row awaited = timekeeper_.awaited();
    return awaited && awaited->time(trial_.at()) && !panel_.bibBox()->isModified();
}

/// Whoever has a time in the box, or had one refused there, has crossed before.
Taken TimeTaking::giveToWhoeverCrosses(const std::function<Taken()>& work)
{
    const TimeEntry entry = timeEntry();
    if (trial_.track())
        return work();
    const bool isBib = entry.kind == Kind::bib;
    if ((isBib || entry.kind == Kind::nothing) && isPutRight(isBib ? entry.dorsal : timekeeper_.dorsal())) {
        panel_.timeBox()->clear();
        timekeeper_.awaitDorsal(0); // nor is he the next one
        return work();
    }
    if (entry.kind == Kind::nothing && !hasCrossed())
        return work();
    if (entry.kind == Kind::bib && !mayBeginTime(panel_.timeBox()->text()[0])) {
        leaveFor(entry.dorsal);
        return work();
    }
    const int dorsal = timekeeper_.dorsal();
    timekeeper_.awaitDorsal(0);
    const auto goOnTyping = qScopeGuard([&] { timekeeper_.awaitDorsal(dorsal); });
    return work();
}

void TimeTaking::takeReading(std::optional<RaceTime> reading)
{
    if (!reading)
        throw Failure(text::clockDoesNotRun);
    take([&] { return giveToWhoeverCrosses([&] { return timekeeper_.takeReading(*reading); }); });
}

void TimeTaking::pressCaptureButton(std::optional<RaceTime> reading)
{
    if (!trial_.track())
        return takeReading(reading);
    if (!reading)
        reading = timekeeper_.stoppedAt();
    const bool isSomebodys = timekeeper_.awaited() != nullptr;
    takeReading(reading);
    timekeeper_.cancelRide();
    if (!isSomebodys) {
        timekeeper_.leftOut().add(LeftOut::Why::timeWithoutBib, 0, reading);
        panel_.timeBox()->setTime(reading);
        panel_.bibBox()->setFocus();
    }
    Q_EMIT changed();
}

/// The bib in the boxes gives way to another one, or to nobody.
void TimeTaking::leaveFor(int dorsal)
{
    const Row rider = timekeeper_.awaited();
    const bool isTimed = rider && rider->time(trial_.at());
    if (const int left = timekeeper_.dorsal(); left > 0 && left != dorsal && !isTimed && panel_.bibBox()->isModified())
        timekeeper_.leftOut().add(LeftOut::Why::bibWithoutTime, left);
    panel_.timeBox()->clear();
    timekeeper_.awaitDorsal(dorsal);
}

void TimeTaking::goOnWith(int dorsal)
{
    leaveFor(dorsal);
    Q_EMIT changed();
    panel_.bibBox()->setModified(true); // it was typed, though elsewhere
    buscaDorsalSortida();
}

void TimeTaking::refuse(RaceTime typed, int dorsal)
{
    if (dorsal > 0)
        timekeeper_.leftOut().add(LeftOut::Why::unknownBib, dorsal, typed);
    else
        timekeeper_.leftOut().add(typed);
    beginWithBib();
    throw Failure(leftOut().join(u'\n'));
}

/// The next keys are the right bib, or the next rider.
void TimeTaking::beginWithBib()
{
    timekeeper_.awaitDorsal(0);
    panel_.timeBox()->clear();
    panel_.bibBox()->setFocus();
    Q_EMIT changed();
}

void TimeTaking::takeTyped()
{
    common::TimeBox& box = *panel_.timeBox();
    const int dorsal = timekeeper_.dorsal();
    const TimeEntry entry = timeEntry();
    if (entry.kind == Kind::bib) {
        goOnWith(entry.dorsal);
        if (dorsal > 0)
            throw Failure(leftOut().join(u'\n'));
        return;
    }
    if (entry.kind != Kind::time) {
        if (dorsal > 0)
            timekeeper_.leftOut().add(LeftOut::Why::bibWithoutTime, dorsal);
        if (entry.kind == Kind::unclear) {
            beginWithBib(); // nobody knows whose time follows
        } else {
            box.setModified(false); // until it is typed again
            box.selectAll();
        }
        throw Failure(text::timeIsIncomplete.with(box.form()));
    }
    const RaceTime time = *box.time();
    if (!timekeeper_.awaited())
        refuse(time, dorsal);
    box.setModified(false); // if it cannot be stored, the next bib does not go on with the one that stands here
    take([&] {
        const Taken taken = timekeeper_.takeTyped(time);
        timekeeper_.leftOut().settle(time);
        box.clear();
        return taken;
    });
}

void TimeTaking::takeLine(const capture::AlgeLine& line)
{
    QApplication::beep();
    const bool everyChannelFinishes = chronometers_.setup().everyChannelFinishes;
    const auto work = [&] { return tractament(timekeeper_, line, everyChannelFinishes); };
    if (line.impulse(everyChannelFinishes) == capture::AlgeLine::Impulse::finish) {
        interrupted_.bib = figuresUnderWay();
        window_.attempt([&] { take([&] { return giveToWhoeverCrosses(work); }); });
        interrupted_.entry = int(timekeeper_.arrivals().size());
        return;
    }
    // A start leaves what was said about the last finish where it is.
    try {
        take(work);
    } catch (const Failure& failure) {
        window_.say(failure.message());
    }
}

void TimeTaking::giveWaiting()
{
    if (!timekeeper_.hasWaiting())
        return timekeeper_.removeMarks();
    // Whoever holds the database must not hold up the next key.
    if (!trial_.race().database().foreignVersionUnlessLocked())
        return;
    take([this] {
        const QString waiting = timekeeper_.list().waiting();
        Taken taken = timekeeper_.give();
        taken.isFinish = false;
        window_.report(text::waitingTimesAreIn.with(waiting));
        return taken;
    });
}

void TimeTaking::correct(const std::function<Taken()>& work)
{
    take([&] {
        Taken taken = work();
        window_.say(std::exchange(taken.remark, {}));
        return taken;
    });
}

void TimeTaking::take(const std::function<Taken()>& work)
{
    Taken taken;
    {
        const auto show = qScopeGuard([this] { Q_EMIT changed(); });
        taken = work();
    }
    for (const QString& bib : taken.unknown)
        timekeeper_.leftOut().add(LeftOut::Why::listedForUnknownBib, bib.toInt());
    if (!taken.remark.isEmpty())
        timekeeper_.leftOut().addRemark(taken.starter ? taken.starter->dorsal : 0, taken.remark);
    window_.renewMessage();
    // Whoever is typing a time, or giving one its bib, is left alone.
    const auto* typing = qobject_cast<QLineEdit*>(window_.focusWidget());
    if (taken.isFinish && (!typing || (typing == panel_.timeBox() && typing->text().isEmpty())))
        panel_.bibBox()->setFocus();
    if (taken.starter)
        Q_EMIT timed(taken.starter);
}

}
