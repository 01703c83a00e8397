#include "mtb/classification/takings.h"

#include "mtb/passes/pass_registration.h"
#include "mtb/race/lap_shares.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

namespace mtb {

using common::RaceTime;

namespace {

constexpr size_t mostLegs = 9; ///< of more there are too many ways to lack some
constexpr size_t mostTooMany = 3; ///< passes; whoever is home may be read again and again
constexpr double clearly = 0.25; ///< by which one reading of the passes is less strange than another
constexpr double noMatter = 2 * 60'000; ///< by which anybody may be quicker or slower on a leg
constexpr double longStay = 15 * 60'000; ///< in a transition area: hardly anybody walks about there so long

struct Triathlete {
    int dorsal;
    RaceTime start;
    bool hasChip;
};
using Triathletes = std::vector<Triathlete>;

/// Riders of a group who have the same legs.
struct Group {
    int legs;
    Triathletes riders;
};

std::vector<Group> groupsOf(const std::vector<Rider>& riders, const TimedRace& timed)
{
    std::map<std::pair<int, int>, Triathletes> byLegs;
    QSet<int> bibs;
    for (const Rider& rider : riders)
        if (!bibs.contains(rider.dorsal)) { // a team shares one
            bibs.insert(rider.dorsal);
            byLegs[{timed.groupOf(rider), timed.lapsDue(rider)}].push_back(
                {rider.dorsal, offsetOf(rider), !rider.nTransponder.isEmpty()});
        }
    std::vector<Group> groups;
    for (auto& [group, members] : byLegs)
        groups.push_back({group.second, std::move(members)});
    return groups;
}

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
/// when there are too many. Whoever has more passes than legs does not count, unless most have: they have fetched their
/// bicycles, and the first passes are the legs.
std::vector<double> usualEnds(const LapsByBib& byBib, const Triathletes& riders, int legs, int fewest)
{
    if (legs < 1 || legs > int(mostLegs))
        return {};
    std::vector<std::vector<double>> takenByRiders;
    for (const Triathlete& rider : riders)
        if (auto taken = timesBetween(byBib.value(rider.dorsal), rider.start); int(taken.size()) >= fewest)
            takenByRiders.push_back(std::move(taken));
    const auto hasAll = [&](const std::vector<double>& taken) { return int(taken.size()) >= legs; };
    const auto hasMore = [&](const std::vector<double>& taken) { return int(taken.size()) > legs; };
    if (2 * std::ranges::count_if(takenByRiders, hasMore) <= std::ranges::count_if(takenByRiders, hasAll))
        std::erase_if(takenByRiders, hasMore);
    std::vector<std::vector<double>> takenByAll(static_cast<size_t>(legs));
    for (const std::vector<double>& taken : takenByRiders)
        for (size_t leg = 0; leg < std::min(taken.size(), takenByAll.size()); ++leg)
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
std::vector<double> endsAhead(const LapsByBib& byBib, const Triathletes& group, const std::vector<double>& endsOfAll)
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

/// Of two groups in which somebody has all legs: they need about as much time. The kilometres tell nothing: those of a
/// triathlon may be those of its legs.
bool haveSameDistance(const std::vector<double>& ends, const std::vector<double>& endsOfOther)
{
    return !ends.empty() && ends.size() == endsOfOther.size()
        && std::abs(std::log(ends.back() / endsOfOther.back())) <= std::log(double(shares::sameDistance));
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
    if (missed > 0 && pace < std::log(double(shares::fastestTriathlete)))
        return std::numeric_limits<double>::infinity();
    double strange = std::abs(pace) / 2 + missed / 10, begin = 0;
    for (size_t pass = 0; pass < taken.size(); ++pass) {
        const double end = ends[size_t(legs[pass] - 1)];
        strange += std::abs(std::log(taken[pass] / (end - begin)) - pace);
        begin = end;
    }
    return strange;
}

/// If all legs were ended with them.
double strangeness(const std::vector<double>& taken, const std::vector<double>& ends)
{
    std::vector<int> legs(taken.size());
    std::iota(legs.begin(), legs.end(), 1);
    return strangeness(taken, legs, ends);
}

struct Legs {
    std::vector<int> legs = {};
    double strange = std::numeric_limits<double>::max();
};

/// Those that were ended with the passes, of which there are fewer; nothing when none are possible.
template <class Condition>
Legs likeliestLegs(const std::vector<double>& taken, const std::vector<double>& ends, const Condition& arePossible)
{
    Legs likeliest;
    std::vector<bool> isEnded(ends.size());
    std::fill_n(isEnded.begin(), taken.size(), true);
    do {
        std::vector<int> legs;
        for (size_t leg = 0; leg < isEnded.size(); ++leg)
            if (isEnded[leg])
                legs.push_back(int(leg) + 1);
        if (const double strange = strangeness(taken, legs, ends); strange < likeliest.strange && arePossible(legs))
            likeliest = {std::move(legs), strange};
    } while (std::prev_permutation(isEnded.begin(), isEnded.end()));
    return likeliest;
}

/// If a rider has ended these legs, none of them took him too long, nor has the rest so far.
bool mayBeOnHisWay(const std::vector<double>& taken, const std::vector<int>& legs, const std::vector<double>& ends,
    double sinceLastPass)
{
    constexpr double slow(shares::slowLeg);
    double begin = 0;
    for (size_t pass = 0; pass < taken.size(); ++pass) {
        const double end = ends[size_t(legs[pass] - 1)];
        if (taken[pass] > std::max(slow * (end - begin), end - begin + noMatter))
            return false;
        begin = end;
    }
    return sinceLastPass < slow * (ends.back() - begin);
}

/// Those that a rider has ended who may still be on his way; nothing for any other.
std::vector<int> legsOnTheWay(const std::vector<double>& taken, const std::vector<double>& ends, RaceTime sinceLastPass)
{
    const double since = double(std::max(sinceLastPass, RaceTime()).thousandths());
    return likeliestLegs(taken, ends, [&](const std::vector<int>& legs) {
        return mayBeOnHisWay(taken, legs, ends, since);
    }).legs;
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

/// He was home already.
bool endsSoonAfterPass(const std::vector<double>& taken)
{
    return taken.back() < double(shares::lastLeg) * std::accumulate(taken.begin(), taken.end(), 0.);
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
    std::vector<bool> endsLeg(std::min(taken.size(), ends.size() + mostTooMany));
    std::fill_n(endsLeg.begin(), ends.size(), true);
    std::vector<Choice> choices;
    do {
        const std::vector<double> ofLegs = takenForLegs(taken, endsLeg);
        if (choices.empty() || !endsSoonAfterPass(ofLegs)) {
            choices.push_back({endsLeg, strangeness(ofLegs, ends)});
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

double usualTime(const std::vector<double>& ends, size_t leg)
{
    return ends[leg] - (leg > 0 ? ends[leg - 1] : 0);
}

bool isChange(const std::vector<double>& ends, size_t leg)
{
    return usualTime(ends, leg) < double(shares::change) * ends.back();
}

/// Perhaps he lacks it, as he has given up, and was read or typed once too often. Where that wins him less than two
/// minutes it tells nothing, nor does a change of shoes: some need a third of the usual time.
bool hasLegTooQuick(const std::vector<double>& ofLegs, const std::vector<double>& ends)
{
    for (size_t leg = 0; leg < ends.size(); ++leg)
        if (const double usual = usualTime(ends, leg);
            !isChange(ends, leg) && ofLegs[leg] < std::min(double(shares::leg) * usual, usual - noMatter))
            return true;
    return false;
}

bool hasOtherFinish(const Choice& chosen, const std::vector<Choice>& choices)
{
    return std::ranges::any_of(choices, [&](const Choice& other) {
        return other.finish() != chosen.finish() && other.strange < chosen.strange + clearly;
    });
}

/// Whoever has more passes than legs was typed twice, or for another, or has walked over the mat once more, mostly when
/// he was home. Those that ended no leg go, as the times of the others tell who have one pass for each. Where these
/// don't tell it clearly, his first passes are the legs.
void dropPassesTooMany(LapsByBib& byBib, const Group& group, bool areReadByChip)
{
    const bool hasOneForEachLeg = std::ranges::any_of(
        group.riders, [&](const Triathlete& rider) { return int(byBib.value(rider.dorsal).size()) == group.legs; });
    const std::vector<double> ends = usualEnds(byBib, group.riders, group.legs, hasOneForEachLeg ? group.legs : 1);
    for (const Triathlete& rider : group.riders) {
        const auto ridden = byBib.find(rider.dorsal);
        if (ends.empty() || ridden == byBib.end() || ridden->size() < ends.size())
            continue;
        const std::vector<double> taken = timesBetween(*ridden, rider.start);
        if (taken.empty())
            continue;
        const std::vector<Choice> choices = choicesOfPasses(taken, ends, areReadByChip || rider.hasChip);
        const Choice& chosen = chosenOf(choices);
        RiddenLaps ended;
        for (size_t pass = 0; pass < chosen.endsLeg.size(); ++pass)
            if (chosen.endsLeg[pass])
                ended.push_back((*ridden)[pass]);
        ended.back().isDoubtful
            = hasOtherFinish(chosen, choices) || hasLegTooQuick(takenForLegs(taken, chosen.endsLeg), ends);
        *ridden = std::move(ended);
    }
}

/// Whoever lacks a leg is still on his way, or has given up, perhaps long after the winner came in, or has finished and
/// was missed on the way. The times of those who have the same distance tell which legs he has ended. Returns the bibs
/// of those who may still be on their way.
QSet<int> tellEndedLegs(LapsByBib& byBib, const std::vector<Group>& groups, std::optional<RaceTime> now)
{
    const bool isUnderWay = now && !isOfAnotherDay(*now, byBib);
    QSet<int> onTheWay;
    Group all;
    std::vector<std::vector<double>> endsOfGroups;
    for (const Group& group : groups) {
        endsOfGroups.push_back(usualEnds(byBib, group.riders, group.legs, group.legs));
        all.riders.insert(all.riders.end(), group.riders.begin(), group.riders.end());
        all.legs = std::max(all.legs, group.legs);
    }
    const std::vector<double> endsOfAll = usualEnds(byBib, all.riders, all.legs, all.legs);
    for (size_t group = 0; group < groups.size(); ++group) {
        Triathletes alike;
        for (size_t other = 0; other < groups.size(); ++other)
            if (haveSameDistance(endsOfGroups[group], endsOfGroups[other]))
                alike.insert(alike.end(), groups[other].riders.begin(), groups[other].riders.end());
        const auto& [legs, riders] = groups[group];
        const std::vector<double> ends = alike.empty() ? endsOfAll : usualEnds(byBib, alike, legs, legs);
        // At first only the fastest have all legs, and beside them everybody seems slow.
        const std::vector<double> endsSoFar
            = alike.empty() ? endsAhead(byBib, riders, endsOfAll) : usualEnds(byBib, alike, legs, 1);
        for (const Triathlete& rider : riders) {
            const auto ridden = byBib.find(rider.dorsal);
            if (ridden == byBib.end() || ridden->size() >= ends.size())
                continue;
            const std::vector<double> taken = timesBetween(*ridden, rider.start);
            if (taken.empty())
                continue;
            std::vector<int> ended;
            if (isUnderWay)
                ended = legsOnTheWay(taken, endsSoFar, *now - *ridden->back().seen);
            if (!ended.empty()) {
                onTheWay.insert(rider.dorsal);
            } else {
                const auto mayBeHome = [&](const std::vector<int>& which) { return which.back() == legs; };
                const auto mayBeOut = [&](const std::vector<int>& which) { return which.back() < legs; };
                const Legs home = likeliestLegs(taken, ends, mayBeHome), out = likeliestLegs(taken, ends, mayBeOut);
                ended = (home.strange < out.strange ? home : out).legs;
                ridden->back().isDoubtful = !ended.empty() && std::abs(home.strange - out.strange) < 2 * clearly;
            }
            for (size_t pass = 0; pass < ended.size(); ++pass)
                (*ridden)[pass].lap = ended[pass];
        }
    }
    return onTheWay;
}

/// Without those that are repeated and too near to the one before.
template <class Condition>
RiddenLaps passesApart(const RiddenLaps& passes, const Condition& isTooNear)
{
    RiddenLaps apart;
    for (const RiddenLap& pass : passes)
        if (apart.empty() || pass.pass->counts() || !isTooNear(pass.seen, *apart.back().pass))
            apart.push_back(pass);
    return apart;
}

/// Where the mat also reads who leaves the transition area, each stay there is one, too, until all are told.
int legsWithStays(int legs)
{
    return legs < int(mostLegs) ? 2 * legs - 1 : legs;
}

/// Each second leg is shorter than those beside it.
bool haveStays(const std::vector<double>& ends)
{
    for (size_t leg = 1; leg + 1 < ends.size(); leg += 2)
        if (usualTime(ends, leg) >= std::min(usualTime(ends, leg - 1), usualTime(ends, leg + 1)))
            return false;
    return true;
}

/// Whether the mat does: most riders who may be home have more passes than legs, and of most of them those that are too
/// many are short stays that come as regularly as the others. Whoever is home walks over it at any time, and may fetch
/// his bicycle.
bool readsWhoeverLeaves(const LapsByBib& passes, const std::vector<Group>& groups)
{
    int home = 0, more = 0, regular = 0, irregular = 0;
    for (const auto& [legs, riders] : groups) {
        const int all = legsWithStays(legs);
        int moreOfGroup = 0;
        LapsByBib withStays;
        for (const Triathlete& rider : riders) {
            const RiddenLaps ridden = passes.value(rider.dorsal);
            home += int(ridden.size()) >= legs;
            moreOfGroup += int(ridden.size()) > legs;
            if (int(ridden.size()) >= all)
                withStays[rider.dorsal] = {ridden.begin(), ridden.begin() + all};
        }
        more += moreOfGroup;
        // Whoever lacks one is on the run, where most are before the first is home.
        const bool haveStaysSoFar = haveStays(usualEnds(passes, riders, legs, legs));
        (haveStaysSoFar ? regular : irregular) += moreOfGroup - int(withStays.size());
        const std::vector<double> ends = usualEnds(withStays, riders, all, all);
        for (const Triathlete& rider : riders)
            if (const auto taken = timesBetween(withStays.value(rider.dorsal), rider.start);
                !taken.empty() && !ends.empty()) {
                const double strange
                    = strangeness(taken, ends) - strangeness({taken.begin(), taken.begin() + legs}, ends);
                ++(strange < clearly * (all - legs) && haveStays(ends) ? regular : irregular);
            }
    }
    return 2 * more > home && regular > irregular;
}

/// Stays in the transition area are no legs any more.
void dropStays(RiddenLaps& ridden)
{
    std::erase_if(ridden, [](const RiddenLap& leg) { return leg.lap % 2 == 0; });
    for (RiddenLap& leg : ridden)
        leg.lap = (leg.lap + 1) / 2;
}

int firstHome(const LapsByBib& byBib, const Group& group)
{
    int first = std::numeric_limits<int>::max();
    for (const Triathlete& rider : group.riders)
        if (const auto ridden = byBib.constFind(rider.dorsal);
            ridden != byBib.cend() && ridden->back().lap >= group.legs)
            first = std::min(first, ridden->back().order);
    return first;
}

/// Works out the takings of all riders from their passes.
class Takings {
public:
    Takings(
        const LapsByBib& passes, const std::vector<Rider>& riders, const TimedRace& timed, const ShortestLap& shortest)
        : passes_(passes)
        , shortest_(shortest)
        , groups_(groupsOf(riders, timed))
        , legs_(groups_)
    {
        const LapOptions& options = shortest.options();
        // Without times, or a shortest lap, they were copied from paper.
        areTimed_ = !options.withoutTimes && (!options.singleEntry || options.tempsMinimVolta > RaceTime());
        for (const auto& [dorsal, all] : passes.asKeyValueRange())
            byBib_[dorsal] = passesApart(all, isOnMatSince);
        areStaysTimed_ = areTimed_ && !timed.timesChanges() && readsWhoeverLeaves(byBib_, groups_);
    }

    LapsByBib told(std::optional<RaceTime> now)
    {
        for (Group& group : legs_) {
            if (areStaysTimed_)
                group.legs = legsWithStays(group.legs);
            keepOnePassForEachLeg(group);
        }
        for (RiddenLaps& ridden : byBib_)
            for (size_t leg = 0; leg < ridden.size(); ++leg)
                ridden[leg].lap = int(leg) + 1;
        const QSet<int> onTheWay = tellEndedLegs(byBib_, legs_, now);
        for (size_t group = 0; group < groups_.size(); ++group)
            tellWhoIsHome(legs_[group], groups_[group].legs, onTheWay);
        byBib_.removeIf([](const auto& ridden) { return ridden->empty(); });
        return std::move(byBib_);
    }

private:
    /// Of whoever has more.
    void keepOnePassForEachLeg(const Group& group)
    {
        const auto isTooNear
            = [this](std::optional<RaceTime> time, const DadesPas& last) { return isTooSoon(shortest_, time, last); };
        const auto withPasses = [&](const auto& change) {
            for (const Triathlete& rider : group.riders)
                if (const auto ridden = byBib_.find(rider.dorsal); ridden != byBib_.end())
                    change(*ridden);
        };
        if (!areStaysTimed_)
            withPasses([&](RiddenLaps& ridden) {
                if (int(ridden.size()) > std::min(group.legs, int(mostLegs)))
                    ridden = passesApart(ridden, isTooNear);
            });
        if (areTimed_)
            dropPassesTooMany(byBib_, group, shortest_.options().source != 0);
        withPasses([&](RiddenLaps& ridden) {
            // Nobody ends his last leg so fast, and its list was not open yet: he is still on his way.
            if (!areStaysTimed_ && ridden.size() > 1 && ridden.back().isDoubtful && !ridden.back().pass->counts())
                ridden.pop_back();
            if (int(ridden.size()) > group.legs)
                ridden.resize(size_t(group.legs));
        });
    }

    /// Whoever lacks a taking is named if he has passed since the first of his group came home: he may be home too.
    void tellWhoIsHome(const Group& group, int takings, const QSet<int>& onTheWay)
    {
        const int first = firstHome(byBib_, group);
        for (const Triathlete& rider : group.riders) {
            const auto ridden = byBib_.find(rider.dorsal);
            if (ridden == byBib_.end())
                continue;
            const RiddenLap last = ridden->back();
            if (takings < group.legs)
                dropStays(*ridden);
            if (ridden->empty())
                continue;
            const bool lacksTaking = int(ridden->size()) < takings;
            ridden->back().isFinish = ridden->back().mayBeFinish = last.lap >= group.legs;
            ridden->back().isDoubtful = last.isDoubtful && !lacksTaking;
            ridden->back().lacksTaking
                = lacksTaking && passes_[rider.dorsal].back().order >= first && !onTheWay.contains(rider.dorsal);
        }
    }

    const LapsByBib& passes_;
    const ShortestLap& shortest_;
    const std::vector<Group> groups_;
    std::vector<Group> legs_; ///< of the same groups, with the stays in the transition area if these are timed
    LapsByBib byBib_;
    bool areTimed_ = false;
    bool areStaysTimed_ = false;
};

}

LapsByBib takingsAmong(const LapsByBib& passes, const std::vector<Rider>& riders, const TimedRace& timed,
    const ShortestLap& shortest, std::optional<RaceTime> now)
{
    return Takings(passes, riders, timed, shortest).told(now);
}

}
