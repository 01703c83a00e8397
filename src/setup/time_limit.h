#pragma once
#include "common/race.h"

#include <optional>

/// The time limit of a race: how many percent longer than the winner a rider may take. It is
/// kept beside the record, in "ForaControl.dat" of the race's folder.
namespace setup {

/// Nothing for races in which nobody can come too late. What was never stored has a default.
std::optional<double> llegeixForaControl(const common::Race& race);
void desaForaControl(const common::Race& race, double percent);

}
