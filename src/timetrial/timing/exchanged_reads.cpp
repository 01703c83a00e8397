#include "timetrial/timing/exchanged_reads.h"

#include "timetrial/timing/crossings.h"
#include "timetrial/timing/time_remarks.h"

#include <algorithm>

namespace timetrial {

namespace {

/// As if it had never been taken for him.
void forgetRead(const Trial& trial, Starter& starter, RaceTime time)
{
    const racedata::TimingPoint at = trial.at();
    racedata::ChipReads reads = starter.chipReads[at];
    const auto read = std::ranges::find(reads.times, time);
    const size_t place = size_t(read - reads.times.begin());
    reads.times.erase(read);
    reads.decided -= place < reads.decided;
    std::vector<racedata::FormerArrival>& remembered = starter.formerArrivals[at];
    std::erase_if(remembered, [&](const racedata::FormerArrival& each) { return each.arrival == time; });
    for (racedata::FormerArrival& former : remembered)
        former.decided -= place < former.decided;
    if (starter.arrival(at) == time)
        racedata::desaTempsCorredor(starter, at, {}, trial.totalRule());
    starter.chipReads[at] = reads;
}

}

QString giveToOthers(Trial& trial, std::span<const ReadOfAnother> reads)
{
    const racedata::TimingPoint at = trial.at();
    return trial.change([&](Starters& starters) {
        std::vector<FormerOf> formers;
        for (const Starter* starter : racedata::startListOf(starters, at.serie))
            formers.push_back({starter, starter->arrival(at)});
        const auto byDorsal = trial.byDorsal(starters);
        for (const auto& [before, now] : reads) {
            for (Starter& starter : starters)
                if (starter.dorsal == before && starter.hasRead(at, now.time)) {
                    forgetRead(trial, starter, now.time);
                    followChip(trial, starter, at);
                }
            if (const auto carriers = byDorsal.find(now.dorsal); carriers != byDorsal.end())
                for (Starter* starter : carriers->second)
                    if (!starter->hasRead(at, now.time)) {
                        starter->chipReads[at].times.push_back(now.time);
                        followChip(trial, *starter, at);
                    }
        }
        return remarkOnOtherArrivals(formers, at);
    });
}

}
