#pragma once
#include "support/series/season.h"

/// Two computed series of a few riders, with their reports in the print folder.
namespace test {

/// Two stages of six riders and two teams, with regularity, mountains and jerseys. Bib 6 leaves in the second; the
/// general is 2, 1, then 3 and 4 level, then 5.
Season smallStageRace(const common::Installation& installation);

/// Three races by points, of which two count; bib 5 joins in the second. The general is 1, 5, 2, 3, 4.
Season smallCup(const common::Installation& installation);

/// Over all its races, after a change.
void compute(const Season& season);

}
