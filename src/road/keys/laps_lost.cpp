#include "road/keys/laps_lost.h"

#include "racedata/laps/finish_and_laps.h"
#include "racedata/laps/lap_field.h"
#include "road/keys/keyed_finish.h"

#include <algorithm>

namespace road {

bool areLapsCounted(const common::Race& race)
{
    return racedata::isTimedByLaps(race) || racedata::areResultsOfOpenConsole(race.database());
}

int lapsBehind(const ArrivalBook& book, const racedata::Finisher& rider)
{
    if (!areLapsCounted(book.race()))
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
