#include "mtb/passes/pack_rule.h"

#include "mtb/passes/pass_registration.h"

#include <algorithm>
#include <ranges>

namespace mtb {

using common::RaceTime;

namespace {

constexpr RaceTime longestGap = RaceTime::ofSeconds(2);

struct Crossing {
    RaceTime time;
    size_t index;

    auto operator<=>(const Crossing&) const = default;
};

/// In the order of their times. A chip that lies beside the mat is read again and again, and holds no pack together.
std::vector<Crossing> crossingsIn(const LapPasses& passes)
{
    std::vector<Crossing> crossings;
    for (size_t index = 0; index < passes.size(); ++index)
        if (const auto time = crossedAt(passes[index]); time && passes[index].kind() != DadesPas::Kind::repeated)
            crossings.push_back({*time, index});
    std::ranges::sort(crossings);
    return crossings;
}

RaceTime firstOfPack(const std::vector<Crossing>& crossings, RaceTime crossing)
{
    RaceTime first = crossing;
    for (const Crossing& earlier : crossings | std::views::reverse)
        if (earlier.time <= first && first - earlier.time < longestGap)
            first = earlier.time;
    return first;
}

}

RaceTime timeInPack(const LapPasses& passes, RaceTime crossing)
{
    return firstOfPack(crossingsIn(passes), crossing);
}

void joinPack(LapPasses& passes, const DadesPas& ahead)
{
    const std::vector<Crossing> crossings = crossingsIn(passes);
    const auto time = crossedAt(ahead);
    const auto next = std::ranges::find_if(crossings, [&](const Crossing& other) { return other.time > time; });
    if (!time || next == crossings.end())
        return;
    const RaceTime former = firstOfPack(crossings, next->time).cutTo(1000);
    RaceTime last = *time;
    for (const Crossing& follower : std::ranges::subrange(next, crossings.end())) {
        if (follower.time - std::exchange(last, follower.time) >= longestGap)
            return;
        DadesPas& pass = passes[follower.index];
        if (const auto stored = pass.time(); stored && stored->cutTo(1000) == former) {
            pass.Temps = ahead.Temps;
            pass.Centesimes = ahead.Centesimes;
        }
    }
}

}
