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

/// What a rider's own passes tell of him.
struct EndedLegs {
    const Triathlete* rider;
    RiddenLaps legs; ///< whoever has passed at all has ended one
    int lastPass; ///< in the order of all riders
    bool isTimed = false; ///< else nothing of the following is known
    double beginOfLast = 0; ///< leg, in minutes since his start; 0 where nothing tells
    size_t finish = 0; ///< the pass with which he has come home; 0 if he has not
    bool isOnTheWay = false; ///< perhaps; else he is home or has given up

    bool isHome() const { return finish > 0; }
    bool hasBegunLast() const { return beginOfLast > 0 && (isHome() || (isOnTheWay && !rider->hasWithdrawn)); }
    /// He was on the last leg, or still is.
    double until() const { return isHome() ? rider->at(finish) : *rider->now; }
    bool lacksFinish() const { return isTimed && !isHome() && !isOnTheWay && !rider->hasWithdrawn; }
};

EndedLegs endedLegs(const Triathlete& rider, const RiddenLaps& passes, size_t legs, const std::vector<Plan>& plans)
{
    EndedLegs ended{&rider, {}, passes.back().order};
    if (rider.passed.empty() || plans.empty()) {
        ended.legs = firstPasses(passes, legs);
        return ended;
    }
    const Reader reader(rider, plans.front());
    const Readings readings = reader.readings();
    const Reading& chosen = likeliest(readings);
    ended.isTimed = true;
    ended.finish = chosen.finish;
    ended.isOnTheWay = chosen.isOnTheWay;
    for (const auto& [pass, leg] : reader.takings(chosen)) {
        ended.legs.push_back(passes[pass - 1]);
        ended.legs.back().lap = int(leg);
        if (leg + 1 == legs)
            ended.beginOfLast = rider.at(pass);
    }
    if (ended.legs.empty())
        ended.legs = firstPasses(passes, 1);
    const size_t count = ended.legs.size();
    if (passes.size() >= legs && mayFinishOtherwise(rider, readings, plans))
        ended.legs.back().isDoubtful = true;
    else
        ended.legs.back().lacksTaking
            = count < legs && (!chosen.isOnTheWay || count < chosen.leg || mayBeHome(rider, readings));
    return ended;
}

/// Most of those who began the last leg clearly ahead of him are still on it. Either he has outrun them, or he has
/// given up or was typed for another. Whom a bunch brings to that leg he outruns easily.
bool isHomeTooSoon(const EndedLegs& rider, const std::vector<EndedLegs>& group)
{
    if (!rider.isHome() || !rider.hasBegunLast())
        return false;
    const double taken = rider.until() - rider.beginOfLast;
    const double clearly = taken * legs::Usual::of(taken).spread / 2;
    int home = 1, onTheWay = 0;
    for (const EndedLegs& other : group)
        if (other.hasBegunLast() && other.beginOfLast + clearly < rider.beginOfLast
            && (other.isHome() || other.until() >= rider.until()))
            ++(other.isHome() ? home : onTheWay);
    return onTheWay > home;
}

/// He was typed again at home, and may have the finish of somebody who lacks his.
bool mayHaveFinishOfAnother(const EndedLegs& rider, const std::vector<EndedLegs>& group, const std::vector<Plan>& plans)
{
    const bool isTypedAgain
        = rider.isHome() && rider.finish < rider.rider->passed.size() && rider.rider->further.atHome >= legs::rare;
    return isTypedAgain && std::ranges::any_of(group, [&](const EndedLegs& other) {
        return other.lacksFinish() && mayHaveFinishOf(*other.rider, *rider.rider, rider.finish, plans.front());
    });
}

/// What the others of his group tell of the last leg that each has ended.
void compareWithOthers(std::vector<EndedLegs>& group, size_t legs, const std::vector<Plan>& plans)
{
    if (legs == 0) // none are set: nobody has ended any
        return;
    int firstHome = std::numeric_limits<int>::max();
    for (EndedLegs& rider : group) {
        RiddenLap& last = rider.legs.back();
        last.isFinish = last.mayBeFinish = last.lap >= int(legs);
        if (last.isFinish)
            firstHome = std::min(firstHome, last.order);
    }
    const bool isAnybodyHome = firstHome < std::numeric_limits<int>::max();
    for (EndedLegs& rider : group) {
        RiddenLap& last = rider.legs.back();
        if (!rider.isTimed)
            last.lacksTaking = !last.isFinish && rider.lastPass >= firstHome;
        else if (!isAnybodyHome && !rider.rider->now)
            last.lacksTaking = false; // all may be on their way
        if (isHomeTooSoon(rider, group) || mayHaveFinishOfAnother(rider, group, plans))
            last.isDoubtful = true;
    }
}

void tellLegs(const Group& group, const std::vector<Plan>& plans, LapsByBib& byBib)
{
    std::vector<EndedLegs> all;
    for (const Triathlete& rider : group.riders)
        all.push_back(endedLegs(rider, byBib[rider.dorsal], group.legs, plans));
    compareWithOthers(all, group.legs, plans);
    for (EndedLegs& rider : all)
        byBib[rider.rider->dorsal] = std::move(rider.legs);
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
