#pragma once
#include "timetrial/trial.h"

/// Where start and finish share a mat, chips are also read as their riders leave, minutes late perhaps, roll to their
/// start or ride to their cars. Which read is the arrival follows from the start, the kilometres and the reads alone,
/// so it does not matter when one of them is put right.
namespace timetrial {

/// Of the race in which he rides, whichever is in work; 0 when nobody has typed them.
double kilometresOf(const Trial& trial, const Starter& starter);

/// What it means that a starter passes a point when the clock reads so much. The first ones can be his arrival, each if
/// there is none of those before it.
enum class Crossing {
    finish, ///< on the track always, and at the points on the way
    unclear, ///< within a minute, and nobody has typed the kilometres
    beforeStart, ///< it gives no time, but the official sees it
    tooEarly, ///< who has left minutes late, unless the kilometres or his start are wrong
    departure, ///< within a minute of his start, unless the course is that short
};
Crossing crossingAt(const Trial& trial, const Starter& starter, racedata::TimingPoint at, RaceTime reading);

/// Gives him the arrival that follows from the reads of his chip, unless an official has typed or deleted it.
void followChip(const Trial& trial, Starter& starter, racedata::TimingPoint at);
/// The same at every point, after his start has changed.
void followChip(const Trial& trial, Starter& starter);

}
