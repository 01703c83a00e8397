#pragma once
#include "platform/ui/commands/handlers.h"
#include "riders/rider_table.h"

namespace riders {

/// A rider beside the licence holder of his name. `change` gets the holder's identity number.
void showLicencePanel(
    QWidget* opener, const RiderTable& master, const racedata::Rider& rider, platform::Reply<QString> change);

}
