#pragma once
#include "mtb/ui/link/link_desk.h"

namespace mtb {

/// "Ordinador remot": the second computer, the points of the course, and laps that travel by hand.
platform::Command remoteMenu(LinkDesk& link);

}
