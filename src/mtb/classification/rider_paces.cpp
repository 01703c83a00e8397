#include "mtb/classification/rider_paces.h"

#include "mtb/classification/lap_pace.h"
#include "mtb/classification/lap_results.h"
#include "mtb/race/lap_race.h"
#include "mtb/race/lap_shares.h"

#include <QSet>

namespace mtb {

using common::RaceTime;

namespace {

/// Sorted, those of all laps but this one.
std::vector<double> pacesBeside(const Course& course, size_t lap)
{
    std::vector<double> paces = course.paces;
    if (lap < paces.size())
        paces.erase(paces.begin() + qsizetype(lap));
    std::ranges::sort(paces);
    return paces;
}

/// In the fastest of his other laps. One or two may have been spoilt by punctures: then he is taken to be as fast as
/// the fast ones.
double fastestBeside(const Course& course, size_t lap)
{
    std::vector<double> paces = pacesBeside(course, lap);
    if (paces.size() < 3)
        paces.push_back(1);
    return std::ranges::min(paces);
}

}

RiderPaces::RiderPaces(const LapRace& race, const LapsByBib& byBib)
{
    QSet<int> leaders; // bibs
    for (const auto& [rider, last] : leadersAtFinish(race.field().riders(), byBib, race.timed()))
        leaders.insert(rider->dorsal);
    std::map<Laps, std::vector<RaceTime>> taken;
    for (auto&& [dorsal, ridden] : byBib.asKeyValueRange()) {
        const Rider* rider = race.field().buscaCorredor(dorsal, 1);
        if (!rider || rider->retirat == racedata::Status::withdrawn || ridden.empty())
            continue;
        Course course{dorsal, race.timed().groupOf(*rider), size_t(race.timed().lapsDue(*rider)),
            ridden.back().isFinish, leaders.contains(dorsal), {offsetOf(*rider)}};
        for (const RiddenLap& lap : ridden)
            if (lap.seen)
                course.times.push_back(*lap.seen);
        if (course.laps() < ridden.size())
            continue;
        for (size_t lap = 0; lap < course.laps(); ++lap)
            taken[{course.group, lap == 0}].push_back(course.taken(lap));
        if (course.hasFinished) {
            RaceTime& first = firstHome_.try_emplace(course.start(), course.times.back()).first->second;
            first = std::min(first, course.times.back());
        }
        courses_.push_back(std::move(course));
    }
    for (const auto& [laps, times] : taken)
        fast_[laps] = std::max(fastOf(times), RaceTime(1));
    // A bib that was typed for another one does not tell how long a lap is, while hardly anybody has ridden on.
    for (const auto& [laps, times] : taken)
        if (const Laps first{laps.first, true}; laps != first)
            further_[laps.first]
                = 2 * times.size() < taken.at(first).size() ? std::max(fast_[laps], fast_[first]) : fast_[laps];
    for (Course& course : courses_)
        for (size_t lap = 0; lap < course.laps(); ++lap)
            course.paces.push_back(double(course.taken(lap).thousandths()) / fast(course, lap));
}

bool RiderPaces::isTooShort(const Course& course, size_t lap) const
{
    return course.taken(lap) < shortestLap(course, lap);
}

bool RiderPaces::mayBeTwoLaps(const Course& course, size_t lap) const
{
    const auto found = further_.find(course.group);
    if (course.laps() == course.due || found == further_.end())
        return false;
    if (course.leads)
        return course.paces[lap] == std::ranges::max(course.paces);
    const double further = double(found->second.thousandths());
    const double both = fastestBeside(course, lap) * ((lap == 0 ? fast(course, 0) : further) + further);
    return double(course.taken(lap).thousandths()) >= double(shares::twoLaps) / 2 * both;
}

RaceTime RiderPaces::likelyEnd(const Course& course, size_t lap) const
{
    const std::vector<double> paces = pacesBeside(course, lap);
    RaceTime taken(course.taken(lap).thousandths() / 2);
    if (!paces.empty())
        taken = std::min(taken, RaceTime(qint64(paces[(paces.size() - 1) / 2] * fast(course, lap))));
    return course.times[lap] + taken;
}

std::optional<RaceTime> RiderPaces::endOfRace(const Course& course) const
{
    return course.hasFinished ? std::optional(firstHome_.at(course.start())) : std::nullopt;
}

bool RiderPaces::isPassMissing(RaceTime time) const
{
    return std::ranges::any_of(courses_, [&](const Course& course) { return lacksPass(course, time); });
}

RaceTime RiderPaces::shortestLap(const Course& course, size_t lap) const
{
    if (pacesBeside(course, lap).empty())
        return {};
    return RaceTime(qint64(double(shares::lapOfOwn) * fastestBeside(course, lap) * fast(course, lap)));
}

bool RiderPaces::lacksPass(const Course& course, RaceTime time) const
{
    const size_t next = size_t(std::ranges::lower_bound(course.times, time) - course.times.begin());
    if (next == 0)
        return false;
    const RaceTime taken = time - course.times[next - 1], shortest = shortestLap(course, next - 1);
    if (taken < shortest)
        return false;
    return next <= course.laps() ? course.times[next] - time >= shortestLap(course, next)
                                 : lacksFinish(course, time) && taken < shortest + shortest;
}

bool RiderPaces::lacksFinish(const Course& course, RaceTime time) const
{
    const auto first = firstHome_.find(course.start());
    return !course.hasFinished
        && (course.laps() + 1 >= course.due || (first != firstHome_.end() && time >= first->second));
}

double RiderPaces::fast(const Course& course, size_t lap) const
{
    const auto fast = fast_.find({course.group, lap == 0});
    return fast == fast_.end() ? 0 : double(fast->second.thousandths());
}

}
