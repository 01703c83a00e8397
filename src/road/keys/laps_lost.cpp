#include "road/keys/laps_lost.h"

#include "road/keys/keyed_finish.h"

#include <algorithm>

namespace road {

int lapsBehind(const ArrivalBook& book, const racedata::Finisher& rider)
{
    if (!book.areLapsCounted())
        return rider.hasArrived() && book.areLapsTyped() ? 0 : rider.voltes;
    if (rider.hasArrived())
        return rider.voltes;
    return rider.voltesG > 0 ? std::max(rider.voltes - 1, 0) : 0;
}

bool mayHaveLost(const ArrivalBook& book, int laps, int dorsal)
{
    constexpr double mostLapsLost = 9; // where nobody has counted them
    const double all = book.lapsOf(dorsal);
    return laps <= (all > 1 ? std::max(all / 4, double(fewLapsLost)) : mostLapsLost);
}

}
