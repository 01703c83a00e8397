#include "mtb/ui/link/point_link.h"

#include "mtb/link/comparison.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/text/listed.h"
#include "timetrial/texts.h"

#include <QTimer>

namespace mtb {

using namespace std::chrono_literals;

namespace {

/// Whoever has no bib yet is found by his time.
QString nameOf(const DadesPas& pass)
{
    return pass.Dorsal > 0 ? QString::number(pass.Dorsal)
                           : QString("%1 %2").arg(text::withoutBib, pass.Temps).trimmed();
}

}

PointLink::PointLink(Desk& desk, const Links& links)
    : desk_(desk)
    , links_(links)
    , timer_(desk.window.every(1s, [this] { transfer(); }))
{
    timer_->stop();
    timer_->setObjectName("Timer4");
    connect(&desk.race, &LapRace::passesChanged, this, [this] { stopElsewhere(); });
    connect(&desk.race, &LapRace::raceChosen, this, [this] { stopElsewhere(); });
}

bool PointLink::isShown() const
{
    const LapRace& race = desk_.race;
    return race.race().record().passosIntermedis > 0 && race.voltaVista() < race.timed().laps
        && race.voltaVista() <= Links::mostPoints;
}

void PointLink::startTransfer()
{
    if (folder().isEmpty())
        throw platform::Failure(text::noLinkedRace);
    transfer_.emplace(desk_.race.voltaVista());
    race_ = desk_.race.timed().number();
    there_.clear();
    stateThere_.clear();
    cutOff_.clear();
    clockDifference_.reset();
    desk_.window.setBandNote({});
    timer_->start();
    Q_EMIT transferShown(Lamp::dark);
}

void PointLink::stopTransfer()
{
    timer_->stop();
    transfer_.reset();
    desk_.window.setBandNote({});
    Q_EMIT transferShown(Lamp::off);
    desk_.window.commands().refresh();
}

void PointLink::stopTransferOf(int point)
{
    if (transfer_ && transfer_->lap() == point)
        stopTransfer();
}

void PointLink::stopElsewhere()
{
    const TimedRace& timed = desk_.race.timed();
    if (!transfer_ || (transfer_->lap() == desk_.race.voltaVista() && race_ == timed.number()))
        return;
    const int lap = transfer_->lap();
    const QString race = timed.isSplit() ? u' ' + text::lapRaceInBrackets.with(race_) : QString();
    const QString note = text::pointComesNoMore.with(lap) + race;
    stopTransfer();
    desk_.window.setBandNote(note);
    desk_.window.say(note + ". "
        + text::howPointComesAgain.with(lap, text::ordinadorRemot, text::pointsOnTheCourse, text::transferPoint));
}

void PointLink::transfer()
{
    isLit_ = !isLit_;
    Q_EMIT transferShown(!cutOff_.isEmpty() ? Lamp::cutOff : isLit_ ? Lamp::lit : Lamp::dark);
    if (transfer_->hasMore())
        return takePasses();
    if (!polling_.isIdle())
        return;

    struct Look {
        QString state;
        std::optional<LapPasses> passes;
        std::optional<common::ClockStart> clock; ///< read last, as passes follow it when it is put right
    };
    const int lap = transfer_->lap();
    const auto look = [other = computer(), lap, known = stateThere_] {
        const QString state = other.stateOf(lap);
        const auto passes = state == known ? std::nullopt : std::optional(other.lap(lap));
        return Look{state, passes, other.clockStart()};
    };
    const auto isStill
        = [this, lap, known = folder()] { return transfer_ && transfer_->lap() == lap && folder() == known; };
    polling_.run(
        look,
        [this, isStill](const Look& seen) {
            if (!isStill())
                return;
            if (!std::exchange(cutOff_, QString()).isEmpty()) {
                desk_.window.report(text::pointAnswersAgain);
                transfer_.emplace(transfer_->lap()); // another computer may have taken over under the same letter
            }
            tellOfClock(seen.clock);
            if (!seen.passes)
                return;
            try { // without touching what the window's line says of the bibs that are typed
                there_ = *seen.passes;
                clockThere_ = seen.clock;
                takePasses();
                stateThere_ = seen.state;
            } catch (const platform::Failure& failure) {
                desk_.window.say(failure.message());
            }
        },
        [this, isStill](const QString& failure) {
            if (isStill() && std::exchange(cutOff_, failure).isEmpty())
                desk_.window.say(failure);
        });
}

void PointLink::tellOfClock(const std::optional<common::ClockStart>& there)
{
    const auto difference = clockDifference(desk_.race.clock().started(), there);
    if (std::exchange(clockDifference_, difference) == difference)
        return;
    desk_.window.setBandNote(difference ? text::timesThereDiffer.with(difference->text()) : QString());
    sayClockDifference(desk_, there);
}

void PointLink::takePasses()
{
    const auto turn = desk_.event->turn();
    if (desk_.race.readPassesAgain())
        desk_.soon(Desk::Due::classification);
    if (!transfer_) // another console has opened the next lap
        return;
    const bool goesOn = transfer_->hasMore();
    const PointTransfer::Taken taken = transfer_->take(desk_.race, desk_.registration, there_, clockThere_);
    if (taken.passes > 0 || goesOn) // nobody is there to ask for it
        desk_.soon(transfer_->hasMore() ? Desk::Due::classification : Desk::Due::classificationWithCopies);
    QStringList said;
    if (!taken.onlyHere.empty()) {
        QStringList passes;
        std::ranges::transform(taken.onlyHere, std::back_inserter(passes), nameOf);
        said.append(text::passesGoneAtPoint.with(platform::listed(passes)));
    }
    if (!taken.disputed.empty())
        said.append(text::passCorrectedTwice.with(platform::listed(taken.disputed)));
    if (!said.isEmpty())
        desk_.window.say(said.join(u'\n'));
}

void sayClockDifference(Desk& desk, const std::optional<common::ClockStart>& there)
{
    const auto& here = desk.race.clock().started();
    if (const auto difference = clockDifference(here, there))
        desk.window.say(text::timesThereDiffer.with(difference->text()) + ": "
            + text::clocksCountFrom.with(there->zeroHour().text(), here->zeroHour().text()));
}

}
