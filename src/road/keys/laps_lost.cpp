#include "road/keys/laps_lost.h"

#include "road/kind_rules.h"

#include <algorithm>
#include <cmath>

namespace road {

int lapsBehind(const ArrivalBook& book, const racedata::Finisher& rider)
{
    if (!book.areLapsCounted())
        return rider.hasArrived() && book.areLapsTyped() ? 0 : rider.voltes;
    if (rider.hasArrived())
        return rider.voltes;
    return rider.voltesG > 0 ? std::max(rider.voltes - 1, 0) : 0;
}

bool mayHaveRidden(const ArrivalBook& book, int laps, int dorsal)
{
    const double all = book.lapsOf(dorsal);
    return laps <= mostLaps && (all <= 1 || laps <= std::ceil(all));
}

bool mayHaveLost(const ArrivalBook& book, int laps, int dorsal)
{
    const double all = book.lapsOf(dorsal);
    return all > 1 ? laps < all : laps == 0 || !rules::startsApart.holdsFor(book.kind());
}

bool areLikelyLost(const ArrivalBook& book, int laps, int dorsal)
{
    constexpr double mostLapsLost = 9; // where nobody has counted them
    const double all = book.lapsOf(dorsal);
    return laps <= (all > 1 ? std::max(all / 4, double(fewLapsLost)) : mostLapsLost);
}

}
