#pragma once
#include "shell/ui/main/main_desk.h"

namespace shell {

/// Lets the operator choose the drive whose races, licence holders and reports the main window has.
void chooseDrive(MainDesk& desk);

}
