#include "mtb/classification/ended_legs.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace mtb {

using common::RaceTime;

namespace {

constexpr size_t mostLegs = 9; ///< of more there are too many ways to lack some
constexpr size_t mostTooMany = 3; ///< passes; whoever is home may be read again and again
constexpr double longestHurry = 120'000; ///< by which a rider may be faster than most in a change of shoes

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

/// When each leg usually ends; nothing as long as nobody has all.
std::vector<double> usualEnds(const LapsByBib& byBib, const std::vector<Rider>& riders, int legs)
{
    std::vector<std::vector<double>> takenByAll(static_cast<size_t>(legs));
    for (const Rider& rider : riders)
        if (const auto taken = timesBetween(byBib.value(rider.dorsal), offsetOf(rider)); int(taken.size()) == legs)
            for (size_t leg = 0; leg < taken.size(); ++leg)
                takenByAll[leg].push_back(taken[leg]);
    if (takenByAll.front().empty())
        return {};
    std::vector<double> ends;
    for (std::vector<double>& taken : takenByAll) {
        const auto middle = taken.begin() + std::ssize(taken) / 2;
        std::ranges::nth_element(taken, middle);
        ends.push_back(*middle + (ends.empty() ? 0 : ends.back()));
    }
    return ends;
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

struct Fit {
    std::vector<int> legs = {};
    double strangeness = std::numeric_limits<double>::infinity();
};

/// Those that were ended with the passes, of which there are not more.
Fit likeliestLegs(const std::vector<double>& taken, const std::vector<double>& ends)
{
    Fit likeliest;
    std::vector<bool> isEnded(ends.size());
    std::fill_n(isEnded.begin(), taken.size(), true);
    do {
        std::vector<int> legs;
        for (size_t leg = 0; leg < isEnded.size(); ++leg)
            if (isEnded[leg])
                legs.push_back(int(leg) + 1);
        if (const double strange = strangeness(taken, legs, ends); strange < likeliest.strangeness)
            likeliest = {std::move(legs), strange};
    } while (std::prev_permutation(isEnded.begin(), isEnded.end()));
    return likeliest;
}

struct Course {
    int dorsal;
    size_t due; ///< legs
    std::vector<double> taken; ///< to each pass
};

/// Nobody needs so much less than the others for a leg.
bool isTooFast(double taken, double usual)
{
    return taken < 0.6 * usual && taken < usual - longestHurry;
}

/// When each leg usually ends, also while nobody has all. Who was missed takes longer for a leg, who was typed twice
/// less: what either does behind that tells nothing.
std::vector<double> usualEndsSoFar(std::vector<Course> courses, size_t legs, double shortestLast)
{
    std::vector<double> ends;
    for (size_t leg = 0; leg < legs; ++leg) {
        std::erase_if(courses, [&](const Course& course) {
            return course.taken.size() <= leg || (leg + 1 == legs && course.taken[leg] < shortestLast);
        });
        if (courses.empty())
            break;
        std::vector<double> taken;
        for (const Course& course : courses)
            taken.push_back(course.taken[leg]);
        const auto usual = taken.begin() + std::ssize(taken) * 2 / 5;
        std::ranges::nth_element(taken, usual);
        ends.push_back(*usual + (ends.empty() ? 0 : ends.back()));
        std::erase_if(courses,
            [&](const Course& course) { return course.taken[leg] < 0.6 * *usual || course.taken[leg] > 1.7 * *usual; });
    }
    return ends;
}

bool canBeEnded(const std::vector<int>& legs, const std::vector<double>& taken, const std::vector<double>& ends)
{
    for (size_t pass = 0; pass < legs.size(); ++pass) {
        const size_t leg = size_t(legs[pass]) - 1;
        if (isTooFast(taken[pass], ends[leg] - (leg > 0 ? ends[leg - 1] : 0)))
            return false;
    }
    return true;
}

size_t passesLookedAt(const Course& course)
{
    return std::min(course.taken.size(), course.due + mostTooMany);
}

/// Which of the passes have ended a leg, a bit for each: as many as can be, and of these the likeliest. Behind the last
/// leg a rider may pass as often as he likes; ahead of it each pass that is left out is a little strange.
unsigned passesThatEndLegs(const Course& course, const std::vector<double>& ends, double shortestLast)
{
    const size_t passes = passesLookedAt(course);
    unsigned likeliest = 0;
    double least = 0;
    for (unsigned ending = (1u << passes) - 1; ending > 0; --ending) {
        const size_t legs = size_t(std::popcount(ending)), most = size_t(std::popcount(likeliest));
        if (legs < most || legs > course.due)
            continue;
        const size_t last = size_t(std::bit_width(ending));
        std::vector<double> taken;
        double since = 0;
        for (size_t pass = 0; pass < last; ++pass) {
            since += course.taken[pass];
            if (ending >> pass & 1)
                taken.push_back(std::exchange(since, 0));
        }
        if (legs == course.due && taken.back() < shortestLast)
            continue;
        const Fit fit = likeliestLegs(taken, ends);
        const double strange = fit.strangeness + 0.3 * double(last - legs);
        if ((legs > most || strange < least) && !fit.legs.empty() && canBeEnded(fit.legs, taken, ends)) {
            likeliest = ending;
            least = strange;
        }
    }
    return likeliest;
}

}

std::vector<int> endedLegs(const RiddenLaps& ridden, RaceTime start, const std::vector<double>& ends)
{
    const std::vector<double> taken = timesBetween(ridden, start);
    const bool canBeTold = !taken.empty() && taken.size() <= ends.size() && ends.size() <= mostLegs;
    return canBeTold ? likeliestLegs(taken, ends).legs : std::vector<int>();
}

QSet<const DadesPas*> passesWithoutLeg(
    const LapsByBib& passes, const std::vector<Rider>& riders, const TimedRace& timed, RaceTime shortestLast)
{
    if (timed.laps < 2 || timed.laps > int(mostLegs))
        return {};
    const double shortest = double(shortestLast.thousandths());
    std::vector<Course> courses;
    for (const Rider& rider : riders)
        courses.push_back(
            {rider.dorsal, size_t(timed.lapsDue(rider)), timesBetween(passes.value(rider.dorsal), offsetOf(rider))});
    const std::vector<double> usual = usualEndsSoFar(courses, size_t(timed.laps), shortest);
    QSet<const DadesPas*> withoutLeg;
    for (const Course& course : courses) {
        if (course.taken.size() < course.due)
            continue;
        std::vector<double> ends = usual;
        if (ends.size() + 1 == course.due) // he may be the first who comes home
            ends.push_back(course.taken.back() + (ends.empty() ? 0 : ends.back()));
        if (ends.size() != course.due)
            continue;
        const unsigned ending = passesThatEndLegs(course, ends, shortest);
        if (ending == 0)
            continue;
        const bool isHome = size_t(std::popcount(ending)) == course.due;
        const size_t looked = isHome ? size_t(std::bit_width(ending)) : passesLookedAt(course);
        for (size_t pass = 0; pass < looked; ++pass)
            if (!(ending >> pass & 1))
                withoutLeg.insert(passes.constFind(course.dorsal)->at(pass).pass);
    }
    return withoutLeg;
}

void tellEndedLegs(LapsByBib& byBib, const std::vector<Rider>& riders, const TimedRace& timed)
{
    if (timed.laps < 2 || timed.laps > int(mostLegs))
        return;
    const std::vector<double> ends = usualEnds(byBib, riders, timed.laps);
    for (const Rider& rider : riders) {
        const auto ridden = byBib.find(rider.dorsal);
        if (ridden == byBib.end() || ridden->size() >= ends.size())
            continue;
        const std::vector<int> legs = endedLegs(*ridden, offsetOf(rider), ends);
        if (legs.empty())
            continue;
        for (size_t pass = 0; pass < legs.size(); ++pass)
            (*ridden)[pass].lap = legs[pass];
        ridden->back().isFinish = legs.back() >= timed.lapsDue(rider);
    }
}

}
