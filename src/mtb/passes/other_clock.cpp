#include "mtb/passes/other_clock.h"

namespace mtb {

using common::RaceTime;

namespace {

/// As well as two people see the same rider cross the line.
bool agree(RaceTime time, RaceTime other)
{
    return (time - other).magnitude() <= RaceTime::ofSeconds(2);
}

std::optional<RaceTime> gapBetween(const std::vector<Sighting>& theirs, const LapPasses& passes, RaceTime lap)
{
    std::vector<RaceTime> gaps;
    for (const Sighting& their : theirs)
        for (const DadesPas& pass : passes)
            if (pass.Dorsal == their.dorsal && pass.counts() && their.given && seenAt(pass))
                gaps.push_back(*seenAt(pass) - *their.given);
    std::erase_if(gaps, [lap](RaceTime gap) { return 2 * gap.magnitude().thousandths() >= lap.thousandths(); });
    if (gaps.empty())
        return RaceTime();
    const auto middle = gaps.begin() + (std::ssize(gaps) - 1) / 2;
    std::ranges::nth_element(gaps, middle);
    const RaceTime gap = *middle;
    const auto agreeing = std::ranges::count_if(gaps, [gap](RaceTime other) { return agree(other, gap); });
    if (agreeing > 1 && 2 * agreeing > std::ssize(gaps))
        return gap;
    return agree(gap, RaceTime()) ? std::optional(RaceTime()) : std::nullopt;
}

/// When the race has seen the rider, as far as it agrees.
std::optional<RaceTime> seenHere(const Sighting& their, const LapPasses& passes)
{
    for (const DadesPas& pass : passes)
        if (const auto seen = pass.Dorsal == their.dorsal ? seenAt(pass) : std::nullopt;
            seen && agree(*seen, *their.given))
            return seen;
    return {};
}

}

std::optional<RaceTime> fitToClock(std::vector<Sighting>& theirs, const LapPasses& passes, RaceTime lap)
{
    const auto gap = gapBetween(theirs, passes, lap);
    std::vector<Sighting*> inOrder; // who was missed there too stands behind all others
    for (Sighting& their : theirs)
        if (their.given) {
            *their.given += gap.value_or(RaceTime());
            inOrder.push_back(&their);
        }
    std::ranges::stable_sort(inOrder, {}, &Sighting::given);

    // Both clocks read whole seconds: who came first must not change by one.
    std::vector<Sighting*> missed; // since the last one who was seen here
    std::optional<RaceTime> last;
    for (Sighting* their : inOrder) {
        const auto seen = seenHere(*their, passes);
        if (!seen) {
            missed.push_back(their);
            continue;
        }
        if (last && *last <= *seen)
            for (Sighting* between : missed)
                between->given = std::clamp(*between->given, *last, *seen);
        missed.clear();
        last = seen;
    }
    return gap;
}

}
