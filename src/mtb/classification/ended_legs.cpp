#include "mtb/classification/ended_legs.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

namespace mtb {

using common::RaceTime;

namespace {

constexpr size_t mostLegs = 9; ///< of more there are too many ways to lack some
constexpr size_t mostTooMany = 3; ///< passes; whoever is home may be read again and again
constexpr double clearly = 0.25; ///< by which some passes are less strange than others
constexpr double slow = 1.4; ///< times the usual: hardly anybody needs longer for a leg
constexpr double otherDistance = 1.15; ///< times the usual: no group is so much slower over the same one
constexpr double longStay = 15 * 60'000; ///< in a transition area: hardly anybody walks about there so long

using Riders = std::vector<const Rider*>;

/// From the start to the first pass, and from each to the next; nothing when one of them has no time.
std::vector<double> timesBetween(const RiddenLaps& ridden, RaceTime start)
{
    std::vector<double> taken;
    for (const RiddenLap& leg : ridden) {
        if (!leg.seen)
            return {};
        taken.push_back(double(std::max((*leg.seen - start).thousandths(), qint64(1))));
        start = *leg.seen;
    }
    return taken;
}

/// When each leg usually ends, by the riders who have ended so many at least; nothing as long as nobody has all, or
/// when there are too many.
std::vector<double> usualEnds(const LapsByBib& byBib, const Riders& riders, int legs, int fewest)
{
    if (legs < 1 || legs > int(mostLegs))
        return {};
    std::vector<std::vector<double>> takenByAll(static_cast<size_t>(legs));
    for (const Rider* rider : riders)
        if (const auto taken = timesBetween(byBib.value(rider->dorsal), offsetOf(*rider));
            int(taken.size()) >= fewest && int(taken.size()) <= legs)
            for (size_t leg = 0; leg < taken.size(); ++leg)
                takenByAll[leg].push_back(taken[leg]);
    if (takenByAll.back().empty())
        return {};
    std::vector<double> ends;
    for (std::vector<double>& taken : takenByAll) {
        const auto middle = taken.begin() + std::ssize(taken) / 2;
        std::ranges::nth_element(taken, middle);
        ends.push_back(*middle + (ends.empty() ? 0 : ends.back()));
    }
    return ends;
}

/// When each leg usually ends for a group in which nobody has all yet: those to come in proportion to everybody's.
std::vector<double> endsAhead(const LapsByBib& byBib, const Riders& group, const std::vector<double>& endsOfAll)
{
    std::vector<double> ends;
    for (size_t legs = endsOfAll.size(); legs > 1 && ends.empty();)
        ends = usualEnds(byBib, group, int(--legs), 1);
    if (ends.empty())
        return endsOfAll;
    const double pace = ends.back() / endsOfAll[ends.size() - 1];
    for (size_t leg = ends.size(); leg < endsOfAll.size(); ++leg)
        ends.push_back(pace * endsOfAll[leg]);
    return ends;
}

/// By their group and how many legs they have.
std::map<std::pair<int, int>, Riders> ridersByGroup(const std::vector<Rider>& riders, const TimedRace& timed)
{
    std::map<std::pair<int, int>, Riders> groups;
    for (const Rider& rider : riders)
        groups[{timed.groupOf(rider), timed.lapsDue(rider)}].push_back(&rider);
    return groups;
}

/// Of two groups in which somebody has all legs: they need about as much time. The kilometres tell nothing: those of a
/// triathlon may be those of its legs.
bool haveSameDistance(const std::vector<double>& ends, const std::vector<double>& endsOfOther)
{
    return !ends.empty() && ends.size() == endsOfOther.size()
        && std::abs(std::log(ends.back() / endsOfOther.back())) <= std::log(otherDistance);
}

/// How far the times are from the usual ones if these legs were ended with the passes. Who is slow is so on all legs,
/// and few passes are missed.
double strangeness(const std::vector<double>& taken, const std::vector<int>& legs, const std::vector<double>& ends)
{
    double whole = 0;
    for (const double each : taken)
        whole += each;
    const double pace = std::log(whole / ends[size_t(legs.back() - 1)]);
    const double missed = double(legs.back()) - double(legs.size());
    if (missed > 0 && pace < std::log(0.6)) // nobody is so fast: a bib was typed wrong
        return std::numeric_limits<double>::infinity();
    double strange = std::abs(pace) / 2 + missed / 10, begin = 0;
    for (size_t pass = 0; pass < taken.size(); ++pass) {
        const double end = ends[size_t(legs[pass] - 1)];
        strange += std::abs(std::log(taken[pass] / (end - begin)) - pace);
        begin = end;
    }
    return strange;
}

/// Those that were ended with the passes, of which there are fewer; nothing when none are possible.
template <class Condition>
std::vector<int> likeliestLegs(
    const std::vector<double>& taken, const std::vector<double>& ends, const Condition& arePossible)
{
    std::vector<int> likeliest;
    double least = std::numeric_limits<double>::max();
    std::vector<bool> isEnded(ends.size());
    std::fill_n(isEnded.begin(), taken.size(), true);
    do {
        std::vector<int> legs;
        for (size_t leg = 0; leg < isEnded.size(); ++leg)
            if (isEnded[leg])
                legs.push_back(int(leg) + 1);
        if (const double strange = strangeness(taken, legs, ends); strange < least && arePossible(legs)) {
            least = strange;
            likeliest = std::move(legs);
        }
    } while (std::prev_permutation(isEnded.begin(), isEnded.end()));
    return likeliest;
}

/// If a rider has ended these legs, none of them took him too long, nor has the rest so far.
bool mayBeOnHisWay(const std::vector<double>& taken, const std::vector<int>& legs, const std::vector<double>& ends,
    double sinceLastPass)
{
    double begin = 0;
    for (size_t pass = 0; pass < taken.size(); ++pass) {
        const double end = ends[size_t(legs[pass] - 1)];
        if (taken[pass] > slow * (end - begin))
            return false;
        begin = end;
    }
    return sinceLastPass < slow * (ends.back() - begin);
}

/// Those that a rider has ended who may still be on his way; nothing for any other.
std::vector<int> legsOnTheWay(const RiddenLaps& ridden, RaceTime start, const std::vector<double>& ends, RaceTime now)
{
    const std::vector<double> taken = timesBetween(ridden, start);
    if (taken.empty())
        return {};
    const double sinceLastPass = double(std::max(now - *ridden.back().seen, RaceTime()).thousandths());
    return likeliestLegs(
        taken, ends, [&](const std::vector<int>& legs) { return mayBeOnHisWay(taken, legs, ends, sinceLastPass); });
}

/// For each leg, if these passes have ended them.
std::vector<double> takenForLegs(const std::vector<double>& taken, const std::vector<bool>& endsLeg)
{
    std::vector<double> ofLegs;
    double since = 0;
    for (size_t pass = 0; pass < endsLeg.size(); ++pass) {
        since += taken[pass];
        if (endsLeg[pass])
            ofLegs.push_back(std::exchange(since, 0));
    }
    return ofLegs;
}

/// He was home already: nobody runs the last leg in a tenth of his time.
bool endsSoonAfterPass(const std::vector<double>& taken)
{
    return 10 * taken.back() < std::accumulate(taken.begin(), taken.end(), 0.);
}

/// Passes of which as many as there are legs have ended one.
struct Choice {
    std::vector<bool> endsLeg; ///< the last one is the finish
    double strange;

