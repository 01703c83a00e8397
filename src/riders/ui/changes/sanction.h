#pragma once
#include "platform/ui/commands/handlers.h"
#include "racedata/rider.h"

#include <QDate>

#include <optional>

namespace riders {

/// Asks for the last day of a rider's sanction; no date lifts it. Left with Esc nothing is answered.
void editSanction(QWidget* opener, const racedata::Rider& rider, platform::Reply<std::optional<QDate>> chosen);

}
