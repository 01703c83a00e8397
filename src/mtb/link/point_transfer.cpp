#include "mtb/link/point_transfer.h"

#include "mtb/link/comparison.h"
#include "mtb/link/exchange.h"
#include "mtb/passes/corrections.h"

#include <map>

namespace mtb {

namespace {

using Key = std::pair<int, QString>; ///< bib and time

Key keyOf(const DadesPas& pass)
{
    return {pass.Dorsal, pass.Temps};
}

/// Those that `others` has not, or not as often.
LapPasses without(const LapPasses& passes, const LapPasses& others)
{
    std::map<Key, int> left;
    for (const DadesPas& pass : others)
        ++left[keyOf(pass)];
    LapPasses missing;
    for (const DadesPas& pass : passes)
        if (--left[keyOf(pass)] < 0)
            missing.push_back(pass);
    return missing;
}

/// 0 when it is not in the list.
int placeOf(const LapPasses& list, const DadesPas& pass)
{
    const auto found = std::ranges::find(list, keyOf(pass), keyOf);
    return found == list.end() ? 0 : int(found - list.begin()) + 1;
}

int bibAhead(const LapPasses& list, const DadesPas& pass)
{
    const int place = placeOf(list, pass);
    return place > 1 ? list[size_t(place - 2)].Dorsal : 0;
}

/// Where `former` stands here, which is `pass` there now. Of several alike it is the one with as many of them ahead.
int placeOfFormer(const LapPasses& here, const DadesPas& former, const LapPasses& there, const DadesPas& pass)
{
    const auto aheadThere = std::span(there).first(size_t(placeOf(there, pass) - 1));
    auto alikeAhead = std::ranges::count(aheadThere, keyOf(former), keyOf);
    int found = 0;
    for (int place = 0; const DadesPas& each : here) {
        ++place;
        if (keyOf(each) == keyOf(former) && alikeAhead-- >= 0)
            found = place;
    }
    return found;
}

/// By that list, and of a pass that it has not by its time. Of several alike the last one is new.
IsLater laterIn(const LapPasses& list)
{
    std::map<Key, int> first, last;
    for (int place = 0; const DadesPas& pass : list) {
        first.emplace(keyOf(pass), ++place);
        last[keyOf(pass)] = place;
    }
    return [first, last](const DadesPas& pass, const DadesPas& fresh) {
        const auto own = first.find(keyOf(pass)), others = last.find(keyOf(fresh));
        if (others == last.end())
            return false;
        return own != first.end() ? own->second > others->second : pass.Temps > fresh.Temps;
    };
}

/// How many are known there, up to the last pass here that is in the list there too: one that was typed here by hand is
/// passed over.
size_t alignedWith(LapPasses here, const LapPasses& there)
{
    for (; lastRealPass(here) > 0; here.pop_back()) {
        here.resize(size_t(lastRealPass(here)));
        if (const auto shared = placesUpToLast(here, there))
            return *shared;
    }
    return 0;
}

/// By how much, where the clock of the point was put right and its passes have followed. A bib may have been put right
/// as well.
std::optional<common::RaceTime> movedBy(const LapPasses& known, const LapPasses& there)
{
    if (known.empty() || there.size() < known.size())
        return {};
    std::optional<common::RaceTime> span;
    size_t sameBibs = 0;
    for (size_t at = 0; at < known.size(); ++at) {
        const auto before = known[at].time(), now = there[at].time();
        if (!before || !now || (span && *now - *before != *span))
            return {};
        span = *now - *before;
        sameBibs += known[at].Dorsal == there[at].Dorsal;
    }
    return span == common::RaceTime() || 2 * sameBibs < known.size() ? std::nullopt : span;
}

/// Bibs may be put right in the list that was seen, but its times are still there.
bool isOfAnotherComputer(const LapPasses& there, const LapPasses& seen)
{
    const auto isThere
        = [&](const DadesPas& pass) { return std::ranges::find(there, pass.Temps, &DadesPas::Temps) != there.end(); };
    return 2 * std::ranges::count_if(seen, isThere) < std::ssize(seen);
}

/// What the transfer before has seen. Of its end only as much as has come here: this list may be an older one again.
LapPasses seenBefore(const LapRace& race, int lap)
{
    const LapPasses& here = race.book().lap(lap);
    if (here.empty())
        return {}; // the lap begins anew
    LapPasses corrected = race.timed().files.corrected().read();
    std::erase_if(corrected, [lap](const DadesPas& pass) { return pass.Voltes != lap; });
    const auto isIn = [](const LapPasses& passes, const DadesPas& pass) {
        return std::ranges::any_of(passes, [&](const DadesPas& each) {
            return pass.Dorsal > 0 ? each.Dorsal == pass.Dorsal : each.Temps == pass.Temps;
        });
    };
    LapPasses seen = race.timed().files.seenAtPoint(lap).read();
    while (!seen.empty() && !isIn(here, seen.back()) && !isIn(corrected, seen.back()))
        seen.pop_back();
    return seen;
}

}

int PointTransfer::takeOtherClock(LapRace& race, const LapPasses& there, common::RaceTime span)
{
    std::vector<int> moved;
    for (int place = 0; const DadesPas& pass : race.book().lap(lap_)) {
        ++place;
        if (std::ranges::count(*known_, pass.Temps, &DadesPas::Temps) > 0) // his bib may have been typed here
            moved.push_back(place);
    }
    moveTimes(race, lap_, moved, span);
    for (size_t at = 0; at < known_->size(); ++at)
        (*known_)[at].Temps = there[at].Temps;
    return int(moved.size());
}

/// A new bib at the time of one that has gone there is the same pass.
void PointTransfer::takeCorrectedBibs(
    LapRace& race, const LapPasses& there, LapPasses& gone, LapPasses& fresh, Taken& taken) const
{
    LapPasses here = race.book().lap(lap_);
    std::vector<std::pair<int, int>> corrected;
    std::erase_if(fresh, [&](const DadesPas& pass) {
        const auto former = std::ranges::find(gone, pass.Temps, &DadesPas::Temps);
        if (pass.Temps.isEmpty() || former == gone.end())
            return false;
        const int place = placeOfFormer(here, *former, there, pass);
        gone.erase(former);
        if (place > 0) {
            here[size_t(place - 1)].Dorsal = pass.Dorsal;
            corrected.emplace_back(place, pass.Dorsal);
            return true;
        }
        if (const auto own = std::ranges::find(here, pass.Temps, &DadesPas::Temps); own != here.end())
            taken.disputed.push_back(own->Dorsal);
        taken.disputed.push_back(pass.Dorsal);
        return false;
    });
    if (!corrected.empty())
        setBibs(race, lap_, corrected);
    taken.passes += int(corrected.size());
}

/// A new time of a rider who is still behind the same one is that of the same pass.
void PointTransfer::takeCorrectedTimes(
    LapRace& race, const LapPasses& there, LapPasses& gone, LapPasses& fresh, Taken& taken) const
{
    const LapPasses& here = race.book().lap(lap_);
    std::erase_if(fresh, [&](const DadesPas& pass) {
        const auto former = std::ranges::find_if(gone, [&](const DadesPas& each) {
            return each.Dorsal == pass.Dorsal && placeOf(here, each) > 0
                && bibAhead(here, each) == bibAhead(there, pass);
        });
        if (pass.Dorsal == 0 || former == gone.end())
            return false;
        setTime(race, {lap_, placeOf(here, *former)}, pass.time());
        gone.erase(former);
        ++taken.passes;
        return true;
    });
}

void PointTransfer::takeDeletion(LapRace& race, const LapPasses& gone, const LapPasses& goneHere, Taken& taken) const
{
    const LapPasses& here = race.book().lap(lap_);
    const bool isSingle = gone.size() == 1 && known_->size() > 1;
    for (const DadesPas& pass : without(gone, goneHere)) {
        const int place = placeOf(here, pass);
        if (place > 0 && isSingle) {
            esborraEntrada(race, {lap_, place});
            ++taken.passes;
        } else if (place > 0 && pass.Dorsal > 0) {
            taken.onlyHere.push_back(pass.Dorsal);
        }
    }
}

PointTransfer::Taken PointTransfer::take(LapRace& race, PassRegistration& registration, const LapPasses& there)
{
    const LapPasses& here = race.book().lap(lap_);
    Taken taken;
    const bool isFirstLook = !known_;
    if (isFirstLook)
        known_ = seenBefore(race, lap_);
    if (const auto span = movedBy(*known_, there))
        taken.passes += takeOtherClock(race, there, *span);
    else if (isFirstLook && isOfAnotherComputer(there, *known_))
        known_->clear();
    if (here.empty() && known_->empty()) {
        taken.passes = there.empty() ? 0 : appendPasses(race, lap_, there);
        remember(race, there);
        return taken;
    }
    if (isFirstLook && known_->empty())
        known_->assign(there.begin(), there.begin() + ptrdiff_t(alignedWith(here, there)));

    const LapPasses goneHere = without(*known_, here);
    LapPasses enteredHere = without(here, *known_);
    std::erase_if(enteredHere, [](const DadesPas& pass) { return pass.Temps.isEmpty(); }); // maybe of another lap
    LapPasses gone = without(*known_, there);
    LapPasses fresh = without(without(there, *known_), enteredHere);
    takeCorrectedBibs(race, there, gone, fresh, taken);
    if (gone.size() < known_->size()) // else the list has begun anew
        takeCorrectedTimes(race, there, gone, fresh, taken);
    takeDeletion(race, gone, goneHere, taken);

    const bool isInWork = lap_ == race.voltaActual();
    LapPasses waiting;
    if (isInWork && fresh.size() > mostAtOnce) {
        waiting.assign(fresh.begin() + mostAtOnce, fresh.end());
        fresh.resize(mostAtOnce);
    }
    const IsLater isLater = laterIn(there);
    const auto followsThem = [&](const DadesPas& pass) { return isLater(pass, fresh.front()); };
    const bool areInserted = !fresh.empty() && std::ranges::any_of(here, followsThem); // there, between others
    const Place first = {lap_, int(here.size()) + 1};
    if (isInWork)
        for (const DadesPas& pass : fresh)
            registration.enterInto(
                lap_, {.dorsal = pass.Dorsal, .given = pass.time(), .chip = pass.Dorsal == 0 ? pass.Nom : QString()});
    else
        addPasses(race, lap_, fresh);
    if (areInserted)
        moveNew(race, first, isLater);
    taken.passes += int(fresh.size());
    hasMore_ = !waiting.empty();
    remember(race, without(there, waiting)); // only now: what could not be stored comes again
    return taken;
}

void PointTransfer::remember(const LapRace& race, const LapPasses& passes)
{
    known_ = passes;
    const auto file = race.timed().files.seenAtPoint(lap_);
    platform::writeRenewable(file.path(), file.encoded(passes));
}

}
