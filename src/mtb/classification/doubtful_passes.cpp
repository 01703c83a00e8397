#include "mtb/classification/doubtful_passes.h"

#include "mtb/classification/lap_results.h"
#include "mtb/classification/repeated_reads.h"
#include "mtb/kind_rules.h"
#include "mtb/passes/pass_registration.h"
#include "mtb/race/lap_shares.h"

#include <map>

namespace mtb {

using common::RaceTime;

namespace {

/// A rider's start, and the ends of his laps.
struct Course {
    int dorsal;
    int group;
    size_t due; ///< laps
    bool hasFinished;
    std::vector<RaceTime> times;
    std::vector<double> paces = {}; ///< of each lap: 1 where he is as fast as the fast ones of his group

    size_t laps() const { return times.size() - 1; }
    RaceTime taken(size_t lap) const { return times[lap + 1] - times[lap]; }
};

class Courses {
public:
    Courses(const LapRace& race, const LapsByBib& byBib)
    {
        std::map<Laps, std::vector<RaceTime>> taken;
        for (auto&& [dorsal, ridden] : byBib.asKeyValueRange()) {
            const Rider* rider = race.field().buscaCorredor(dorsal, 1);
            if (!rider || rider->retirat == racedata::Status::withdrawn || ridden.empty())
                continue;
            Course course{dorsal, race.timed().groupOf(*rider), size_t(race.timed().lapsDue(*rider)),
                ridden.back().isFinish, {offsetOf(*rider)}};
            for (const RiddenLap& lap : ridden)
                if (lap.seen)
                    course.times.push_back(*lap.seen);
            if (course.laps() < ridden.size())
                continue;
            for (size_t lap = 0; lap < course.laps(); ++lap)
                taken[{course.group, lap == 0}].push_back(course.taken(lap));
            if (course.hasFinished) {
                RaceTime& first = firstHome_.try_emplace(course.group, course.times.back()).first->second;
                first = std::min(first, course.times.back());
            }
            all_.push_back(std::move(course));
        }
        for (const auto& [laps, times] : taken)
            fast_[laps] = std::max(fastOf(times), RaceTime(1));
        // A bib that was typed for another one does not tell how long a lap is, while hardly anybody has ridden on.
        for (const auto& [laps, times] : taken)
            if (const Laps first{laps.first, true}; laps != first)
                further_[laps.first]
                    = 2 * times.size() < taken.at(first).size() ? std::max(fast_[laps], fast_[first]) : fast_[laps];
        for (Course& course : all_)
            for (size_t lap = 0; lap < course.laps(); ++lap)
                course.paces.push_back(double(course.taken(lap).thousandths()) / fast(course, lap));
    }

    const std::vector<Course>& all() const { return all_; }

    /// Measured by his group, nobody is a fifth faster than in each of his other laps. 0 as long as he has no other
    /// lap.
    RaceTime shortestLap(const Course& course, size_t lap) const
    {
        if (othersBeside(course, lap) == 0)
            return {};
        return RaceTime(qint64(double(shares::lapOfOwn) * paceBeside(course, lap) * fast(course, lap)));
    }

    /// He lacks a lap, and has needed as long for this one as for two.
    bool mayBeTwoLaps(const Course& course, size_t lap) const
    {
        const auto found = further_.find(course.group);
        if (course.laps() == course.due || found == further_.end())
            return false;
        const double further = double(found->second.thousandths());
        const double both = paceBeside(course, lap) * ((lap == 0 ? fast(course, 0) : further) + further);
        return double(course.taken(lap).thousandths()) >= double(shares::twoLaps) / 2 * both;
    }

    /// Somebody may have ended a lap at that time without a pass of his own.
    bool isPassMissing(RaceTime time) const
    {
        return std::ranges::any_of(all_, [&](const Course& course) { return lacksPass(course, time); });
    }

private:
    static size_t othersBeside(const Course& course, size_t lap) { return course.laps() - (lap < course.laps()); }

