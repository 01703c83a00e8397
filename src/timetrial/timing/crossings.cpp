#include "timetrial/timing/crossings.h"

#include "racedata/event_race.h"

#include <algorithm>

namespace timetrial {

namespace {

constexpr RaceTime aMinute = RaceTime::ofSeconds(60);

/// In km/h, from a standing start: whoever was faster has not ridden the course.
double fastestRide(const Trial& trial, RaceTime sinceStart)
{
    // Of a long course some may ride only half.
    if (trial.isDownhill() || sinceStart >= RaceTime::ofSeconds(5 * 60))
        return 100;
    return sinceStart < aMinute ? 60 : 75;
}

std::optional<RaceTime> arrivalAmong(
    std::span<const RaceTime> reads, const Trial& trial, const Starter& starter, racedata::TimingPoint at)
{
    std::pair first(Crossing::departure, RaceTime());
    for (const RaceTime read : reads)
        first = std::min(first, std::pair(crossingAt(trial, starter, at, read), read));
    return first.first <= Crossing::beforeStart ? std::optional(first.second) : std::nullopt;
}

}

double kilometresOf(const Trial& trial, const Starter& starter)
{
    const common::Race& race = trial.race();
    const common::RegistreCursa& record = race.record();
    const auto rides = [&](int number) {
        return trial.hasTwoRaces() ? starter.numCursa == number
                                   : racedata::EventRace::of(race, number).categories.contains(starter.categoria);
    };
    int number = trial.hasTwoRaces() ? int(trial.races().size()) : racedata::racesOf(record, race.kind());
    while (number > 1 && !rides(number))
        --number;
    return racedata::kmOfRace(record, race.kind(), number);
}

Crossing crossingAt(const Trial& trial, const Starter& starter, racedata::TimingPoint at, RaceTime reading)
{
    const RaceTime sinceStart = reading - starter.start(at.serie).value_or(RaceTime());
    const bool mayLeave = !trial.track() && at.point == 0 && starter.start(at.serie);
    if (sinceStart.isNegative())
        return mayLeave && sinceStart > RaceTime::ofSeconds(-60) ? Crossing::departure : Crossing::beforeStart;
    if (!mayLeave)
        return Crossing::finish;
    const double km = kilometresOf(trial, starter);
    const double speed = sinceStart.speedOver(km); // 0 without kilometres, and at the start
    if (speed > 0 && speed < fastestRide(trial, sinceStart))
        return Crossing::finish;
    if (sinceStart < aMinute)
        return km > 0 || sinceStart < RaceTime::ofSeconds(10) ? Crossing::departure : Crossing::unclear;
    return km > 0 && !trial.isDownhill() ? Crossing::tooEarly : Crossing::finish; // a downhill starts elsewhere
}

void followChip(const Trial& trial, Starter& starter, racedata::TimingPoint at)
{
    const auto found = starter.chipReads.find(at);
    if (found == starter.chipReads.end() || (at.point == 0 && starter.retirat == racedata::Status::withdrawn))
        return;
    const racedata::ChipReads reads = found->second;
    const auto former = starter.arrival(at);
    const bool isDecided = former ? std::ranges::count(reads.counting(), *former) == 0 : starter.time(at).has_value();
    const auto arrival = arrivalAmong(reads.counting(), trial, starter, at);
    if (isDecided || arrival == former)
        return;
    racedata::desaTempsCorredor(starter, at, arrival, trial.totalRule());
    starter.chipReads[at] = reads; // no official has spoken
}

void followChip(const Trial& trial, Starter& starter)
{
    for (const auto& [at, reads] : starter.chipReads)
        if (at.serie == trial.serieActual())
            followChip(trial, starter, at);
}

}