    size_t finish() const
    {
        return size_t(std::find(endsLeg.rbegin(), endsLeg.rend(), true).base() - endsLeg.begin()) - 1;
    }
};

/// How long before each pass that ended no leg on his way he was read already.
double stayedOnTheWay(const std::vector<double>& taken, const Choice& choice)
{
    double stayed = 0;
    for (size_t pass = 0; pass < choice.finish(); ++pass)
        if (!choice.endsLeg[pass])
            stayed += taken[pass];
    return stayed;
}

/// The first passes, then each other choice that is possible. A bib is typed for another at any time. A chip is read
/// once too often soon after a leg, or when its rider is home.
std::vector<Choice> choicesOfPasses(
    const std::vector<double>& taken, const std::vector<double>& ends, bool areReadByChip)
{
    std::vector<int> legs(ends.size());
    std::iota(legs.begin(), legs.end(), 1);
    std::vector<bool> endsLeg(std::min(taken.size(), ends.size() + mostTooMany));
    std::fill_n(endsLeg.begin(), ends.size(), true);
    std::vector<Choice> choices;
    do {
        const std::vector<double> ofLegs = takenForLegs(taken, endsLeg);
        if (choices.empty() || !endsSoonAfterPass(ofLegs)) {
            choices.push_back({endsLeg, strangeness(ofLegs, legs, ends)});
            if (areReadByChip)
                choices.back().strange += stayedOnTheWay(taken, choices.back()) / longStay;
        }
    } while (std::prev_permutation(endsLeg.begin(), endsLeg.end()));
    return choices;
}

/// The first passes, unless others are clearly likelier.
const Choice& chosenOf(const std::vector<Choice>& choices)
{
    const Choice& likeliest = *std::ranges::min_element(choices, {}, &Choice::strange);
    return likeliest.strange < choices.front().strange - clearly ? likeliest : choices.front();
}

/// Perhaps he lacks it, as he has given up, and was read or typed once too often. A change of shoes tells nothing: some
/// need a third of the usual time.
bool hasLegTooQuick(const std::vector<double>& ofLegs, const std::vector<double>& ends)
{
    double begin = 0;
    for (size_t leg = 0; leg < ends.size(); begin = ends[leg++]) {
        const double usual = ends[leg] - begin;
        const bool isChange = 10 * usual < ends.back();
        if (!isChange && isTooQuickForLeg(RaceTime(qint64(ofLegs[leg])), RaceTime(qint64(usual))))
            return true;
    }
    return false;
}

bool hasOtherFinish(const Choice& chosen, const std::vector<Choice>& choices)
{
    return std::ranges::any_of(choices, [&](const Choice& other) {
        return other.finish() != chosen.finish() && other.strange < chosen.strange + clearly;
    });
}

}

std::vector<int> endedLegs(const RiddenLaps& ridden, RaceTime start, const std::vector<double>& ends)
{
    const std::vector<double> taken = timesBetween(ridden, start);
    const bool canBeTold = !taken.empty() && taken.size() <= ends.size() && ends.size() <= mostLegs;
    const auto anyLegs = [](const std::vector<int>&) { return true; };
    return canBeTold ? likeliestLegs(taken, ends, anyLegs) : std::vector<int>();
}

bool isTooQuickForLeg(RaceTime taken, RaceTime usual)
{
    constexpr RaceTime longestHurry = RaceTime::ofSeconds(120);
    return taken + std::max(taken, longestHurry) < usual;
}

PassesTooMany PassesTooMany::among(
    const LapsByBib& passes, const std::vector<Rider>& riders, const TimedRace& timed, const LapOptions& options)
{
    PassesTooMany tooMany;
    for (const auto& [group, members] : ridersByGroup(riders, timed)) {
        const int legs = group.second;
        const std::vector<double> ends = usualEnds(passes, members, legs, legs);
        for (const Rider* rider : members) {
            const RiddenLaps ridden = passes.value(rider->dorsal);
            const std::vector<double> taken = timesBetween(ridden, offsetOf(*rider));
            if (ends.empty() || taken.size() < ends.size())
                continue;
            // Once the reader is gone the source may be the keyboard again, and on another computer it always was.
            const bool isReadByChip = options.source != 0 || !rider->nTransponder.isEmpty();
            const std::vector<Choice> choices = choicesOfPasses(taken, ends, isReadByChip);
            const Choice& chosen = chosenOf(choices);
            for (size_t pass = 0; pass < chosen.finish(); ++pass)
                if (!chosen.endsLeg[pass])
                    tooMany.endingNoLeg.insert(ridden[pass].pass);
            if (hasOtherFinish(chosen, choices) || hasLegTooQuick(takenForLegs(taken, chosen.endsLeg), ends))
                tooMany.doubtfulFinishes.insert(ridden[chosen.finish()].pass);
        }
    }
    return tooMany;
}

void tellEndedLegs(
    LapsByBib& byBib, const std::vector<Rider>& riders, const TimedRace& timed, std::optional<RaceTime> now)
{
    const bool isUnderWay = now && !isOfAnotherDay(*now, byBib);
    const auto groups = ridersByGroup(riders, timed);
    std::map<std::pair<int, int>, std::vector<double>> endsOfGroups;
    Riders all;
    for (const auto& [group, members] : groups) {
        endsOfGroups[group] = usualEnds(byBib, members, group.second, group.second);
        all.insert(all.end(), members.begin(), members.end());
    }
    const std::vector<double> endsOfAll = usualEnds(byBib, all, timed.laps, timed.laps);
    for (const auto& [group, members] : groups) {
        Riders alike;
        for (const auto& [other, others] : groups)
            if (haveSameDistance(endsOfGroups[group], endsOfGroups[other]))
                alike.insert(alike.end(), others.begin(), others.end());
        const int legs = group.second;
        const std::vector<double> ends = alike.empty() ? endsOfAll : usualEnds(byBib, alike, legs, legs);
        // At first only the fastest have all legs, and beside them everybody seems slow.
        const std::vector<double> endsSoFar
            = alike.empty() ? endsAhead(byBib, members, endsOfAll) : usualEnds(byBib, alike, legs, 1);
        for (const Rider* rider : members) {
            const auto ridden = byBib.find(rider->dorsal);
            if (ridden == byBib.end() || ridden->size() >= ends.size())
                continue;
            std::vector<int> ended;
            if (isUnderWay)
                ended = legsOnTheWay(*ridden, offsetOf(*rider), endsSoFar, *now);
            if (ended.empty())
                ended = endedLegs(*ridden, offsetOf(*rider), ends);
            if (ended.empty())
                continue;
            for (size_t pass = 0; pass < ended.size(); ++pass)
                (*ridden)[pass].lap = ended[pass];
            ridden->back().isFinish = ended.back() >= legs;
        }
    }
}

}
