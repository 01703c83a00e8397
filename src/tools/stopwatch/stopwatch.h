#pragma once
#include "tools/stopwatch/stopwatch_state.h"

namespace tools {

/// The officials' stopwatch. Its time is the hour that it is given less the hour of its start.
/// Every change is on the disk when it returns; one that cannot be stored holds all the same,
/// throws a Failure, and is stored with the next.
class Stopwatch {
public:
    /// Takes up what "RAVOD.dat" in this folder holds, a running clock too.
    Stopwatch(QString folder, const QDateTime& now);

    /// Where a "RAVOD.dat" lies now that could not be read; else empty.
    const QString& setAside() const { return setAside_; }

    const StopwatchState& state() const { return state_; }
    bool isRunning() const { return state_.horaInici.has_value(); }
    common::RaceTime tempsRavod(const QDateTime& now) const;
    common::RaceTime gapToFirst(const QDateTime& now) const;

    /// From the whole seconds that it shows.
    void start(const QDateTime& now);
    void stop(const QDateTime& now);
    /// "Stop" was the last that somebody did to the clock, and may have been a slip.
    bool isInterrupted() const { return state_.horaStop.has_value(); }
    /// It runs on as though it had never been stopped.
    void takeBackStop();
    /// While it stands; not below zero.
    void addMinutes(int minutes);

    /// Somebody has set the computer's hour, which is now so far ahead of the hours given here. The
    /// start is stored by the computer's hour, as the next run of the program has no other.
    void setComputerAhead(std::chrono::milliseconds ahead);

    /// A clock that stands has no time to give, but bibs alone are always taken.
    bool takesRecords() const { return isRunning() || state_.modeCaptura == CaptureMode::bibs; }
    void record(const QDateTime& now, int bib);
    void changeBib(int row, int bib);

    bool hasSomethingToLose() const;
    /// Back to zero without any record; the start order stays.
    void clear();
    /// Clears, as a list holds times of one format.
    void setFormat(TimeFormat format);
    /// When "bibs only" is left, the bibs go that have no time.
    void setMode(CaptureMode mode);
    bool hasBibsWithoutTime() const;

    /// Adds the riders of a time trial's start file to the start order.
    void carregar(const QString& cami);
    void forgetStartOrder();
    int bibOfStarter(int row) const;
    /// From 60 down to 1 in the last minute before his start, else 0.
    int secondsToStart(int row, const QDateTime& now) const;

    bool isStored() const { return isStored_; }
    void desaEstat();

private:
    QString folder_;
    QString setAside_;
    StopwatchState state_;
    std::chrono::milliseconds computerAhead_{0};
    bool isStored_ = true;
};

}
