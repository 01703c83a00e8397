#pragma once
#include "common/installation.h"
#include "platform/ui/handlers.h"

namespace mtb {

/// Lets the operator pick a race for a screen, also on another computer's drive. `chosen` gets its folder.
void chooseRace(QWidget* screen, const common::Installation& installation, platform::Reply<QString> chosen);

}
