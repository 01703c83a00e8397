#pragma once
#include "common/race/race.h"
#include "platform/files/record_file.h"
#include "racedata/timing/starter.h"

namespace timetrial {

/// A time as it was captured. Corrections of a rider's times never change it.
struct RegistreArribada {
    int numEntrada = 0; ///< from 1
    int dorsalEntrada = 0; ///< 0 while it waits for its bib
    QString tempsEntrada; ///< "hh:mm:ss:mmm"

    bool operator==(const RegistreArribada&) const = default;
};

/// Each timing point and run has its own.
platform::RecordFile<RegistreArribada> arrivalFile(const common::Race& race, racedata::TimingPoint at);

/// Together with the riders' times, which the transaction takes away.
void removeArrivals(
    platform::Transaction& transaction, const common::Race& race, const std::vector<racedata::TimingPoint>& points);

}
