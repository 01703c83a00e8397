#pragma once
#include "common/race/race.h"
#include "platform/files/record_file.h"
#include "racedata/timing/starter.h"

namespace racedata {

/// A time as it was captured. Corrections of a rider's times never change it.
struct RegistreArribada {
    int numEntrada = 0; ///< from 1
    int dorsalEntrada = 0; ///< 0 while it waits for its bib
    QString tempsEntrada; ///< "hh:mm:ss:mmm"

    bool operator==(const RegistreArribada&) const = default;
};

/// Each timing point and run has its own.
platform::RecordFile<RegistreArribada> arrivalFile(const QString& raceFolder, TimingPoint at);
inline platform::RecordFile<RegistreArribada> arrivalFile(const common::Race& race, TimingPoint at)
{
    return arrivalFile(race.folder(), at);
}
/// Every one that a race can have.
const std::vector<TimingPoint>& pointsWithArrivals();

/// Together with the riders' times, which the transaction takes away, and the reads of their chips.
void removeArrivals(
    platform::Transaction& transaction, const common::Race& race, const std::vector<TimingPoint>& points);

}
