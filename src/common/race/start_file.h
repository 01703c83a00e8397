#pragma once
#include "common/values/times.h"

#include <vector>

/// What a time trial hands to the start clock and the stopwatch, mostly on the root of a drive
/// that is carried to the start: the start order "cri.ENT" and the start hour "HORASORT.DAT".
namespace common {

inline const QString startOrderName = "cri.ENT";
inline const QString startHourName = "HORASORT.DAT";

/// One rider of the start order, a record of 99 bytes; longer texts are cut.
struct RegistreSortidaCRI {
    int dorsal = 0;
    QString nom = {};
    QString cognom1 = {};
    QString cognom2 = {};
    QString categoria = {};
    QString club = {};
    QString publicitat = {};
    QString tempsSortida = {}; ///< "hh:mm:ss" on the race clock, which reads zero at the start hour

    bool operator==(const RegistreSortidaCRI&) const = default;
};

/// Replaces the file whole, so that nobody of a longer order stays in it.
void writeStartOrder(const QString& path, const std::vector<RegistreSortidaCRI>& riders);
/// Whole records only; nothing when the file is missing.
std::optional<std::vector<RegistreSortidaCRI>> readStartOrder(const QString& path);

struct StartHour {
    RaceTime hour; ///< time of day at which the race clock reads zero
    RaceTime interval;
    int lastRiders = 0; ///< so many start at the other interval
    RaceTime lastInterval = {};

    bool operator==(const StartHour&) const = default;
};

void writeStartHour(const QString& path, const StartHour& start);
/// Nothing when the file is missing; a Failure when its first line is no hour.
std::optional<StartHour> readStartHour(const QString& path);

}
