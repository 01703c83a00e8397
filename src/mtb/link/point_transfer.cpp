#include "mtb/link/point_transfer.h"

#include "mtb/link/comparison.h"
#include "mtb/link/exchange.h"

namespace mtb {

namespace {

bool isHere(const LapPasses& here, const DadesPas& pass)
{
    return std::ranges::any_of(here, [&](const DadesPas& each) {
        return each.Dorsal == pass.Dorsal && !pass.Temps.isEmpty() && each.Temps == pass.Temps;
    });
}

}

/// Behind the last pass here that is in the list there too: one that was typed here by hand is passed over.
size_t PointTransfer::alignedWith(const LapPasses& here, const LapPasses& there)
{
    for (LapPasses known = here; lastRealPass(known) > 0; known.pop_back()) {
        known.resize(size_t(lastRealPass(known)));
        if (const auto shared = placesUpToLast(known, there))
            return *shared;
    }
    return 0;
}

int PointTransfer::take(LapRace& race, PassRegistration& registration, const LapPasses& there)
{
    const LapPasses& here = race.book().lap(lap_);
    seen_ = there.size();
    if (here.empty()) {
        taken_ = seen_;
        return there.empty() ? 0 : appendPasses(race, lap_, there);
    }
    if (taken_ == 0 || taken_ > seen_)
        taken_ = alignedWith(here, there);

    if (lap_ < race.voltaActual()) {
        LapPasses fresh(there.begin() + ptrdiff_t(taken_), there.end());
        std::erase_if(fresh, [&](const DadesPas& pass) { return isHere(here, pass); });
        addPasses(race, lap_, fresh);
        taken_ = seen_;
        return int(fresh.size());
    }
    int count = 0;
    for (size_t step = 0; step < mostAtOnce && taken_ < seen_; ++step) {
        const DadesPas& pass = there[taken_];
        if (!isHere(race.book().lap(lap_), pass)) {
            registration.enterInto(
                lap_, {.dorsal = pass.Dorsal, .given = pass.time(), .chip = pass.Dorsal == 0 ? pass.Nom : QString()});
            ++count;
        }
        ++taken_;
    }
    return count;
}

}
