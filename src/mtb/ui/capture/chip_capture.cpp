#include "mtb/ui/capture/chip_capture.h"

#include "capture/texts.h"
#include "capture/ui/form_impinj.h"
#include "capture/ui/misread_question.h"
#include "capture/ui/reads_panel.h"
#include "common/stored_names.h"
#include "mtb/passes/pass_list.h"
#include "mtb/race/rider_changes.h"
#include "mtb/texts.h"
#include "mtb/ui/console/desk.h"
#include "platform/failure.h"
#include "platform/text/listed.h"
#include "racedata/backups.h"
#include "timetrial/texts.h"

#include <QApplication>
#include <QScopedValueRollback>
#include <QTimer>

namespace mtb {

using capture::CourseLine;
using capture::System;
using platform::Window;
using namespace std::chrono_literals;

ChipCapture::ChipCapture(Desk& desk, const platform::Clock& clock)
    : desk_(desk)
    , clock_(clock)
    , passes_(desk.race, desk.registration)
    , watch_(
          desk.window, [this] { look(); }, [this] { takeReads(); })
{
    connect(&desk.race, &LapRace::raceChosen, this, &ChipCapture::leaveRace);
    desk.window.keepSaying([this] {
        return raceWithWaiting_ == desk_.race.timed().number() ? QString(text::refusedReadsWait) : QString();
    });
}

ChipCapture::State ChipCapture::state() const
{
    if (system() == System::keyboard)
        return State::manual;
    if (!poll_)
        return State::notConnected;
    if (isPaused_)
        return State::paused;
    return isAtStart() ? State::start : State::finish;
}

bool ChipCapture::wasLeft() const
{
    return state() == State::notConnected && desk_.race.clock().isRunning();
}

bool ChipCapture::isAtStart() const
{
    return poll_ && poll_->connection().line == CourseLine::start;
}

System ChipCapture::system() const
{
    const int stored = desk_.race.options().source;
    return stored >= 0 && stored <= int(System::bibtag) ? System(stored) : System::keyboard;
}

void ChipCapture::chooseSystem(System system)
{
    if (poll_)
        return;
    LapOptions options = desk_.race.options();
    options.source = int(system);
    desk_.race.setOptions(options);
    raceWithWaiting_.reset();
    desk_.window.renewMessage();
    Q_EMIT changed();
}

void ChipCapture::openPanel()
{
    const capture::ReadsWanted wanted{system(), desk_.event, desk_.race.timed().number(), false, settling_, clock_};
    const auto connect = [this](const capture::Connection& connection) { start(connection); };
    auto* panel = new capture::ReadsPanel(wanted, {&desk_.window, connect}, &desk_.window);
    desk_.awaitUnder(*panel);
    Window::open(panel);
}

void ChipCapture::start(const capture::Connection& connection)
{
    if (connection.settling > 0s)
        settling_ = connection.settling;
    isPaused_ = false;
    raceWithWaiting_.reset();
    notStored_.clear();
    poll_ = std::make_shared<capture::ReadsPoll>(connection);
    connect(poll_.get(), &capture::ReadsPoll::readsCame, this, [this] {
        QApplication::beep();
        watch_.takeSoon();
    });
    connect(poll_.get(), &capture::ReadsPoll::changed, this, [this] {
        sayProblem();
        Q_EMIT changed();
    });
    watch_.start();
    look();
    Q_EMIT changed();
    Q_EMIT desk_.bibsWanted();
}

void ChipCapture::stop()
{
    watch_.stop();
    poll_.reset();
    isPaused_ = false;
    sayProblem();
    Q_EMIT changed();
    Q_EMIT desk_.bibsWanted();
}

void ChipCapture::setPaused(bool paused)
{
    isPaused_ = paused;
    look();
    if (paused)
        watch_.pause();
    else
        watch_.start();
    Q_EMIT changed();
}

void ChipCapture::look()
{
    watch_.look(*poll_, clock_.steady());
    if (desk_.window.said().isEmpty()) // a bib was typed meanwhile
        sayProblem();
}

void ChipCapture::takeReads()
{
    if (isTaking_ || !poll_ || poll_->waiting().empty())
        return;
    const QScopedValueRollback taking(isTaking_, true);
    const auto poll = poll_; // a question may stand while it is stopped
    const QString saidBefore = desk_.window.said();
    bool hasAsked = false;
    const auto asks = [&](int place) {
        hasAsked = true;
        return desk_.chipAsksForNewLap(place);
    };

    constexpr size_t atOnce = 50;
    const std::vector<capture::ChipRead> reads(
        poll->waiting().begin(), poll->waiting().begin() + qptrdiff(std::min(poll->waiting().size(), atOnce)));
    desk_.race.meetNewRiders(); // they may have got their chips a moment ago
    if (const auto misread
        = capture::misreadChips(reads, poll->connection(), desk_.race.field().riders(), desk_.race.clock()))
        return askHowToRead(*misread);
    ChipPasses::Taken taken;
    try {
        taken = passes_.take(
            reads, poll->connection().line, asks, [this](int dorsal, Place place) { passMade(dorsal, place); });
    } catch (const platform::Failure& failure) {
        return setNotStored(failure.message());
    }
    setNotStored({});
    poll->took(taken.count);
    exchanged_.merge(taken.exchanged);

    if (!taken.unreadable.isEmpty())
        desk_.window.say(text::readsWithoutTime.with(taken.unreadable.join(", ")));
    else if (taken.waitsForClock)
        desk_.window.say(text::readsWaitForClock);
    else if ((taken.beforeStart + taken.corrected > 0 || !exchanged_.empty()) && !isAtStart())
        sayWhatBecame(taken);
    else if (taken.ahead >= common::RaceTime::ofSeconds(2) && desk_.window.said() == saidBefore)
        sayAhead(taken.ahead);
    if (poll->waiting().empty())
        exchanged_.clear();
    if (taken.count > 0 && !poll->waiting().empty())
        watch_.takeSoon();
    else if (taken.count > 0 && poll->connection().line == CourseLine::finish)
        desk_.soon(Desk::Due::classificationWithCopies); // nobody is there to ask for it
    if (hasAsked) // bibs were typed meanwhile
        desk_.storeTypedBibs();
}

void ChipCapture::askHowToRead(const capture::MisreadChips& misread)
{
    const auto poll = poll_;
    const auto connection = capture::howToRead(misread, poll->connection(), desk_.event->folder(),
        [this](const platform::Question& question) { return desk_.chipAsks(question); });
    if (poll_ == poll && connection) {
        start(*connection);
    } else if (poll_ == poll) {
        stop();
        raceWithWaiting_ = poll->connection().race;
        desk_.window.renewMessage();
    }
    desk_.storeTypedBibs();
}

/// Riders of another race of the event come all the time. They are said once a minute, and never in place of something
/// wrong.
void ChipCapture::passMade(int dorsal, Place place)
{
    desk_.soon(Desk::Due::classification);
    const DadesPas& pass = *desk_.race.book().at(place);
    const DadesPas* earlier = earlierPass(desk_.race, place);
    if (earlier && isOnMatSince(seenAt(pass), *earlier)) // nobody needs to do anything about it
        return;
    const Rider* rider = desk_.race.field().riderOfOtherRace(pass);
    if (!rider)
        return desk_.passMade(dorsal, place);
    const auto now = clock_.steady();
    if (desk_.window.complains() || (saidOfOtherRace_ && now - *saidOfOtherRace_ < 1min))
        return;
    saidOfOtherRace_ = now;
    desk_.window.report(whyAbsent(desk_.race, rider->dorsal));
}

void ChipCapture::sayWhatBecame(const ChipPasses::Taken& taken)
{
    QStringList told;
    if (!exchanged_.empty())
        told << text::passesFollowChips.with(platform::listed(exchanged_));
    if (taken.beforeStart > 0)
        told << text::readsBeforeStart.with(taken.beforeStart);
    if (taken.corrected > 0)
        told << text::readsOfCorrectedPasses.with(taken.corrected, text::llistatsCursa, text::transferir);
    desk_.window.say(told.join("  ·  "));
}

/// Not with each read: what is said of the passes is more urgent.
void ChipCapture::sayAhead(common::RaceTime ahead)
{
    const auto now = clock_.steady();
    if (saidAhead_ && now - *saidAhead_ < 1min)
        return;
    saidAhead_ = now;
    desk_.window.say(text::readsAreAhead.with(ahead.text()));
}

void ChipCapture::setNotStored(const QString& failure)
{
    if (std::exchange(notStored_, failure) == failure)
        return;
    sayProblem();
    Q_EMIT changed();
}

QString ChipCapture::problem() const
{
    return !poll_ ? QString() : notStored_.isEmpty() ? poll_->problem() : notStored_;
}

void ChipCapture::sayProblem()
{
    watch_.say(problem());
}

void ChipCapture::leaveRace()
{
    if (!poll_ || poll_->connection().race == desk_.race.timed().number())
        return;
    const int left = poll_->connection().race;
    stop();
    // The console clears its line once the other race is there.
    QTimer::singleShot(0, this, [this, left] { desk_.window.say(text::captureEnded.with(left)); });
}

void ChipCapture::openCheck(CourseLine line)
{
    if (const auto& open = checks_[line]; open && open->isVisible()) {
        open->fill();
        open->raise();
        return open->activateWindow();
    }
    const int number = desk_.race.timed().number();
    const QString table = capture::tableOfReads(line, number);
    capture::ReadsView view{line == CourseLine::finish ? text::llistatsCursa : text::llistatsSortida,
        QString("%1 .-  %2").arg(number).arg(text::cursa.trimmed()),
        [path = desk_.event->file(files::raceDatabase), table] { return capture::readsOfRace(path, table); }};
    if (line == CourseLine::finish)
        view.transfer = [this](const std::vector<capture::StoredRead>& reads) { return transfer(reads); };
    else
        view.registered = [this] {
            std::vector<int> bibs;
            for (const Rider& rider : desk_.race.field().riders())
                if (rider.dorsal > 0)
                    bibs.push_back(rider.dorsal);
            std::ranges::sort(bibs);
            return bibs;
        };
    view.empty = [this, table] { emptyTable(table); };
    auto* check = new capture::FormImpinj(view, &desk_.window);
    checks_[line] = check;
    // Its reads must not become passes of another race.
    connect(&desk_.race, &LapRace::raceChosen, check, [this, check, number] {
        if (desk_.race.timed().number() != number)
            check->close();
    });
    // A start that is put right gives them other times; it is stored once the command has ended.
    const auto followStart = [this, check, start = desk_.race.clock().started()]() mutable {
        if (std::exchange(start, desk_.race.clock().started()) != desk_.race.clock().started())
            check->fill();
    };
    connect(&desk_.race, &LapRace::settingsChanged, check, followStart, Qt::QueuedConnection);
    Window::openBeside(check);
    check->activateWindow(); // bibs are typed there
}

QString ChipCapture::transfer(const std::vector<capture::StoredRead>& reads)
{
    const auto [made, beforeStart] = passes_.transfer(
        reads, [this](int place) { return desk_.asksForNewLap(place); },
        [this](int dorsal, Place place) { desk_.passMade(dorsal, place); });
    QStringList told;
    if (const int others = int(reads.size()) - beforeStart; others > 0)
        told << text::readsTransferred.with(made, others);
    if (beforeStart > 0)
        told << text::readsBeforeStart.with(beforeStart);
    return told.join("  ·  ");
}

void ChipCapture::emptyTable(const QString& table)
{
    platform::Transaction transaction(desk_.event->database());
    racedata::buidarTaula(transaction, table, "copiaSegAutomatica" + table);
    transaction.commit();
}

}
