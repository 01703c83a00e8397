#include "timetrial/ui/timing/time_taking.h"

#include "common/ui/typed_ahead.h"
#include "platform/failure.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/windows/window.h"
#include "racedata/entries/registration.h"
#include "timetrial/texts.h"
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
    platform::Window& window, Trial& trial, Timekeeper& timekeeper, ArrivalPanel& panel, const platform::Clock& clock)
    : window_(window)
    , trial_(trial)
    , timekeeper_(timekeeper)
    , panel_(panel)
    , clock_(clock)
{
    addButtons();
    on(&chronometers_, &capture::Chronometers::received, &window_,
        [this](const capture::AlgeLine& line) { takeLine(line); });
    on(&chronometers_, &capture::Chronometers::lost, &window_, [this](const QString& reason) {
        Q_EMIT changed();
        window_.say(reason);
    });
    window_.every(std::chrono::seconds(1), [this] { giveWaiting(); });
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
    const auto waited = keys_.of(std::chrono::milliseconds(key->timestamp()), clock_.steady());
    auto reading = timekeeper_.clock().reading();
    if (reading)
        reading = std::max(*reading - RaceTime(waited.count()), RaceTime());

    // Started by mistake. A bib that was typed wrong goes alone.
    if (key->key() == Qt::Key_Escape && control->window() == &window_ && timekeeper_.dorsal() == 0
        && !std::exchange(ridesOfNobody_, {}).empty()) {
        window_.say({});
        addLeftOut();
    }
    const auto work = belongsTo(control, window_) ? meaningOf(*key, control, reading) : nullptr;
    // A key that is held down is one time, not many.
    if (work && !key->isAutoRepeat() && !window_.attempt(work)) {
        addLeftOut();
        QApplication::beep();
    }
    if (control == panel_.timeBox() && panel_.timeBox()->text().isEmpty() && common::isFigure(*key))
        begunBib_ = panel_.isTyping() ? panel_.bibBox()->text() : QString();
    if (!work && belongsToBib(*key, control)) {
        panel_.bibBox()->setFocus();
        QApplication::sendEvent(panel_.bibBox(), event);
        return true;
    }
    const bool mayComeBetweenFigures = key->key() == Qt::Key_Alt || key->key() == Qt::Key_Tab;
    if (!mayComeBetweenFigures && !(control == panel_.bibBox() && common::isFigure(*key)))
        panel_.endTyping();
    return bool(work);
}

/// A figure that no other box takes. On the track the rider whose clock runs stays in the bib box once he is there.
bool TimeTaking::belongsToBib(const QKeyEvent& key, const QWidget* focus) const
{
    if (!common::isFigure(key) || (trial_.track() && timekeeper_.dorsal() > 0) || focus != window_.focusWidget()
        || focus == panel_.bibBox())
        return false;
    // After a slip to the Tab key. A time begins with 0, or from ten hours on, as the time of day, with 1 or 2.
    const auto reading = timekeeper_.clock().reading();
    const bool isNoTime = focus == panel_.timeBox() && panel_.timeBox()->text().isEmpty() && panel_.isTyping()
        && reading && key.text()[0].digitValue() > reading->seconds() / 36'000;
    return isNoTime || !qobject_cast<const QLineEdit*>(focus);
}

std::function<void()> TimeTaking::meaningOf(const QKeyEvent& key, QWidget* focus, std::optional<RaceTime> reading)
{
    if (key.key() == Qt::Key_F1 || key.key() == Qt::Key_F3)
        return [=, this] { pressCaptureButton(reading); };

    // Behind a refused time the next rider may be typed there, and Tab leads on to his time.
    if (key.key() == Qt::Key_Tab && key.modifiers() == Qt::NoModifier && focus == panel_.timeBox()
        && bibInTimeBox() > 0)
        return [this] {
            if (const int refused = std::exchange(refusedDorsal_, 0))
                timeless_.add(QString::number(refused));
            goOnWith(bibInTimeBox());
        };

    const bool enter = platform::isEnter(key);
    if ((!enter && key.key() != Qt::Key_Space) || focus != window_.focusWidget() || !panel_.isVisible())
        return {};
    if (focus == capture_)
        return [=, this] { pressCaptureButton(reading); };
    if (focus == startRide_)
        return [this] { startRide(); };

    const bool inBox = focus == panel_.bibBox() || focus == panel_.timeBox();
    if (!inBox && !isListenedIn(focus))
        return {};
    if (!enter)
        return [this] { posadadesCaptura(); };
    if (focus == panel_.timeBox() && !panel_.timeBox()->text().isEmpty()) {
        const int next = bibInTimeBox();
        const Row rider = trial_.starting(next);
        if (!rider || rider->time(trial_.at()) || !reading || trial_.track())
            return [this] { takeTyped(); };
        return [=, this] {
            panel_.timeBox()->clear();
            timekeeper_.awaitDorsal(next);
            takeReading(reading);
        };
    }
    // Whose bib is typed behind his start has not arrived yet.
    if (trial_.track() && focus == panel_.bibBox() && reading && *reading < trial_.track()->shortestRide())
        return [this] { posadadesCaptura(); };
    if (timekeeper_.clock().state() == State::running)
        return [=, this] { pressCaptureButton(reading); };
    return inBox ? std::function<void()>([this] { buscaDorsalSortida(); }) : nullptr;
}

