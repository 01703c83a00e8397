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

/// A new order takes the captured times away together with those of the riders: the lists go aside before that is
/// stored, and away or back afterwards.
void setListAside(const common::Race& race, racedata::TimingPoint at);
void dropListsAside(const common::Race& race);
void bringListsBack(const common::Race& race);
/// After the program has ended in between: the lists follow what was stored of the riders.
void settleListsAside(const common::Race& race, const racedata::Starters& starters);

}
