#pragma once
#include "common/office/installation.h"

#include <optional>

namespace shell {

/// Installs what is missing and opens the start window, which leads on to the main window.
/// `installation` is that of all windows.
void open(const common::Edition& edition, std::optional<common::Installation>& installation);

/// A whole edition of the program, from its start window to its end.
int run(const common::Edition& edition, int argc, char** argv);

}
