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
    /// Where starts count from 0: it can only be a time of day, as it is not before the hour of the first start.
    bool isTimeOfDay(RaceTime time) const
    {
        return !sortidaHoraRavod && horaPrimeraSortida > RaceTime() && time >= horaPrimeraSortida;
    }
    /// Where the race clock reads the hour: the start can only count from 0, as it is nearer to that than to the first.
    bool isFromZero(RaceTime start) const { return start < firstStart() - start; }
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

}
