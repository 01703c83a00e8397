#pragma once
#include "road/ui/finish_commands.h"

/// Finishes that come from files and lists in place of the keyboard.
namespace road {

std::vector<platform::Command> importCommands(const FinishDesk& desk);
/// By a right click on the box for bibs too.
void importByDorsal(const FinishDesk& desk);
/// The list of the 80 % rule.
void openDorsals80(const FinishDesk& desk);

}
