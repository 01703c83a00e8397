#pragma once
#include "racedata/timing/lap_files.h"

/// Riders who follow each other within two seconds get the time of the first of them, in whichever order their passes
/// come: a chip's read can be later than a bib that was typed behind it.
namespace mtb {

/// Of whoever crosses the line at that time, beside those who have passed in the lap.
common::RaceTime timeInPack(const racedata::LapPasses& passes, common::RaceTime crossing);

/// Those who follow this pass, which is not among them yet, get its time if they had that of a pack of their own.
void joinPack(racedata::LapPasses& passes, const racedata::DadesPas& ahead);

}
