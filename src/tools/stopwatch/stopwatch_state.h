#pragma once
#include "common/values/times.h"

#include <QDateTime>
#include <QStringList>

#include <vector>

namespace tools {

/// Numbered as the state file holds them.
enum class TimeFormat { seconds, hundredths, thousandths };
enum class CaptureMode { times, bibsAndTimes, bibs };

/// "hh:mm:ss", "hh:mm:ss:cc" or "hh:mm:ss:mmm": cut, never rounded.
QString timeText(common::RaceTime time, TimeFormat format);
/// The same with one digit of hours.
QString gapText(common::RaceTime gap, TimeFormat format);

/// Its texts are those of the format in which it was taken, and empty where only bibs were taken.
struct RecordedTime {
    int bib = 0;
    QString time = {};
    QString gap = {};

    /// "   3-  15- 00:12:34 - 0:01:02"
    QString line(int number) const;
    /// "   3- 00:12:34 - 0:01:02"
    QString lineWithoutBib(int number) const;

    bool operator==(const RecordedTime&) const = default;
};

/// All that the stopwatch knows, as "RAVOD.dat" keeps it.
struct StopwatchState {
    std::optional<QDateTime> horaInici; ///< while it runs
    common::RaceTime desfase; ///< what it read at the start, or reads while it stands
    std::optional<QDateTime> horaStop; ///< while it stands, until its reading is set by hand
    std::optional<common::RaceTime> tempsPrimer;
    TimeFormat formatTemps = TimeFormat::thousandths;
    CaptureMode modeCaptura = CaptureMode::times;
    std::vector<RecordedTime> recorded;
    QStringList startOrder; ///< "  12- 130 - 0:11:00"

    QStringList lines() const;
    /// What short or damaged lines lack stays as at the first start.
    static StopwatchState of(const QStringList& lines, const QDateTime& now);
};

}
