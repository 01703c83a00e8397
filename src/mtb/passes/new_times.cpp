#include "mtb/passes/new_times.h"

#include "mtb/passes/pass_times.h"

namespace mtb {

using capture::StoredRead;
using common::RaceTime;

NewTimes::NewTimes(const LapRace& race, const std::vector<StoredRead>& reads)
    : options_(race.options())
{
    for (const RaceTime start : race.formerStarts())
        shifts_.push_back(common::shortestWay(race.clock().started()->zeroHour(), start));
    for (const StoredRead& read : reads) {
        const auto time = read.time();
        const auto timeOfDay = RaceTime::parse(read.hora);
        if (!time)
            continue;
        const auto now = timeOfDay ? race.clock().readingAt(*timeOfDay) : std::nullopt;
        reads_[markOf(*time)] = {*time, now};
        if (now && shifts_.empty())
            shifts_.push_back(*now - *time);
    }
}

std::optional<RaceTime> NewTimes::giveMark(DadesPas& pass) const
{
    const auto own = ownTimeOf(pass);
    const auto read = reads_.constFind(pass.Reserva);
    const bool isOfRead = read != reads_.constEnd();
    if (!own || (isOfRead && !read->now))
        return {};
    if (shifts_.empty()) { // nobody knows by which start it was timed, and a later one must not move it either
        if (pass.time())
            pass.Reserva.clear();
        return {};
    }
    pass.Reserva = markOf(isOfRead ? *read->now : *own + shifts_.front());
    return isOfRead ? read->before : *own;
}

bool NewTimes::give(DadesPas& pass)
{
    const auto time = pass.time();
    const auto own = giveMark(pass);
    if (!own || !time)
        return !time;
    const auto now = newTime(*time, *own);
    if (now)
        pass.setTime(now, options_.thousandths);
    return now.has_value();
}

/// All of a pack have one time, that of its first rider.
std::optional<RaceTime> NewTimes::newTime(RaceTime time, RaceTime own)
{
    const auto now = newTimeOfClock(time, own);
    const bool isOfPack = time == timeAhead_ && (options_.packs || !now);
    if (!isOfPack) {
        timeAhead_ = now ? std::optional(time) : std::nullopt;
        newTimeAhead_ = now;
    }
    return newTimeAhead_;
}

/// A time that was put right by a moment is still the clock's; any other was typed as it is to stay.
std::optional<RaceTime> NewTimes::newTimeOfClock(RaceTime time, RaceTime own) const
{
    const auto readingBy = [&](RaceTime shift) { return own + shifts_.front() - shift; };
    const auto shift
        = std::ranges::min_element(shifts_, {}, [&](RaceTime each) { return (time - readingBy(each)).magnitude(); });
    if (shift == shifts_.end() || (time - readingBy(*shift)).magnitude() >= RaceTime::ofSeconds(5))
        return {};
    const RaceTime read = readingBy(*shift);
    return (time.cutTo(1000) == read.cutTo(1000) ? std::max(time, read) : time) + *shift;
}

}
