#pragma once
#include "printing/race/live_page.h"

#include <functional>

namespace common {
class Race;
}

namespace road {

/// What the live web page of a lap race shows once its results are corrected at the finish: as they would be on paper.
/// Called beside the windows.
std::function<printing::LivePage()> livePage(const common::Race& race);

}