/// Whoever types the next bib there, or goes on with one after a slip to the Tab key, has not seen where the keys are.
/// A time is longer.
int TimeTaking::bibInTimeBox() const
{
    const QString figures = panel_.timeBox()->text().remove(u':');
    const bool isBib = !figures.isEmpty() && !figures.startsWith(u'0') && figures.size() <= racedata::longestBib;
    return isBib ? (begunBib_ + figures).toInt() : 0;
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

void TimeTaking::buscaDorsalSortida()
{
    const int dorsal = timekeeper_.dorsal();
    if (dorsal == 0 && !panel_.bibBox()->problem().isEmpty()) {
        panel_.bibBox()->selectAll();
        throw Failure(panel_.bibBox()->problem());
    }
    if (timekeeper_.awaited()) {
        addLeftOut();
        return panel_.timeBox()->setFocus();
    }
    timekeeper_.awaitDorsal(0);
    panel_.bibBox()->setFocus();
    Q_EMIT changed();
    if (dorsal > 0) {
        unknown_.add(QString::number(dorsal));
        throw Failure(leftOut());
    }
}

QString TimeTaking::leftOut() const
{
    QStringList timeless = timeless_.all();
    timeless.removeIf([this](const QString& bib) {
        const Row rider = trial_.starting(bib.toInt());
        return !rider || rider->time(trial_.at());
    });
    const platform::Text& unknown = timekeeper_.clock().runs() ? text::timeOfUnknownBibStays : text::bibNotInStartOrder;
    constexpr qsizetype mostRemarks = 2;
    QStringList said = remarks_.all();
    said = said.last(std::min(said.size(), mostRemarks));
    for (const RaceTime ride : ridesOfNobody_)
        said.append(text::rideNeedsBib.with(trial_.shown(ride)));
    for (const auto& [words, bibs] : {std::pair(&text::bibGotNoTime, timeless), std::pair(&unknown, unknown_.all())})
        if (!bibs.isEmpty())
            said.append(words->with(bibs.join(", ")));
    return said.join(u'\n');
}

void TimeTaking::addLeftOut()
{
    const QString leftOut = this->leftOut();
    if (leftOut.isEmpty())
        return;
    QStringList lines = window_.said().split(u'\n', Qt::SkipEmptyParts) + leftOut.split(u'\n');
    lines.removeDuplicates();
    window_.say(lines.join(u'\n'));
}

void TimeTaking::startRide()
{
    timekeeper_.pressStart(false);
    panel_.timeBox()->clear(); // what still waited there is not his
    capture_->setFocus();
    Q_EMIT changed();
    if (timekeeper_.dorsal() == 0)
        window_.say(text::leftWithoutBib);
    addLeftOut();
}

void TimeTaking::takeReading(std::optional<RaceTime> reading)
{
    if (!reading)
        throw Failure(text::clockDoesNotRun);
    take([&] { return timekeeper_.takeReading(*reading); });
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
        ridesOfNobody_.push_back(reading.value());
        panel_.timeBox()->setTime(reading);
        panel_.bibBox()->setFocus();
    }
    Q_EMIT changed();
    addLeftOut();
}

/// A refused time can be typed again. A bib in its place, or a second refusal, means that the operator has gone on
/// without looking up, so the rider leaves the box before somebody else's time can reach him.
RaceTime TimeTaking::typedTime()
{
    const int refusedBefore = std::exchange(refusedDorsal_, 0);
    try {
        return wholeTimeIn(*panel_.timeBox()).value();
    } catch (const Failure&) {
        const int dorsal = timekeeper_.dorsal();
        const int next = bibInTimeBox();
        begunBib_.clear();
        panel_.timeBox()->selectAll();
        if (dorsal == 0 || (next == 0 && dorsal != refusedBefore)) {
            refusedDorsal_ = dorsal;
            throw;
        }
        timeless_.add(QString::number(dorsal));
        goOnWith(next);
        throw Failure(leftOut());
    }
}

/// 0 for whoever comes next.
void TimeTaking::goOnWith(int dorsal)
{
    panel_.timeBox()->clear();
    timekeeper_.awaitDorsal(dorsal);
    Q_EMIT changed();
    buscaDorsalSortida();
}

void TimeTaking::takeTyped()
{
    const RaceTime time = typedTime();
    // The next keys are the right bib, or the next rider.
    if (const int dorsal = timekeeper_.dorsal(); dorsal > 0 && !timekeeper_.awaited()) {
        panel_.timeBox()->clear();
        timekeeper_.awaitDorsal(0);
        panel_.bibBox()->setFocus();
        Q_EMIT changed();
        throw Failure(text::bibNotInStartOrder.with(QString("%1 (%2)").arg(dorsal).arg(trial_.shown(time))));
    }
    take([&] {
        const Taken taken = timekeeper_.takeTyped(time);
        std::erase(ridesOfNobody_, time);
        panel_.timeBox()->clear();
        return taken;
    });
}

void TimeTaking::takeLine(const capture::AlgeLine& line)
{
    QApplication::beep();
    const bool everyChannelFinishes = chronometers_.setup().everyChannelFinishes;
    const auto work = [&] { return timekeeper_.tractament(line, everyChannelFinishes); };
    if (line.impulse(everyChannelFinishes) == capture::AlgeLine::Impulse::finish) {
        window_.attempt([&] { take(work); });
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

void TimeTaking::take(const std::function<Taken()>& work)
{
    Taken taken;
    {
        const auto show = qScopeGuard([this] { Q_EMIT changed(); });
        taken = work();
    }
    for (const QString& bib : taken.unknown)
        unknown_.add(bib);
    if (!taken.remark.isEmpty())
        remarks_.add(taken.remark);
    addLeftOut();
    // Whoever is typing a time, or giving one its bib, is left alone.
    const auto* typing = qobject_cast<QLineEdit*>(window_.focusWidget());
    if (taken.isFinish && (!typing || (typing == panel_.timeBox() && typing->text().isEmpty())))
        panel_.bibBox()->setFocus();
    if (taken.starter)
        Q_EMIT timed(taken.starter);
}

}
