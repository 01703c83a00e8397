#include "timetrial/timing/recalculated_times.h"

#include "timetrial/start/start_data.h"
#include "timetrial/timing/crossings.h"
#include "timetrial/timing/time_remarks.h"
#include "timetrial/under_way.h"

#include <algorithm>
#include <ranges>

namespace timetrial {

namespace {

/// A clock that is stopped has read at least what the last rider was timed with.
std::optional<RaceTime> latestReading(const Trial& trial)
{
    if (const auto now = readingOnTheRoad(trial))
        return now;
    std::optional<RaceTime> latest;
    for (const Starter& starter : trial.starters())
        latest = std::max(latest, starter.arrival({trial.serieActual()}));
    return latest;
}

}

QString recalculaTemps(Trial& trial)
{
    return trial.change([&](Starters& starters) {
        return recalculaTemps(trial, racedata::startListOf(starters, trial.serieActual()));
    });
}

QString recalculaTemps(const Trial& trial, std::span<Starter* const> starters)
{
    const racedata::TimingPoint finish{trial.serieActual()};
    const racedata::TotalRule rule = trial.totalRule();
    std::vector<FormerOf> formers;
    for (Starter* starter : starters)
        if (trial.track() || starter->start(finish.serie)) {
            formers.push_back({starter, starter->arrival(finish)});
            followChip(trial, *starter);
            racedata::calculaTempsCursa(*starter, finish.serie, rule);
        }
    return remarkOnOtherArrivals(formers, finish);
}

std::set<int> timedOtherwise(const Trial& trial, const Starters& changed)
{
    const int serie = trial.serieActual();
    const auto now = latestReading(trial);
    std::set<int> ids;
    for (size_t index = 0; index < changed.size(); ++index) {
        const Starter& former = trial.starters()[index];
        const auto left = former.start(serie);
        const bool hasLeftOtherwise = left && left <= now && changed[index].start(serie) != left;
        const auto isOther = [&](int point) {
            return changed[index].time({serie, point}) != former.time({serie, point});
        };
        if (hasLeftOtherwise || std::ranges::any_of(std::views::iota(0, racedata::intermediatePoints + 1), isOther))
            ids.insert(former.id);
    }
    return ids;
}

std::set<int> losingTimes(const Trial& trial, const Starters& former, Starters changed)
{
    const int serie = trial.serieActual();
    const DadesCRI data = DadesCRI::read(trial);
    std::vector<Starter*> all;
    std::ranges::transform(changed, std::back_inserter(all), [](Starter& starter) { return &starter; });
    recalculaTemps(trial, all);
    std::set<int> ids;
    for (size_t index = 0; index < changed.size(); ++index) {
        const auto isLost = [&](int point) {
            const racedata::TimingPoint at{serie, point};
            const auto before = former[index].time(at), now = changed[index].time(at);
            return before && changed[index].arrival(at)
                && (!now || (data.isTimeOfDay(*now) && !data.isTimeOfDay(*before)));
        };
        if (std::ranges::any_of(std::views::iota(0, racedata::intermediatePoints + 1), isLost))
            ids.insert(former[index].id);
    }
    return ids;
}

QString followChips(Trial& trial)
{
    const auto follow = [&](Starters& starters) {
        std::vector<Starter*> read;
        for (Starter& starter : starters)
            if (starter.chipReads.contains({trial.serieActual()}))
                read.push_back(&starter);
        return recalculaTemps(trial, read);
    };
    Starters tried = trial.starters();
    return follow(tried).isEmpty() ? QString() : trial.change(follow);
}

}
