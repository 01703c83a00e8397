#pragma once
#include "timetrial/timing/exchanged_reads.h"
#include "timetrial/timing/given_times.h"
#include "timetrial/timing/left_out.h"
#include "timetrial/timing/trial_clock.h"
#include "timetrial/trial.h"

namespace timetrial {

/// What came of a time.
struct Taken {
    Row starter = {}; ///< who got it; nobody when it waits for its bib
    QString remark = {}; ///< what the operator must know
    QStringList unknown = {}; ///< bibs that the start order lacks: their times stay in the list
    bool isFinish = true; ///< else a line of the chronometer that left the bib box alone
};

/// The work of the timing window without the window: the clock, the bib that waits for its time, and the times that
/// were captured at the point in work. A time is in its file before any rider is touched, so it is there whatever
/// goes wrong afterwards; what the disk refuses waits, and goes in with the next time.
class Timekeeper {
public:
    explicit Timekeeper(Trial& trial);

    Trial& trial() const { return trial_; }

    /// Takes up what another program has stored of the clock and the captured times; true when there was anything.
    bool catchUp();

    TrialClock& clock() { return clock_; }
    const TrialClock& clock() const { return clock_; }
    /// With a Timy connected the first press only arms the clock; the second starts it from the last captured time.
    /// Without one, and without a reading set by hand, it is the computer's clock that riders start by.
    /// A question may have stood since the hour of the press.
    void pressStart(bool timyIsConnected, std::optional<RaceTime> hour = {});
    /// The clock was started at 0 as he left, though by the list he leaves later.
    void beginWithFirstRider();
    /// How the clock ran that was stopped today with the race under way, if the next press would begin at 0.
    std::optional<common::ClockStart> stoppedBefore(bool timyIsConnected) const;
    /// It runs as if it had not been stopped.
    void goOnBy(const common::ClockStart& stopped);
    void stopClock();
    /// The last reading before the stop, which the track's button can still take.
    std::optional<RaceTime> stoppedAt() const { return stoppedAt_; }
    /// Stops the clock of the rider on the track, and forgets what it read.
    void cancelRide();

    void choosePoint(int point);
    /// After the run has changed, or the order was made anew.
    void reopen();

    // ---- The bib box

    /// The next time from a key or a chronometer is his; 0 for none.
    int dorsal() const { return dorsal_; }
    void awaitDorsal(int dorsal) { dorsal_ = dorsal; }
    /// Nobody while the box holds no bib of the start list.
    Row awaited() const { return trial_.starting(dorsal_); }

    // ---- Times

    /// `reading` is that of the clock when the key came.
    Taken takeReading(RaceTime reading);
    /// Of a chronometer.
    Taken takeImpulse(RaceTime time);
    /// For the bib in the box. It is no capture, and a bib outside the start list is refused.
    Taken takeTyped(RaceTime time);
    /// Many at once, for the work of one; tells who got the last.
    Taken registraTemps(std::span<const CapturedTime> times);
    /// The next `give` puts them on the disk.
    void listTimes(std::span<const CapturedTime> times, CapturedList::For whom);
    /// What was captured and waits, and then `times`, to the riders with their bibs.
    Taken give(std::span<const CapturedTime> times = {});
    /// What a program that ended in the middle was to give. Whoever was timed again since keeps the later time.
    Taken giveInterrupted();
    /// Of chips: each rider gets the arrival that follows from all his reads.
    Taken giveReads(std::span<const CapturedTime> reads);
    /// And of those that were taken for somebody else: the list names the right one too.
    QString giveToOthers(std::span<const ReadOfAnother> reads);
    /// The disk has refused something, or the program has ended in the middle of it.
    bool hasWaiting() const { return !list_->isStored() || !list_->due().empty(); }
    /// Of times that the riders have: see CapturedList.
    void removeMarks() { list_->removeMarks(); }
    const CapturedList& list() const { return *list_; }

    const std::vector<RegistreArribada>& arrivals() const { return list_->times(); }
    /// Gives a captured time to a rider, or with 0 lets it wait again. Whoever had it from there has it no longer.
    Taken giveDorsal(int numEntrada, int dorsal);
    /// The same for a time that came while its bib was still being typed. As with any reading, no start list is asked.
    Taken completeDorsal(int numEntrada, int dorsal);
    LeftOut& leftOut() { return leftOut_; }
    const LastArrivals& lastArrivals() const { return last_; }
    /// After any change of the trial: who has lost his time is not the last one in, and others may come next.
    void renewLastArrivals();

private:
    void startByComputer(RaceTime hour);
    bool isUnderWayAt(RaceTime reading) const;
    Taken takeForAwaited(RaceTime time);
    /// The last impulse, unless it has its bib.
    bool hasNamelessImpulse() const;
    Taken giveToRiders(const std::vector<Gift>& gifts);
    /// What the list still owes, and then `times`.
    std::vector<Gift> giftsOf(std::span<const CapturedTime> times) const;

    Trial& trial_;
    int serieOfClock_;
    TrialClock clock_;
    std::optional<RaceTime> stoppedAt_;
    int dorsal_ = 0;
    std::optional<CapturedList> list_;
    size_t impulse_ = 0; ///< its number in the list; 0 for none
    LeftOut leftOut_;
    LastArrivals last_;
};

}
