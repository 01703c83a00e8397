#include "track/results/asked_boxes.h"

#include <algorithm>

namespace track {

namespace {

bool wasEnteredWithoutTimes(const Entrants& finishers, const Discipline& discipline)
{
    const auto hasTime = [](const Entrant& finisher) { return finisher.time().has_value(); };
    return !discipline.isDecidedByTimes() && !finishers.empty() && std::ranges::none_of(finishers, hasTime);
}

}

void AskedBoxes::begin()
{
    const QString event = book_.meeting().event().clau;
    if (std::exchange(ticksAreOf_, event) != event) {
        ticked_.clear();
        if (wasEnteredWithoutTimes(book_.inOrderOfArrival(), book_.meeting().discipline()))
            ticked_[ResultPart::time] = false;
    }
    follow();
}

void AskedBoxes::follow()
{
    areOnlyBibs_ = book_.meeting().discipline().isDecidedByOrder() || book_.sprints().esprintsEntrats > 0;
}

bool AskedBoxes::have(ResultPart part) const
{
    const auto ticked = ticked_.find(part);
    return isAmong(part, book_.meeting().discipline().typed)
        && (ticked == ticked_.end() ? !areOnlyBibs_ : ticked->second);
}

}
