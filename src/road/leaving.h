#pragma once
#include "road/arrivals/arrival_book.h"

/// What other windows, reports and the general classification need of the finish, once its entry is left.
namespace road {

/// Counts, winner's time and speed, data sheet and time bonuses. The registration list is copied too, as the automatic
/// backup: whatever is done next, the finish can be recovered.
void handOverFinish(const ArrivalBook& book);

/// Does so if a power cut has kept the finish entry from it.
void leaveInterruptedFinish(const std::shared_ptr<common::Race>& race);

}
