#pragma once
#include "mtb/link/comparison.h"

/// A lap's file that travels by hand: on a drive, by mail, or to the old program.
namespace mtb {

/// The lap as it lies in that folder. A missing, empty or torn one is a Failure: it is to replace another.
LapPasses wholeLap(const racedata::LapFiles& files, int lap, const QString& folder);

/// "ARRCRO07.ARC" in the old program's folder, at its new length.
void writeForMsdos(const QString& folder, int lap, const LapPasses& passes);

}
