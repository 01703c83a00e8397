#include "mtb/timekeepers/other_clock.h"

namespace mtb {

using common::RaceTime;

namespace {

/// Two people who see the same rider cross the line agree so far.
constexpr RaceTime asSeenByTwo = RaceTime::ofSeconds(2);

int countWithin(const std::vector<RaceTime>& sorted, RaceTime from, RaceTime to)
{
    return int(std::ranges::upper_bound(sorted, to) - std::ranges::lower_bound(sorted, from));
}

/// When the race has seen the rider, as far as it agrees.
std::optional<RaceTime> seenHere(const Sighting& their, const LapPasses& passes, RaceTime gap = {})
{
    for (const DadesPas& pass : passes)
        if (const auto seen = pass.Dorsal == their.dorsal ? seenAt(pass) : std::nullopt;
            seen && (*seen - gap - *their.given).magnitude() <= asSeenByTwo)
            return seen;
    return {};
}

}

/// Most riders have the same difference to one of their passes. That to the next lap of a pack may be the same for all
/// of them, too, so the least one counts.
std::optional<RaceTime> gapBetween(
    const std::vector<Sighting>& theirs, const LapPasses& passes, const IsMissedLap& isMissedLap)
{
    std::vector<RaceTime> gaps;
    int seenByBoth = 0;
    int telling = 0; // lines of them that were seen here too, by whatever clock
    for (const Sighting& their : theirs) {
        std::vector<RaceTime> own;
        for (const DadesPas& pass : passes)
            if (pass.Dorsal == their.dorsal && their.given && seenAt(pass))
                own.push_back(*seenAt(pass) - *their.given);
        if (own.empty())
            continue;
        ++seenByBoth;
        if (isMissedLap(their))
            continue;
        ++telling;
        std::ranges::copy(own, std::back_inserter(gaps));
    }
    std::ranges::sort(gaps);
    std::optional<RaceTime> least;
    for (const RaceTime gap : gaps)
        if (const int agreeing = countWithin(gaps, gap - asSeenByTwo, gap + asSeenByTwo);
            agreeing > 1 && 2 * agreeing > telling && (!least || gap.magnitude() < least->magnitude()))
            least = gap;
    if (least) { // it lies at the edge of those that agree
        constexpr RaceTime around = asSeenByTwo + asSeenByTwo;
        const auto first = std::ranges::lower_bound(gaps, *least - around);
        const RaceTime gap = first[(countWithin(gaps, *least - around, *least + around) - 1) / 2];
        return gap.magnitude() < RaceTime::ofSeconds(1) ? RaceTime() : gap;
    }
    const bool mayBeEqual = 2 * countWithin(gaps, RaceTime() - asSeenByTwo, asSeenByTwo) >= telling;
    const bool isOfOtherLap = 2 * telling <= seenByBoth;
    return mayBeEqual || isOfOtherLap ? std::optional(RaceTime()) : std::nullopt;
}

int countConfirming(RaceTime gap, const std::vector<Sighting>& theirs, const LapPasses& passes)
{
    return int(std::ranges::count_if(
        theirs, [&](const Sighting& their) { return their.given && seenHere(their, passes, gap); }));
}

void fitToClock(std::vector<Sighting>& theirs, RaceTime gap, const LapPasses& passes)
{
    std::vector<Sighting*> inOrder; // who was missed there too stands behind all others
    for (Sighting& their : theirs)
        if (their.given) {
            *their.given += gap;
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
}

Unconfirmed firstUnconfirmed(const std::vector<Sighting>& theirs, const LapPasses& passes)
{
    std::optional<Sighting> unseen;
    for (const Sighting& their : theirs) {
        if (!their.given || seenHere(their, passes))
            continue;
        Unconfirmed found{their, {}};
        for (const DadesPas& pass : passes)
            if (pass.Dorsal == their.dorsal && seenAt(pass))
                found.seenHere.push_back(*seenAt(pass));
        if (!found.seenHere.empty())
            return found;
        unseen = unseen.value_or(their);
    }
    return {unseen.value_or(Sighting()), {}};
}

}
