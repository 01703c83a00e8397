#pragma once
#include "common/race/job.h"
#include "timetrial/trial.h"

namespace timetrial {

/// Turns the times into what the other jobs of the race go by: who has arrived, and in which order. Withdrawn riders
/// stay withdrawn.
void handOverResults(Trial& trial, common::Job next);

/// Hands the results over if a power cut has kept the window from doing it.
void leaveInterruptedTrial(const std::shared_ptr<common::Race>& race);

}
