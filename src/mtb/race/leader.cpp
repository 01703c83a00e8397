#include "mtb/race/leader.h"

#include <algorithm>

namespace mtb {

using common::RaceTime;

const DadesPas* referencePass(const LapPasses& passes)
{
    static const QStringList notCompeting = {"", "POP-1", "POP-2", "POP-3", "POP-4", "POP-5", "POP-6"};
    const auto found = std::ranges::find_if(
        passes, [](const DadesPas& pass) { return pass.time() && !notCompeting.contains(pass.Categoria); });
    return found == passes.end() ? nullptr : &*found;
}

namespace {

void completeLap(Leader& leader, int laps, const DadesPas& pass)
{
    const RaceTime time = pass.time().value_or(leader.lastPass).cutTo(1000);
    leader = {laps, time, time - leader.lastPass};
}

}

Leader Leader::ofLaps(const LapBook& book)
{
    Leader leader;
    for (int lap = 1; lap <= book.voltaActual(); ++lap)
        if (const DadesPas* pass = referencePass(book.lap(lap)))
            completeLap(leader, lap, *pass);
    return leader;
}

Leader Leader::llegeixLider(const LapBook& book, const Field& field, int next)
{
    Leader leader;
    QHash<int, int> laps;
    const auto count = [&](const DadesPas& pass) {
        if (!pass.counts() || ++laps[pass.Dorsal] <= leader.laps)
            return;
        const Rider* rider = field.buscaCorredor(pass.Dorsal, book.voltaActual());
        const bool rides = rider && rider->retirat != racedata::Status::withdrawn;
        if (rides && (rider->nVoltes == 0 || laps[pass.Dorsal] <= rider->nVoltes))
            completeLap(leader, laps[pass.Dorsal], pass);
    };
    for (int lap = 1; lap <= book.voltaActual(); ++lap)
        std::ranges::for_each(book.lap(lap), count);
    DadesPas coming;
    coming.Dorsal = next;
    count(coming);
    return leader;
}

}
