#pragma once
#include "platform/ui/commands/handlers.h"
#include "racedata/timing/start_offsets.h"

#include <QHash>
#include <QVariant>

#include <memory>

namespace riders {

/// What was typed and chosen in a panel, by the names of its controls.
using PanelValues = QHash<QString, QVariant>;

/// Asks how long after the gun the `listed` riders start; `selected` is the id of the one from whom on it may hold.
/// Nothing stands for the starts that a time trial has computed. What `store` throws is said in the window, which stays
/// open. The next time it opens with the values that it `kept`.
void askForStartOffsets(QWidget* opener, int listed, int selected, std::shared_ptr<PanelValues> kept,
    std::function<void(const std::optional<racedata::StartOffsets>&)> store);

}
