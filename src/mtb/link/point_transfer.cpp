#include "mtb/link/point_transfer.h"

#include "mtb/link/exchange.h"
#include "mtb/passes/corrections.h"

#include <map>

namespace mtb {

namespace {

using Compared = std::vector<PassInThree>;

int placeOf(const DadesPas* pass, const LapPasses& list)
{
    return int(pass - list.data()) + 1;
}

std::optional<qint64> secondsBetween(const DadesPas& before, const DadesPas& now)
{
    const auto from = before.time(), to = now.time();
    return from && to ? std::optional(to->seconds() - from->seconds()) : std::nullopt;
}

/// Whoever is seen again minutes later is not being put right.
bool hasPassedAgain(const DadesPas& before, const DadesPas& now)
{
    return secondsBetween(before, now) > 120;
}

bool haveMostStayed(const LapPasses& seen, const LapPasses& there)
{
    const auto hasStayed = [&](const DadesPas& pass) {
        return std::ranges::any_of(there, [&](const DadesPas& now) {
            return pass.Temps == now.Temps && (pass.Dorsal == now.Dorsal || pass.Dorsal == 0);
        });
    };
    LapPasses telling = seen; // in a pack each second has a pass without a bib, whatever the clock
    std::erase_if(telling, [](const DadesPas& pass) { return pass.Dorsal == 0; });
    if (telling.empty())
        telling = seen;
    return 2 * std::ranges::count_if(telling, hasStayed) >= std::ssize(telling);
}

/// By how many seconds, or one more, the clock of the point was put right: as fractions are cut, its passes have not
/// all followed by the same. Bibs may have been put right as well. Between two transfers another computer may have
/// taken over, whose official has pressed his keys a moment later.
std::optional<qint64> movedBy(const LapPasses& seen, const LapPasses& there, bool isSameComputer)
{
    if (haveMostStayed(seen, there))
        return {};
    const auto mayBeOfKeys = [&](qint64 span) { return !isSameComputer && std::abs(span) <= secondsBetweenKeys; };
    std::map<qint64, std::ptrdiff_t> bibsMovedBy;
    for (const DadesPas& pass : seen) {
        std::set<qint64> spans;
        for (const DadesPas& now : there)
            if (const auto span = pass.Dorsal == now.Dorsal ? secondsBetween(pass, now) : std::nullopt)
                spans.insert({*span, mayBeOfKeys(*span) ? *span : *span - 1});
        for (const qint64 span : spans)
            ++bibsMovedBy[span];
    }
    qint64 least = 0;
    std::ptrdiff_t bibs = 0;
    for (const auto& [span, count] : bibsMovedBy)
        if (count >= bibs)
            std::tie(least, bibs) = std::pair(span, count);
    if (2 * bibs < std::ssize(seen))
        return {};

    const qint64 most = mayBeOfKeys(least) ? least : least + 1;
    const auto hasMoved = [&](const DadesPas& pass) {
        return std::ranges::any_of(there, [&](const DadesPas& now) {
            const auto span = secondsBetween(pass, now);
            return span >= least && span <= most;
        });
    };
    const auto moved = std::ranges::count_if(seen, hasMoved);
    const bool haveMoved = mayBeOfKeys(least) ? moved == std::ssize(seen) : 2 * moved > std::ssize(seen);
    return haveMoved ? std::optional(least) : std::nullopt;
}

/// `seen` with the times of that clock.
LapPasses movedWithClock(LapPasses seen, const LapPasses& there, qint64 seconds)
{
    for (DadesPas& pass : seen)
        if (const auto time = pass.time())
            pass.Temps = (*time + common::RaceTime::ofSeconds(seconds)).text();
    for (const PassInThree& pass : compareThree(seen, {}, there, Clocks::two))
        if (pass.seen && pass.there && secondsBetween(*pass.seen, *pass.there) == 1)
            seen[size_t(placeOf(pass.seen, seen) - 1)].Temps = pass.there->Temps;
    return seen;
}

/// Its official has taken the same passes, if any, but most of them not in the same second.
bool isOfAnotherComputer(const LapPasses& there, const LapPasses& seen)
{
    const auto haveOtherTimes = [&](Clocks clocks, int share) {
        int shared = 0, otherTimes = 0;
        for (const PassInThree& pass : compareThree(seen, {}, there, clocks))
            if (pass.seen && pass.there) {
                ++shared;
                otherTimes += pass.seen->Temps != pass.there->Temps;
            }
        return shared == 0 || share * otherTimes > shared;
    };
    const auto isGone
        = [&](const DadesPas& pass) { return std::ranges::find(there, pass.Temps, &DadesPas::Temps) == there.end(); };
    return haveOtherTimes(Clocks::one, 2)
        || (3 * std::ranges::count_if(seen, isGone) > std::ssize(seen) && haveOtherTimes(Clocks::two, 4));
}

/// What the transfer before has seen. Of its end only as much as has come here: this list may be an older one again.
/// Passes without a bib alone do not tell, as nobody notes when they are deleted.
LapPasses seenBefore(const LapRace& race, int lap)
{
    const LapPasses& here = race.book().lap(lap);
    if (here.empty())
        return {}; // the lap begins anew
    LapPasses corrected = race.timed().files.corrected().read();
    std::erase_if(corrected, [lap](const DadesPas& pass) { return pass.Voltes != lap; });
    const auto hasCome = [&](const DadesPas& pass) {
        const auto isHis = [&](const DadesPas& each) {
            return pass.Dorsal > 0 ? each.Dorsal == pass.Dorsal : each.Temps == pass.Temps;
        };
        return std::ranges::any_of(here, isHis) || std::ranges::any_of(corrected, isHis);
    };
    LapPasses seen = race.timed().files.seenAtPoint(lap).read();
    const auto end = std::find_if(seen.rbegin(), seen.rend(), hasCome).base();
    if (std::any_of(end, seen.end(), [](const DadesPas& pass) { return pass.Dorsal > 0; }))
        seen.erase(end, seen.end());
    return seen;
}

/// Those on another computer that are known here, with its times. Where no list was seen before, whatever stands ahead
/// of them is known too.
LapPasses knownOf(const LapPasses& there, const LapPasses& seen, const LapPasses& here)
{
    LapPasses known, ahead;
    for (const PassInThree& pass : compareThree(seen.empty() ? here : seen, here, there, Clocks::two)) {
        if (!pass.there)
            continue;
        const auto isSameRider = [&](const DadesPas* ours) {
            return ours && !hasPassedAgain(*ours, *pass.there)
                && (ours->Dorsal == pass.there->Dorsal || ours->Dorsal == 0 || pass.there->Dorsal == 0);
        };
        ahead.push_back(*pass.there);
        if (isSameRider(pass.here) || isSameRider(pass.seen)) {
            if ((pass.here ? pass.here : pass.seen)->Dorsal == 0)
                ahead.back().Dorsal = 0; // the bib is news
            known.insert(known.end(), ahead.begin(), ahead.end());
            ahead.clear();
        } else if (!seen.empty()) {
            ahead.clear();
        }
    }
    return known;
}

}

int PointTransfer::followClock(LapRace& race, const LapPasses& moved)
{
    const LapPasses here = race.book().lap(lap_);
    std::vector<std::pair<int, std::optional<common::RaceTime>>> times;
    for (const PassInThree& pass : compareThree(*known_, here, {}))
        if (pass.seen && pass.here && pass.seen->Temps == pass.here->Temps) // his bib may have been typed here
            times.emplace_back(placeOf(pass.here, here), moved[size_t(placeOf(pass.seen, *known_) - 1)].time());
    setTimes(race, lap_, times);
    known_ = moved;
    return int(times.size());
}

void PointTransfer::takeCorrections(LapRace& race, const LapPasses& here, Compared& passes, Taken& taken) const
{
    const auto isTypedHere = [&](const DadesPas& pass) {
        return std::ranges::any_of(passes, [&](const PassInThree& other) {
            return other.here && haveSameBibAndTime(*other.here, pass)
                && !(other.seen && haveSameBibAndTime(*other.seen, pass));
        });
    };
    std::vector<std::pair<int, int>> bibs;
    std::vector<std::pair<int, std::optional<common::RaceTime>>> times;
    Compared compared;
    for (PassInThree pass : passes) {
        const bool isInBoth = pass.seen && pass.there;
        const bool hasOtherBib = isInBoth && pass.seen->Dorsal != pass.there->Dorsal && !isTypedHere(*pass.there);
        const bool hasOtherTime = isInBoth && pass.seen->Temps != pass.there->Temps;
        if (!pass.here && (hasOtherBib || (isInBoth && hasPassedAgain(*pass.seen, *pass.there)))) {
            pass.seen = nullptr; // it was deleted here as another one
        } else if (hasOtherBib && pass.here->Dorsal != pass.there->Dorsal) {
            if (pass.here->Dorsal != pass.seen->Dorsal && pass.here->Dorsal > 0) {
                taken.disputed.insert(taken.disputed.end(), {pass.here->Dorsal, pass.there->Dorsal});
                compared.insert(compared.end(), {{.here = pass.here}, {.there = pass.there}});
                continue;
            }
            bibs.emplace_back(placeOf(pass.here, here), pass.there->Dorsal);
        }
        if (hasOtherTime && pass.here && pass.here->Temps == pass.seen->Temps)
            times.emplace_back(placeOf(pass.here, here), pass.there->time());
        compared.push_back(pass);
    }
    passes = compared;
    if (!bibs.empty())
        setBibs(race, lap_, bibs);
    if (!times.empty())
        setTimes(race, lap_, times);
    taken.passes += int(bibs.size() + times.size());
}

void PointTransfer::takeDeletion(LapRace& race, const LapPasses& here, Compared& passes, Taken& taken) const
{
    const auto isGone = [](const PassInThree& pass) { return pass.seen && !pass.there; };
    const bool isSingle = std::ranges::count_if(passes, isGone) == 1 && known_->size() > 1;
    for (PassInThree& pass : passes) {
        if (!isGone(pass) || !pass.here || pass.here->Dorsal != pass.seen->Dorsal)
            continue;
        if (isSingle && pass.here->Temps == pass.seen->Temps) {
            esborraEntrada(race, {lap_, placeOf(pass.here, here)});
            pass.here = nullptr;
            ++taken.passes;
        } else if (pass.here->Dorsal > 0) {
            taken.onlyHere.push_back(pass.here->Dorsal);
        }
    }
}

/// Each stands among the others as it does there. Returns those that wait for their turn.
std::set<const DadesPas*> PointTransfer::takeNew(
    LapRace& race, PassRegistration& registration, const Compared& passes, Taken& taken) const
{
    const bool isInWork = lap_ == race.voltaActual();
    LapPasses fresh;
    std::set<const DadesPas*> waiting;
    std::vector<size_t> order, orderOfFresh; // where the pass of each place stands in `passes`
    for (size_t at = 0; at < passes.size(); ++at) {
        const PassInThree& pass = passes[at];
        if (pass.here) {
            order.push_back(at);
        } else if (!pass.seen && isInWork && fresh.size() == mostAtOnce) {
            waiting.insert(pass.there);
        } else if (!pass.seen) {
            fresh.push_back(*pass.there);
            orderOfFresh.push_back(at);
        }
    }
    const Place first = {lap_, int(order.size()) + 1};
    const bool areInserted = !fresh.empty() && !order.empty() && order.back() > orderOfFresh.front();
    order.insert(order.end(), orderOfFresh.begin(), orderOfFresh.end());
    if (isInWork)
        for (const DadesPas& pass : fresh)
            registration.enterInto(
                lap_, {.dorsal = pass.Dorsal, .given = pass.time(), .chip = pass.Dorsal == 0 ? pass.Nom : QString()});
    else
        addPasses(race, lap_, fresh);
    const auto orderOf = [&](const DadesPas& pass) {
        const auto place = size_t(pass.Posicio);
        return place > 0 && place <= order.size() ? order[place - 1] : passes.size();
    };
    if (areInserted)
        moveNew(
            race, first, [&](const DadesPas& pass, const DadesPas& other) { return orderOf(pass) > orderOf(other); });
    taken.passes += int(fresh.size());
    return waiting;
}

PointTransfer::Taken PointTransfer::take(LapRace& race, PassRegistration& registration, const LapPasses& there)
{
    Taken taken;
    const bool isFirstLook = !known_;
    if (isFirstLook)
        known_ = seenBefore(race, lap_);
    if (isFirstLook && there.empty()) {
        if (!known_->empty())
            known_.reset(); // it may be another race: what was seen before is still needed
        return taken;
    }
    if (const auto seconds = movedBy(*known_, there, !isFirstLook))
        taken.passes += followClock(race, movedWithClock(*known_, there, *seconds));
    else if (isFirstLook && (known_->empty() || isOfAnotherComputer(there, *known_)))
        known_ = knownOf(there, *known_, race.book().lap(lap_));
    const LapPasses here = race.book().lap(lap_);
    if (here.empty() && known_->empty()) {
        addPasses(race, lap_, there);
        taken.passes = int(there.size());
        remember(race, there, {});
        return taken;
    }
    Compared passes = compareThree(*known_, here, there);
    takeCorrections(race, here, passes, taken);
    takeDeletion(race, here, passes, taken);
    const auto waiting = takeNew(race, registration, passes, taken);
    hasMore_ = !waiting.empty();
    remember(race, there, waiting); // only now: what could not be stored comes again
    return taken;
}

void PointTransfer::remember(const LapRace& race, const LapPasses& there, const std::set<const DadesPas*>& waiting)
{
    known_->clear();
    for (const DadesPas& pass : there)
        if (!waiting.contains(&pass))
            known_->push_back(pass);
    const auto file = race.timed().files.seenAtPoint(lap_);
    platform::writeRenewable(file.path(), file.encoded(*known_));
}

}
