#pragma once
#include "timetrial/trial.h"

/// Times put right by hand, at the point and in the run in work. The list of captured times stays as it is.
namespace timetrial {

/// Without an arrival, or with the one he has, his arrival follows his start as well as all his times. Gives what the
/// operator must know of the result, mostly nothing.
QString corregeixTemps(
    Trial& trial, const Starter& picked, std::optional<RaceTime> start, std::optional<RaceTime> arrival);

/// He has not passed the point. What his club had in the other table, its riders' or its own result, goes too.
void esborraArribada(Trial& trial, const Starter& picked);

}
