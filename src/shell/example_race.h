#pragma once
#include "common/office/installation.h"

namespace shell {

/// Puts a made-up, finished road race among the one-day races, so that there is something to open.
void addExampleRace(const common::Installation& installation);

}
