#include "mtb/classification/passes_in_order.h"

#include "mtb/passes/naming.h"
#include "mtb/passes/pass_times.h"
#include "mtb/race/lap_shares.h"

#include <map>
#include <ranges>

namespace mtb {

using common::RaceTime;

namespace {

/// When the rider came, as far as the time of the pass tells.
std::optional<RaceTime> cameAt(const DadesPas& pass)
{
    return isOfFormerStart(pass) ? ownTimeOf(pass) : seenAt(pass);
}

/// Passes that their times contradict.
struct MisplacedPasses {
    /// Typed too late, or put into the list of another lap, and given the time at which the rider came; with the list
    /// that was in work then.
    std::map<const DadesPas*, int> timed;
    QSet<int> mistimed; ///< bibs with any other whose time lies ahead of one before it: a time was typed wrong
};

int listInWorkAt(RaceTime time, const LapBook& book)
{
    // Whoever opened a list may have been typed late, and have got his time since.
    const auto wasOpened = [&](int list) {
        const LapPasses& passes = book.lap(list);
        return !passes.empty() && std::max(cameAt(passes.front()), ownTimeOf(passes.front())) <= time;
    };
    int list = 1;
    while (list < book.voltaActual() && wasOpened(list + 1))
        ++list;
    return list;
}

/// Whoever came at that time too has ridden whole laps before and after, measured by his others and those of the field.
/// The first one may be short. A time that is only typed wrong hardly shows that.
bool isLapEnd(RaceTime came, const std::vector<RaceTime>& others, RaceTime start, const LapPace& pace)
{
    const size_t next = size_t(std::ranges::upper_bound(others, came) - others.begin());
    std::optional<RaceTime> fastest;
    for (size_t pass = 1; pass < others.size(); ++pass)
        if (const RaceTime taken = others[pass] - others[pass - 1];
            pass != next && pace.isLap(taken)) // not typed twice
            fastest = std::min(fastest.value_or(pace.fastLap()), taken);
    // By the field alone he may be faster than most.
    const RaceTime lap = fastest ? shares::lapOfOwn * *fastest : shares::lapOfFast * pace.fastLap();
    const RaceTime first = std::min(shares::firstLap * lap, shares::lapOfFast * pace.fastFirstLap());
    const RaceTime taken = came - (next > 0 ? others[next - 1] : start);
    return taken >= (next > 0 ? lap : first) && (next == others.size() || others[next] - came >= lap);
}

/// As a pass that was inserted, of which the mark does not say when its rider came.
bool hasMarkOfAnother(const DadesPas& pass, const LapPasses& passes)
{
    return std::ranges::count(passes, pass.Reserva, &DadesPas::Reserva) > 1;
}

struct TimedPass {
    const DadesPas* pass;
    RaceTime came;
    int list;
};

/// The list that was in work when the rider came, for one of his passes, which are in the order of their lists. Nothing
/// for one that stands where it belongs, or whose time is only wrong.
std::optional<int> listByTime(
    const std::vector<TimedPass>& passes, size_t index, const LapBook& book, RaceTime start, const LapPace& pace)
{
    const auto& [pass, came, list] = passes[index];
    const auto typed = ownTimeOf(*pass);
    if (!typed || came.cutTo(1000) == typed->cutTo(1000))
        return {};
    int inWork = listInWorkAt(came, book);
    if (inWork != list && inWork < book.voltaActual() && placeOfBib(book.lap(inWork), pass->Dorsal) > 0)
        ++inWork; // which he would have opened
    const bool isLate = came < *typed;
    const bool isBehindLater = std::any_of(
        passes.begin(), passes.begin() + qptrdiff(index), [&](const TimedPass& ahead) { return ahead.came > came; });
    if (isLate ? !isBehindLater && inWork >= list : inWork <= list)
        return {};
    std::vector<RaceTime> others;
    for (const TimedPass& other : passes)
        if (other.pass != pass)
            others.push_back(other.came);
    std::ranges::sort(others);
    const auto isEnd = [&](RaceTime time) { return isLapEnd(time, others, start, pace); };
    const bool isPlaced = isLate || (hasMarkOfAnother(*pass, book.lap(list)) && !isEnd(*typed));
    return isPlaced && isEnd(came) ? std::optional(inWork) : std::nullopt;
}

MisplacedPasses misplacedPasses(const std::vector<Rider>& riders, const LapBook& book, const LapPace& pace)
{
    QHash<int, RaceTime> starts;
    for (const Rider& rider : riders)
        starts[rider.dorsal] = offsetOf(rider);
    QHash<int, std::vector<TimedPass>> byBib;
    for (int lap = 1; lap <= book.voltaActual(); ++lap)
        for (const DadesPas& pass : book.lap(lap))
            if (const auto came = cameAt(pass); came && pass.Dorsal > 0)
                byBib[pass.Dorsal].push_back({&pass, *came, lap});
    MisplacedPasses misplaced;
    for (const auto& [dorsal, passes] : byBib.asKeyValueRange()) {
        RaceTime latest = passes.front().came;
        for (size_t index = 0; index < passes.size(); ++index)
            if (const auto list = listByTime(passes, index, book, starts.value(dorsal), pace))
                misplaced.timed.emplace(passes[index].pass, *list);
            else if (passes[index].came < std::exchange(latest, std::max(latest, passes[index].came)))
                misplaced.mistimed.insert(dorsal);
    }
    return misplaced;
}

}

std::vector<ListedPass> passesInOrder(const RaceSoFar& race, const LapPace& pace)
{
    const bool areTimed = !race.options.withoutTimes;
    const MisplacedPasses misplaced = areTimed ? misplacedPasses(race.riders, race.book, pace) : MisplacedPasses();
    std::vector<ListedPass> passes;
    QHash<int, RaceTime> next; // of each bib
    constexpr RaceTime latest(std::numeric_limits<qint64>::max());
    RaceTime behind = latest;
    for (int list = race.book.voltaActual(); list >= 1; --list)
        for (const DadesPas& pass : race.book.lap(list) | std::views::reverse) {
            const auto seen = seenAt(pass);
            if (const auto timed = misplaced.timed.find(&pass); timed != misplaced.timed.end()) {
                passes.push_back({*seen, seen, list, &pass, true, timed->second});
                continue;
            }
            const auto came = misplaced.mistimed.contains(pass.Dorsal) ? ownTimeOf(pass) : cameAt(pass);
            if (areTimed)
                behind = next[pass.Dorsal] = std::min(next.value(pass.Dorsal, latest), came.value_or(behind));
            passes.push_back({behind, seen, list, &pass});
        }
    std::ranges::reverse(passes);
    std::ranges::stable_sort(passes, {}, &ListedPass::time);
    return passes;
}

}
