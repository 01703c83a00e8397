#pragma once
#include "common/office/installation.h"

#include <list>

namespace shell {

/// The last one is that of all windows. Those before it stay, as work that outlives a window still reads them.
using Installations = std::list<common::Installation>;

/// Installs what is missing and opens the start window, which leads on to the main window.
void open(const common::Edition& edition, Installations& installations);

/// A whole edition of the program, from its start window to its end.
int run(const common::Edition& edition, int argc, char** argv);

}
