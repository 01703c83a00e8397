#pragma once
#include "timetrial/classification.h"
#include "timetrial/timing/timekeeper.h"

namespace timetrial {

/// What the screens get of a time trial: a copy of its results in the transfer folder, in a series with the general
/// as it would be now. It holds values only, so it is written beside the window while times go on being taken.
class Transfer {
public:
    enum class Extent {
        results,
        withGeneral, ///< the standings before this race are worked out again
        handOver, ///< they are also stored, and the screens get the race's settings and their own
    };

    /// Also brings the race's own folder up to date.
    static Transfer prepare(Trial& trial, const Timekeeper& timekeeper, Extent extent);

    void write() const;

    Extent extent() const { return extent_; }

private:
    explicit Transfer(const common::Installation& installation)
        : installation_(&installation)
    {
    }
    QString file(const QString& name) const;
    void writeResults(platform::Transaction& target) const;
    void renewGeneral(platform::Database& target) const;
    void writeSettings() const;

    const common::Installation* installation_;
    Extent extent_ = Extent::results;
    QString raceFolder_;
    common::RegistreCursa record_;
    common::RaceKind kind_;
    racedata::TimingPoint at_;
    int cursaCRI_ = 0;
    std::vector<Classified> places_;
    bool hasGeneral_ = false;
    std::optional<common::ClockStart> clock_;
    QStringList arrivals_; ///< the last two riders and the next two
};

/// A stage race or a challenge by time.
bool isOfSeriesByTime(const common::Race& race);

}