    /// In the fastest of his other laps. One or two may have been spoilt by punctures: then he is taken to be as fast
    /// as the fast ones.
    static double paceBeside(const Course& course, size_t lap)
    {
        double pace = othersBeside(course, lap) < 3 ? 1 : std::numeric_limits<double>::max();
        for (size_t other = 0; other < course.laps(); ++other)
            if (other != lap)
                pace = std::min(pace, course.paces[other]);
        return pace;
    }

    using Laps = std::pair<int, bool>; ///< of a group, the first or the others: that one may be shorter or longer

    bool lacksPass(const Course& course, RaceTime time) const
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

    /// His next pass, at that time, would have been his last.
    bool lacksFinish(const Course& course, RaceTime time) const
    {
        const auto first = firstHome_.find(course.group);
        return !course.hasFinished
            && (course.laps() + 1 >= course.due || (first != firstHome_.end() && time >= first->second));
    }

    double fast(const Course& course, size_t lap) const
    {
        const auto fast = fast_.find({course.group, lap == 0});
        return fast == fast_.end() ? 0 : double(fast->second.thousandths());
    }

    std::vector<Course> all_;
    std::map<Laps, RaceTime> fast_;
    std::map<int, RaceTime> further_; ///< of each group: a fast lap behind the first one
    std::map<int, RaceTime> firstHome_; ///< of each group
};

RaceTime halfWay(RaceTime earlier, RaceTime later)
{
    return RaceTime((earlier + later).thousandths() / 2);
}

/// Of somebody who came at that time, behind his pass in one list and ahead of that in another.
Place placeBetween(const LapRace& race, int earlier, int later, RaceTime time)
{
    const auto isLater = [time](const DadesPas& pass) { return seenAt(pass) >= time; };
    int list = std::min(earlier + 1, later);
    while (list + 1 < later && !race.book().lap(list + 1).empty() && !isLater(race.book().lap(list + 1).front()))
        ++list;
    const LapPasses& passes = race.book().lap(list);
    const auto next = std::ranges::find_if(passes, isLater);
    return {list, next != passes.end() ? next->Posicio : int(passes.size())};
}

/// Those that he cannot have ridden so fast. Where there are none, those between which he may have been missed: any
/// pass too many makes the others look long.
std::vector<DoubtfulPass> doubtfulLaps(
    const LapRace& race, const Courses& courses, const Course& course, const RiddenLaps& ridden)
{
    std::vector<DoubtfulPass> tooShort, asLongAsTwo;
    for (size_t lap = 0; lap < course.laps(); ++lap) {
        DoubtfulPass pass{{ridden[lap].list, ridden[lap].pass->Posicio}, course.dorsal};
        pass.lap = race.options().singleEntry ? int(lap) + 1 : 0;
        if (course.taken(lap) < courses.shortestLap(course, lap)) {
            tooShort.push_back(pass);
        } else if (courses.mayBeTwoLaps(course, lap)) {
            const RaceTime half = halfWay(course.times[lap], course.times[lap + 1]);
            pass.missing = placeBetween(race, lap == 0 ? 0 : ridden[lap - 1].list, ridden[lap].list, half);
            pass.missedLap = pass.lap > 0 ? pass.lap + int(asLongAsTwo.size()) : pass.missing.lap;
            asLongAsTwo.push_back(pass);
        }
    }
    return tooShort.empty() ? asLongAsTwo : tooShort;
}

int lapOfRaceAt(RaceTime time, const LapsByBib& byBib)
{
    int lap = 1;
    for (const RiddenLaps& ridden : byBib)
        for (const RiddenLap& each : ridden)
            if (each.seen && *each.seen <= time)
                lap = std::max(lap, each.lap);
    return lap;
}

/// It has a time, and is not just typed twice in a moment.
bool isNobodysLap(const LapRace& race, int list, const DadesPas& pass, const LapsByBib& byBib)
{
    const auto time = seenAt(pass);
    const Rider* rider = race.field().buscaCorredor(pass.Dorsal, list);
    if (!time || race.field().riderOfOtherRace(pass)
        || (rider && (rider->retirat == racedata::Status::withdrawn || lapEndedWith(pass, byBib) > 0)))
        return false;
    return std::ranges::none_of(race.book().lap(list), [&](const DadesPas& other) {
        return pass.Dorsal > 0 && &other != &pass && other.Dorsal == pass.Dorsal && isSameCrossing(time, other);
    });
}

/// Of a triathlon. Where there is a single taking, and most riders have passed at others too, any of them may be wrong.
std::vector<DoubtfulPass> doubtfulFinishes(const LapRace& race)
{
    const bool areAllDoubtful = race.timed().laps == 1
        && !lapsRiddenOn(race.field().riders(), race.book(), race.timed(), race.options()).empty();
    std::vector<DoubtfulPass> doubtful;
    for (const auto& [dorsal, ridden] : riddenLaps(race).asKeyValueRange())
        if (const Rider* rider = race.field().buscaCorredor(dorsal, 1); rider
            && rider->retirat != racedata::Status::withdrawn && !ridden.empty()
            && (areAllDoubtful || ridden.back().isDoubtful))
            doubtful.push_back({{ridden.back().list, ridden.back().pass->Posicio}, dorsal});
    std::ranges::sort(doubtful, {}, &DoubtfulPass::place);
    return doubtful;
}

/// Half-way between his passes at the points around it.
Place placeAtPoint(const LapRace& race, const Rider& rider, const RiddenLaps& ridden, int point)
{
    const auto next = std::ranges::find_if(ridden, [point](const RiddenLap& lap) { return lap.lap > point; });
    const RaceTime before = next == ridden.begin() ? offsetOf(rider) : std::prev(next)->seen.value_or(RaceTime());
    return placeBetween(race, point - 1, point, halfWay(before, next->seen.value_or(RaceTime())));
}

/// The last passes of those who lack an earlier point, or whose bibs were typed for others.
std::vector<DoubtfulPass> passesWithoutPoint(const LapRace& race)
{
    std::vector<DoubtfulPass> doubtful;
    for (const auto& [dorsal, ridden] : riddenLaps(race).asKeyValueRange()) {
        const Rider* rider = race.field().buscaCorredor(dorsal, 1);
        if (!rider || rider->retirat == racedata::Status::withdrawn || ridden.empty())
            continue;
        const RiddenLap& last = ridden.back();
        int point = 1;
        while (point < last.lap
            && (race.book().lap(point).empty() || std::ranges::count(ridden, point, &RiddenLap::lap) > 0))
            ++point;
        if (point < last.lap && int(ridden.size()) < race.timed().lapsDue(*rider))
            doubtful.push_back(
                {{last.list, last.pass->Posicio}, dorsal, point, 0, 0, placeAtPoint(race, *rider, ridden, point)});
    }
    std::ranges::sort(doubtful, {}, &DoubtfulPass::place);
    return doubtful;
}

}

std::vector<DoubtfulPass> doubtfulPasses(const LapRace& race)
{
    if (rules::lapsAreLegs.holdsFor(race.timed().kind))
        return doubtfulFinishes(race);
    if (race.timed().hasPoints)
        return race.options().singleEntry ? std::vector<DoubtfulPass>() : passesWithoutPoint(race);
    // A chip is not misread, and goes on being read when its rider is home.
    const bool areTyped = race.options().source == 0;
    const bool isCopiedFromPaper
        = race.options().singleEntry && areTyped && race.options().tempsMinimVolta == RaceTime();
    if (race.options().withoutTimes || isCopiedFromPaper || race.timed().isRelay())
        return {};

    const LapsByBib byBib = riddenLaps(race);
    const Courses courses(race, byBib);
    std::vector<DoubtfulPass> doubtful;
    for (const Course& course : courses.all())
        std::ranges::copy(doubtfulLaps(race, courses, course, byBib[course.dorsal]), std::back_inserter(doubtful));
    for (int list = 1; list <= race.voltaActual() && areTyped; ++list)
        for (const DadesPas& pass : race.book().lap(list))
            if (isNobodysLap(race, list, pass, byBib) && courses.isPassMissing(*seenAt(pass)))
                doubtful.push_back({{list, pass.Posicio}, pass.Dorsal, 0, 0,
                    race.options().singleEntry ? lapOfRaceAt(*seenAt(pass), byBib) : 0});
    std::ranges::sort(doubtful, {}, &DoubtfulPass::place);
    return doubtful;
}

}
