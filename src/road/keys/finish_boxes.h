#pragma once
#include "racedata/arrivals/arrivals.h"

namespace road {

/// Where the keys go.
enum class FinishBox { dorsal, voltes, temps, centesimes, list };

struct FinishBoxes {
    QString dorsal;
    QString voltes;
    QString temps;
    QString centesimes;
    FinishBox focus = FinishBox::dorsal;

    /// As the list shows him.
    static FinishBoxes of(const racedata::Finisher& rider);
    /// Takes up these hundredths; nothing when they are none.
    std::optional<common::RaceTime> timeWith(const QString& hundredths);

    bool operator==(const FinishBoxes&) const = default;
};

}
