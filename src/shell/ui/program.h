#pragma once
#include "common/installation.h"

namespace shell {

/// A whole edition of the program, from its start window to its end.
int run(const common::Edition& edition, int argc, char** argv);

}
