#pragma once
#include "platform/tables/database.h"
#include "platform/ui/commands/handlers.h"

namespace riders {

/// Offers the federations (provinces) that occur among the riders of a table, to limit the
/// rider list to some of them. Left with Esc or Cancel it hands back nothing.
void pickProvinces(
    QWidget* opener, const platform::Database& database, const QString& table, platform::Reply<QStringList> picked);

}
