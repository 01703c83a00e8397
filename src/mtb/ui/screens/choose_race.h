#pragma once
#include "common/office/installation.h"
#include "platform/ui/commands/handlers.h"

namespace mtb {

/// Lets the operator pick a race for a screen, also on another computer's drive. `shown` is the folder of the one so
/// far, and `chosen` gets the new one.
void chooseRace(
    QWidget* screen, const common::Installation& installation, const QString& shown, platform::Reply<QString> chosen);

}
