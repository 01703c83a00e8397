#pragma once
#include "timetrial/exchange/point_times.h"

/// The files of the point in work, on their way to another computer and from there.
namespace timetrial {

struct PointFiles {
    QString times;
    QString arrivals; ///< as they were captured

    static PointFiles of(const Trial& trial);
    bool operator==(const PointFiles&) const = default;
};

/// Writes the times as they are now. A Failure when there are none.
PointFiles writeOwnTimes(const Trial& trial);
void copyTo(const QString& folder, const PointFiles& files);

struct ReceivedPoint {
    QByteArray timesAsSent;
    PointTimes times;
    std::optional<QByteArray> arrivals;
};
/// A Failure when no times are there.
ReceivedPoint readFrom(const QString& folder, const PointFiles& files, bool atFinish);

/// What only this computer has, and `takeReceived` takes away.
QStringList timesGoing(const Trial& trial, const ReceivedPoint& received);
/// Returns the bibs that are not in the start list here.
QStringList takeReceived(Trial& trial, const ReceivedPoint& received);

}
