#include "mtb/classification/takings.h"

#include "mtb/classification/leg_plans.h"
#include "mtb/passes/pass_times.h"

#include <algorithm>
#include <map>

namespace mtb {

using common::RaceTime;
using legs::Plan, legs::Reader, legs::Reading, legs::Readings, legs::Triathlete;

namespace {

/// Riders of a group who have the same legs.
struct Group {
    size_t legs = 0;
    std::vector<Triathlete> riders = {};
};

/// Without repeated reads of a chip that lies on the mat.
RiddenLaps passesApart(const RiddenLaps& passes)
{
    RiddenLaps apart;
    for (const RiddenLap& pass : passes)
        if (apart.empty() || pass.pass->counts() || !isOnMatSince(pass.seen, *apart.back().pass))
            apart.push_back(pass);
    return apart;
}

RiddenLaps firstPasses(const RiddenLaps& passes, size_t legs)
{
    RiddenLaps ended(passes.begin(), passes.begin() + std::ptrdiff_t(std::min(passes.size(), legs)));
    for (size_t leg = 0; leg < ended.size(); ++leg)
        ended[leg].lap = int(leg) + 1;
    return ended;
}

/// By another reading that is hardly stranger he has come home with another pass, or not at all. `readings` are those
/// by the best plan.
bool mayFinishOtherwise(const Triathlete& rider, const Readings& readings, const std::vector<Plan>& plans)
{
    const size_t finish = likeliest(readings).finish;
    const auto isOtherAsGood = [&](const Readings& others, const Plan& plan) {
        const double clearlyStranger = likeliest(others).strange + legs::rare - strangenessBeside(plans.front(), plan);
        return std::ranges::any_of(
            others, [&](const Reading& other) { return other.finish != finish && other.strange < clearlyStranger; });
    };
    return isOtherAsGood(readings, plans.front()) || std::any_of(plans.begin() + 1, plans.end(), [&](const Plan& plan) {
        return isOtherAsGood(Reader(rider, plan).readings(), plan);
    });
}

/// He seems to be on his way, but may as well have come home with his last pass, and been missed at another.
bool mayBeHome(const Triathlete& rider, const Readings& readings)
{
    return readings[rider.passed.size()].strange < likeliest(readings).strange + legs::rare / 2;
}

/// The finish of one rider may belong to another, who lacks his. He has come home with a later pass then.
bool mayHaveFinishOf(const Triathlete& other, const Triathlete& rider, size_t finish, const Plan& plan)
{
    const double time = rider.start + rider.at(finish) - other.start;
    if (time <= other.passed.back() || other.passed.size() == legs::mostPasses)
        return false;
    Triathlete later = rider, home = other;
    later.passed.erase(later.passed.begin() + std::ptrdiff_t(finish) - 1);
    home.passed.push_back(time);
    const auto strangeness = [&](const Triathlete& one, const Triathlete& two) {
        return likeliest(Reader(one, plan).readings()).strange + likeliest(Reader(two, plan).readings()).strange;
    };
    return strangeness(later, home) + legs::rare < strangeness(rider, other);
}

/// Somebody who is home, or on the last leg. Times are minutes since his start.
struct Runner {
    int dorsal;
    double begin; ///< of that leg
    double until; ///< he came home, or else until now
    bool isHome;
};

/// Most of those who began the last leg clearly ahead of him are still on it. Either he has outrun them, or he has
/// given up or was typed for another. Whom a bunch brings to that leg he outruns easily.
bool isHomeTooSoon(const Runner& rider, const std::vector<Runner>& runners)
{
    const double taken = rider.until - rider.begin;
    const double clearly = taken * legs::Usual::of(taken).spread / 2;
    int home = 1, onTheWay = 0;
    for (const Runner& other : runners)
        if (other.begin + clearly < rider.begin && (other.isHome || other.until >= rider.until))
            ++(other.isHome ? home : onTheWay);
    return rider.isHome && onTheWay > home;
}

struct EndedLegs {
    RiddenLaps legs;
    double beginOfLast = 0; ///< leg, in minutes since his start; 0 where nothing tells
    size_t finish = 0; ///< the pass with which he has come home; 0 if he has not
    bool isOnTheWay = false; ///< perhaps; else he is home or has given up
};

/// Those that he has ended with his passes. Whoever has passed at all has ended one.
EndedLegs endedLegs(const Triathlete& rider, const RiddenLaps& passes, const std::vector<Plan>& plans)
{
    const Reader reader(rider, plans.front());
    const Readings readings = reader.readings();
    const Reading& chosen = likeliest(readings);
    const size_t legs = plans.front().legsOfRace;
    RiddenLaps ended;
    double beginOfLast = 0;
    for (const auto& [pass, leg] : reader.takings(chosen)) {
        ended.push_back(passes[pass - 1]);
        ended.back().lap = int(leg);
        if (leg + 1 == legs)
            beginOfLast = rider.at(pass);
    }
    if (ended.empty())
        ended = firstPasses(passes, 1);
    if (passes.size() >= legs && mayFinishOtherwise(rider, readings, plans))
        ended.back().isDoubtful = true;
    else
        ended.back().lacksTaking
            = ended.size() < legs && (!chosen.isOnTheWay || ended.size() < chosen.leg || mayBeHome(rider, readings));
    return {std::move(ended), beginOfLast, chosen.finish, chosen.isOnTheWay};
}

void tellLegs(const Group& group, const std::vector<Plan>& plans, LapsByBib& byBib)
{
    std::vector<const Triathlete*> lackingFinish;
    std::vector<std::pair<const Triathlete*, size_t>> typedAgain; // at home, with their finishes
    std::vector<Runner> runners;
    std::vector<std::pair<int, int>> untimed; // bibs with their last passes
    int firstHome = std::numeric_limits<int>::max();
    for (const Triathlete& rider : group.riders) {
        RiddenLaps& ridden = byBib[rider.dorsal];
        if (rider.passed.empty() || plans.empty()) {
            untimed.emplace_back(rider.dorsal, ridden.back().order);
            ridden = firstPasses(ridden, group.legs);
        } else {
            EndedLegs ended = endedLegs(rider, ridden, plans);
            ridden = std::move(ended.legs);
            const bool isHome = ended.finish > 0;
            if (isHome && ended.finish < rider.passed.size() && rider.further.atHome >= legs::rare)
                typedAgain.emplace_back(&rider, ended.finish);
            else if (!isHome && !ended.isOnTheWay && !rider.hasWithdrawn)
                lackingFinish.push_back(&rider);
            if (ended.beginOfLast > 0 && (isHome || (ended.isOnTheWay && !rider.hasWithdrawn)))
                runners.push_back(
                    {rider.dorsal, ended.beginOfLast, isHome ? rider.at(ended.finish) : *rider.now, isHome});
        }
        if (ridden.empty())
            continue;
        RiddenLap& last = ridden.back();
        last.isFinish = last.mayBeFinish = last.lap >= int(group.legs);
        if (last.isFinish)
            firstHome = std::min(firstHome, last.order);
    }
    if (firstHome == std::numeric_limits<int>::max())
        for (const Triathlete& rider : group.riders)
            if (RiddenLaps& ridden = byBib[rider.dorsal]; !rider.now && !ridden.empty())
                ridden.back().lacksTaking = false; // all may be on their way
    for (const auto& [dorsal, lastPass] : untimed)
        if (RiddenLaps& ridden = byBib[dorsal]; ridden.size() < group.legs && lastPass >= firstHome)
            ridden.back().lacksTaking = true;
    for (const Runner& rider : runners)
        if (isHomeTooSoon(rider, runners))
            byBib[rider.dorsal].back().isDoubtful = true;
    for (const auto& [rider, finish] : typedAgain)
        if (std::ranges::any_of(lackingFinish,
                [&](const Triathlete* other) { return mayHaveFinishOf(*other, *rider, finish, plans.front()); }))
            byBib[rider->dorsal].back().isDoubtful = true;
}

/// The largest first.
std::vector<Group> groupsOf(const LapsByBib& passes, const RaceSoFar& race, std::optional<RaceTime> now)
{
    const auto& [riders, book, timed, options] = race;
    // Without times, or a shortest lap, they were copied from paper.
    const bool areTimed = !options.withoutTimes && (!options.singleEntry || options.tempsMinimVolta > RaceTime());
    const auto isSeen = [](const RiddenLap& pass) { return pass.seen.has_value(); };
    std::map<std::pair<int, int>, Group> byLegs;
    QSet<int> bibs;
    for (const Rider& rider : riders) {
        const RiddenLaps ridden = passes.value(rider.dorsal);
        if (ridden.empty() || bibs.contains(rider.dorsal)) // a team shares one
            continue;
        bibs.insert(rider.dorsal);
        const auto sinceStart = [&](RaceTime time) { return double((time - offsetOf(rider)).thousandths()) / 60'000; };
        const int due = timed.lapsDue(rider);
        Group& group = byLegs[{timed.groupOf(rider), due}];
        group.legs = size_t(due);
        const bool hasChip = options.source != 0 || !rider.nTransponder.isEmpty();
        Triathlete triathlete{rider.dorsal, hasChip ? legs::ofChip : legs::ofTypedBib,
            double(offsetOf(rider).thousandths()) / 60'000, rider.retirat == racedata::Status::withdrawn};
        if (areTimed && group.legs <= legs::mostLegs && std::ranges::all_of(ridden, isSeen))
            for (size_t pass = 0; pass < std::min({ridden.size(), 2 * group.legs + 1, legs::mostPasses}); ++pass)
                triathlete.passed.push_back(sinceStart(*ridden[pass].seen));
        if (now)
            triathlete.now = sinceStart(*now);
        group.riders.push_back(std::move(triathlete));
    }
    std::vector<Group> groups;
    for (auto& [legs, group] : byLegs)
        groups.push_back(std::move(group));
    std::ranges::stable_sort(groups, std::greater(), [](const Group& group) { return group.riders.size(); });
    return groups;
}

}

LapsByBib takingsAmong(const LapsByBib& passes, const RaceSoFar& race, std::optional<RaceTime> now)
{
    LapsByBib byBib;
    for (const auto& [dorsal, all] : passes.asKeyValueRange())
        byBib[dorsal] = firstPasses(passesApart(all), all.size());
    if (now && isOfAnotherDay(*now, passes))
        now.reset();
    std::map<size_t, std::vector<Plan>> known; // by the legs of their race
    for (const Group& group : groupsOf(byBib, race, now)) {
        std::vector<Plan>& ofOthers = known[group.legs];
        const std::vector<Plan> plans = likelyPlans(group.riders, group.legs, race.timed.timesChanges(), ofOthers);
        if (!plans.empty())
            ofOthers.push_back(plans.front());
        tellLegs(group, plans, byBib);
    }
    byBib.removeIf([](const auto& ridden) { return ridden->empty(); });
    return byBib;
}

}
