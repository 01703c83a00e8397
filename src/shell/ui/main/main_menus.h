#pragma once
#include "shell/ui/main/main_desk.h"

namespace shell {

/// The menus of the main window from left to right.
std::vector<platform::Command> mainMenus(MainDesk& desk);

}
