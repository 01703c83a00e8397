#include "mtb/passes/marks.h"

#include "mtb/classification/lap_results.h"
#include "mtb/passes/naming.h"
#include "mtb/passes/pass_times.h"

#include <set>

namespace mtb {

using common::RaceTime;
using Kind = DadesPas::Kind;

namespace {

std::optional<RaceTime> earliestTime(const LapPasses& passes)
{
    std::optional<RaceTime> earliest;
    for (const DadesPas& pass : passes)
        if (const auto time = seenAt(pass); time && pass.kind() != Kind::emptyPlace)
            earliest = std::min(earliest.value_or(*time), *time);
    return earliest;
}

/// Those that have the time of one ahead, to the hundredth: it tells hardly how long their laps took.
std::set<const DadesPas*> insertedPasses(const LapPasses& passes)
{
    std::set<const DadesPas*> inserted;
    std::set<QString> marks;
    for (const DadesPas& pass : passes)
        if (!pass.Reserva.isEmpty() && !marks.insert(pass.Reserva).second)
            inserted.insert(&pass);
    return inserted;
}

/// The laps of most riders take no time there; a shortest lap that is set again afterwards tells nothing of them.
bool areTypedFromPaper(const ShortestLap& shortest, const LapPasses& passes)
{
    const std::set<const DadesPas*> inserted = insertedPasses(passes);
    QHash<int, const DadesPas*> last;
    QSet<int> quick;
    for (const DadesPas& pass : passes)
        if (pass.counts() && !inserted.contains(&pass))
            if (const DadesPas* earlier = std::exchange(last[pass.Dorsal], &pass);
                earlier && isTooSoon(shortest, seenAt(pass), *earlier))
                quick.insert(pass.Dorsal);
    return 2 * quick.size() > last.size();
}

/// Those of the passes that were laps already `before` the correction.
std::set<const DadesPas*> formerLaps(const LapPasses& before, const LapPasses& passes)
{
    const auto markedBib = [](const DadesPas& pass) { // one of another timekeeper has a time alone
        return std::pair(pass.Dorsal, pass.Reserva.isEmpty() ? pass.Temps : pass.Reserva);
    };
    std::multiset<std::pair<int, QString>> laps;
    for (const DadesPas& pass : before)
        if (pass.counts())
            laps.insert(markedBib(pass));
    std::set<const DadesPas*> former;
    for (const DadesPas& pass : passes)
        if (pass.kind() == Kind::rider && !laps.extract(markedBib(pass)).empty())
            former.insert(&pass);
    return former;
}

/// A lap that has ended too soon is a repeated read, and a repeated read behind a whole lap ends one.
void markListOfAllLaps(const LapRace& race, ChangedLap& changed)
{
    const LapPasses& before = race.book().lap(changed.lap);
    const ShortestLap shortest = race.shortestLap();
    const bool areFromPaper = areTypedFromPaper(shortest, before);
    const std::set<const DadesPas*> former = formerLaps(before, changed.passes);
    const std::set<const DadesPas*> inserted = insertedPasses(changed.passes);
    // Of two that were laps before, both stay: the shortest lap may have been another one when they were entered. So
    // does whoever was inserted as a lap, unless a bib was put right beside him: then that pass was the missing one.
    const auto staysLap = [&](const DadesPas& pass, const DadesPas& earlier) {
        const bool isInserted = inserted.contains(&pass);
        if (former.contains(&earlier))
            return isInserted || former.contains(&pass);
        return isInserted && (inserted.contains(&earlier) || !isOnMatSince(seenAt(pass), earlier));
    };
    QHash<int, const DadesPas*> last;
    for (DadesPas& pass : changed.passes) {
        const DadesPas* earlier = last.value(pass.Dorsal);
        const bool isTooEarly = earlier && isTooSoon(shortest, seenAt(pass), *earlier);
        // Without a shortest lap nothing tells a lap that was marked by mistake from a bib that was typed twice.
        const bool endsLap = !earlier || (race.options().tempsMinimVolta > RaceTime() && seenAt(pass) && !isTooEarly);
        if (pass.kind() == Kind::repeated && endsLap)
            namePass(pass, race.field(), changed.lap, 0);
        else if (pass.kind() == Kind::rider && isTooEarly && !areFromPaper && !staysLap(pass, *earlier))
            pass.markRepeated();
        if (pass.counts())
            last[pass.Dorsal] = &pass;
    }
}

/// Bibs that have several laps in the list, as after a late registration.
QSet<int> bibsWithSeveral(const LapPasses& passes)
{
    QSet<int> once, several;
    for (const DadesPas& pass : passes)
        if (pass.counts())
            (once.contains(pass.Dorsal) ? several : once).insert(pass.Dorsal);
    return several;
}

void markLap(const LapRace& race, const LapPasses& lapBefore, ChangedLap& changed)
{
    const ShortestLap shortest = race.shortestLap();
    const QSet<int> keptLaps = bibsWithSeveral(race.book().lap(changed.lap));
    QHash<int, int> places;
    int number = 0;
    for (DadesPas& pass : changed.passes) {
        ++number;
        const Kind kind = pass.kind();
        const int earlier = places.value(pass.Dorsal);
        if (earlier > 0 && (kind == Kind::repeated || (kind == Kind::rider && !keptLaps.contains(pass.Dorsal)))) {
            pass.markRepeated(earlier);
            pass.Voltes = pass.ClasCat = 0;
        } else if (kind == Kind::repeated && earlier == 0
            && !isReadOfLapBefore(shortest, lapBefore, changed.passes, pass)) {
            namePass(pass, race.field(), changed.lap, 0);
        } else if (kind == Kind::rider) {
            nameAgain(pass, race.field(), changed.lap); // each lap of a relay has its own rider
        }
        if (pass.counts() && earlier == 0)
            places[pass.Dorsal] = number;
    }
}

}

bool isReadOfLapBefore(
    const ShortestLap& shortest, const LapPasses& lapBefore, const LapPasses& passes, const DadesPas& pass)
{
    const int place = placeOfBib(lapBefore, pass.Dorsal);
    const auto time = seenAt(pass);
    if (place == 0 || !isTooSoon(shortest, time, lapBefore[size_t(place - 1)]))
        return false;
    const DadesPas& first = lapBefore[size_t(place - 1)];
    const RaceTime before = *seenAt(first), taken = *time - before;
    const RaceTime begun = std::min(earliestTime(passes).value_or(*time), *time);
    const bool wasMovedThere = begun < before && !isSameCrossing(time, first); // typed too late
    return !wasMovedThere && taken + taken < begun - *earliestTime(lapBefore);
}

void markAgain(const LapRace& race, std::vector<ChangedLap>& changed)
{
    for (ChangedLap& each : changed) {
        const auto before = std::ranges::find(changed, each.lap - 1, &ChangedLap::lap);
        if (race.options().singleEntry)
            markListOfAllLaps(race, each);
        else
            markLap(race, before == changed.end() ? race.book().lap(each.lap - 1) : before->passes, each);
    }
}

void markByNewShortestLap(const LapRace& race, std::vector<ChangedLap>& changed)
{
    const bool single = race.options().singleEntry;
    const ShortestLap shortest = race.shortestLap();
    const auto byBib = riddenLaps(race);
    const auto isMissing = [&](const ChangedLap& lap, const DadesPas& pass) {
        return lap.lap == race.voltaActual()
            && !isReadOfLapBefore(shortest, race.book().lap(lap.lap - 1), lap.passes, pass);
    };
    for (ChangedLap& each : changed)
        for (DadesPas& pass : each.passes) {
            if (pass.kind() != Kind::repeated || (!single && placeOfBib(each.passes, pass.Dorsal) > 0))
                continue;
            const DadesPas* stored = race.book().at({each.lap, pass.Posicio});
            if (lapEndedWith(*stored, byBib) > 0 || (!single && isMissing(each, pass)))
                namePass(pass, race.field(), each.lap, 0);
        }
}

}
