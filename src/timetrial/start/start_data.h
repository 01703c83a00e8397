#pragma once
#include "racedata/timing/start_times.h"
#include "timetrial/trial.h"

namespace timetrial {

/// When the riders of a run leave. Every time may be left empty.
struct DadesCRI {
    std::optional<RaceTime> horaPrimeraSortida; ///< time of day
    std::optional<RaceTime> intervalSortida;
    std::optional<RaceTime> intervalUltims;
    int nombreUltims = 0; ///< so many start `intervalUltims` apart
    bool sortidaHoraRavod = false; ///< the race clock reads `horaRavod` at the first start, not 0
    std::optional<RaceTime> horaRavod;

    /// On the track there are none: each rider's clock starts at 0.
    static DadesCRI read(const Trial& trial, int serie);
    /// Of the run in work.
    static DadesCRI read(const Trial& trial) { return read(trial, trial.serieActual()); }
    void write(const QString& path) const;

    /// With another hour of the first start. A clock that reads the hour at that start still does.
    DadesCRI putOffTo(std::optional<RaceTime> hour) const;
    /// By the race clock.
    RaceTime firstStart() const { return sortidaHoraRavod ? horaRavod.value_or(RaceTime()) : RaceTime(); }
    /// What the race clock reads at a time of day when riders start by the hour; it stays behind when the first start
    /// is put off. Nothing where it is set going some minutes before that start.
    std::optional<RaceTime> readingAt(RaceTime timeOfDay) const;
    racedata::StartIntervals intervals(const Trial& trial) const;

    bool operator==(const DadesCRI&) const = default;
};

/// Where a race's folder keeps those of both runs.
QStringList startDataFiles();

/// For the run in work, with a copy in the print folder.
void desaDadesCRI(const Trial& trial, const DadesCRI& data);

/// "10:30"
QString hourText(std::optional<RaceTime> hour);

/// Where riders start in groups: whether those who fill none start first.
racedata::StartGroups startGroups(const Trial& trial);
void setLeftOverFirst(const Trial& trial, bool first);

/// What the race clock reads when the first one of the list leaves: the whole field may have been put off.
RaceTime earliestStart(const Trial& trial);
/// What the operator must know once the hour of the first start has changed and the start times have not.
QString remarkOnHour(const Trial& trial);
/// Where starts count from 0: whether who sets the clock going at this time of day does so more likely as the first one
/// leaves than at the hour of the race before him.
bool isFirstLikelyLeaving(const Trial& trial, RaceTime timeOfDay);
/// The race likely goes on by the clock that was stopped: it has timed somebody, or the first one has left by it nearer
/// to his hour than if it begins anew now.
bool isLikelyGoingOnBy(const common::ClockStart& stopped, const Trial& trial, RaceTime timeOfDay);

/// The start list, or the start times of everybody, where these are still to be made; empty once they are there.
QString whatStartsLack(const Trial& trial);
/// None was put off, and there is no gap between categories: new intervals would not take these away. The intervals may
/// be older than the stored start data. Whoever has no start yet may have been put between the others, or has lost his.
bool areStartsAtIntervals(const Trial& trial);
/// The same for new intervals that begin with this rider. Who has been seen to leave keeps his start.
bool areStartsBehindAtIntervals(const Trial& trial, int id);
/// After other intervals were given in the list: where all start at this one it is that of the start data, too, so that
/// late riders get it, and new start times.
void followInterval(const Trial& trial, RaceTime interval);
/// The bibs of the start list that still lack a start time while others have one.
QStringList dorsalsWithoutStart(const Trial& trial);
/// Whether one of them does, or somebody who may still start is not in the list at all.
bool lacksStarts(const Trial& trial);
/// Names them, and the command that gives them one: new intervals only before the start, and where no start
/// was given by hand.
QString whoLacksStart(const Trial& trial);

/// Gives the start list of the run in work its start times, from the first rider on; what was timed follows them. Gives
/// back what the operator must know.
QString posaTempsSortida(const Trial& trial, Starters& starters);
/// The same as a command.
QString recalculaTempsSortida(Trial& trial);

}
