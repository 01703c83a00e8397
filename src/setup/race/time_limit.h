#pragma once
#include "common/race/race.h"

#include <optional>

/// The time limit of a race: how many percent longer than the winner a rider may take. It is
/// kept beside the record, in "ForaControl.dat" of the race's folder.
namespace setup {

/// What races of this kind usually have; nothing where nobody can come too late.
std::optional<double> foraControlUsual(const common::RaceKind& kind);

/// What was stored for the race, else what it usually has.
std::optional<double> llegeixForaControl(const common::Race& race);
/// The path of the file when it is there and holds no limit; else empty.
QString damagedTimeLimit(const common::Race& race);
void desaForaControl(const common::Race& race, double percent);
/// Whoever came too late has arrived like the others, once the race is of a kind where nobody can.
void endForaControl(common::Race& race);

}
