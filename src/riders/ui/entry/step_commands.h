#pragma once
#include "platform/ui/commands/command.h"

#include <array>

namespace riders {

/// What the buttons that lead through a list are called: to its first row, one back, one on, and to its last.
struct StepButton {
    const char* name;
    platform::Text tip;
};
using StepButtons = std::array<StepButton, 4>;
extern const StepButtons usualSteps;

/// `shown` gives the row on show, `count` how many there are.
std::vector<platform::Command> stepCommands(const std::function<int()>& shown, const std::function<int()>& count,
    const std::function<void(int row)>& show, const StepButtons& buttons = usualSteps);

}
