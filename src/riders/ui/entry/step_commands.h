#pragma once
#include "platform/ui/commands/command.h"

namespace riders {

/// The buttons that lead through a list: to its first row, one back, one on, and to its last. `shown` gives the row
/// on show, `count` how many there are.
std::vector<platform::Command> stepCommands(
    const std::function<int()>& shown, const std::function<int()>& count, const std::function<void(int row)>& show);

}
