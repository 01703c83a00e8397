#pragma once
#include "common/race/race.h"

/// The listings of a race's teams, which follow its registration list.
namespace riders {

/// Makes the table of teams anew from the riders, and writes its listings into the folder of reports.
void refreshTeams(common::Race& race);

}
