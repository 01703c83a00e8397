#pragma once
#include "platform/ui/handlers.h"
#include "racedata/timing/start_offsets.h"

namespace riders {

/// Asks how long after the gun the riders start; `selected` is the id of the one from whom on it may hold. Nothing
/// stands for the starts that a time trial has computed. What `store` throws is said in the window, which stays open.
void askForStartOffsets(
    QWidget* opener, int selected, std::function<void(const std::optional<racedata::StartOffsets>&)> store);

}
