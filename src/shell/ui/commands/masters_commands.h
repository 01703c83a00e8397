#pragma once
#include "shell/ui/main/main_desk.h"

namespace shell {

/// The licence holders of this computer as one file for another computer. On only until a race or a list of licence
/// holders has been opened: from then on somebody may be working with them.
std::vector<platform::Command> mastersCopyCommands(MainDesk& desk);

}
