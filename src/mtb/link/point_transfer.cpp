#include "mtb/link/point_transfer.h"

#include "mtb/link/comparison.h"
#include "mtb/link/exchange.h"
#include "mtb/passes/corrections.h"

#include <QScopedValueRollback>

#include <numeric>

namespace mtb {

namespace {

bool isHere(const LapPasses& here, const DadesPas& pass)
{
    return std::ranges::any_of(here, [&](const DadesPas& each) {
        return each.Dorsal == pass.Dorsal && !pass.Temps.isEmpty() && each.Temps == pass.Temps;
    });
}

}

/// Behind the last pass here that is in the list there too: one that was typed here by hand is passed over.
size_t PointTransfer::alignedWith(const LapPasses& here, const LapPasses& there)
{
    for (LapPasses known = here; lastRealPass(known) > 0; known.pop_back()) {
        known.resize(size_t(lastRealPass(known)));
        if (const auto shared = placesUpToLast(known, there))
            return *shared;
    }
    return 0;
}

LapPasses PointTransfer::freshOf(const LapPasses& there) const
{
    std::map<Key, int> known = known_;
    LapPasses fresh;
    for (const DadesPas& pass : there)
        if (int& left = known[keyOf(pass)]; left > 0)
            --left;
        else
            fresh.push_back(pass);
    return fresh;
}

std::map<PointTransfer::Key, int> PointTransfer::goneFrom(const LapPasses& there) const
{
    std::map<Key, int> gone = known_;
    for (const DadesPas& pass : there)
        if (const auto still = gone.find(keyOf(pass)); still != gone.end())
            --still->second;
    return gone;
}

/// A new time of a rider who is still behind the same one is that of the same pass. It leaves `fresh`.
int PointTransfer::takeCorrectedTimes(LapRace& race, const LapPasses& there, LapPasses& fresh)
{
    std::map<Key, int> gone = goneFrom(there);
    const auto bibAhead
        = [](const LapPasses& list, auto pass) { return pass == list.begin() ? 0 : std::prev(pass)->Dorsal; };
    int corrected = 0;
    std::erase_if(fresh, [&](const DadesPas& pass) {
        const LapPasses& here = race.book().lap(lap_);
        const auto found = std::ranges::find_if(here, [&](const DadesPas& each) {
            const auto key = gone.find(keyOf(each));
            return each.Dorsal == pass.Dorsal && key != gone.end() && key->second > 0;
        });
        if (pass.Dorsal == 0 || found == here.end()
            || bibAhead(here, found) != bibAhead(there, std::ranges::find(there, keyOf(pass), keyOf)))
            return false;
        const Key former = keyOf(*found);
        setTime(race, {lap_, int(found - here.begin()) + 1}, pass.time());
        --gone[former];
        --known_[former];
        ++known_[keyOf(pass)];
        ++corrected;
        return true;
    });
    return corrected;
}

/// A new bib at the time of one that has gone there is the same pass. It leaves `fresh`.
int PointTransfer::takeCorrectedBibs(LapRace& race, const LapPasses& there, LapPasses& fresh)
{
    std::map<Key, int> gone = goneFrom(there);
    const LapPasses& here = race.book().lap(lap_);
    std::vector<std::pair<int, int>> corrected;
    std::erase_if(fresh, [&](const DadesPas& pass) {
        for (auto& [key, count] : gone) {
            const auto found = std::ranges::find(here, key, keyOf);
            if (count <= 0 || pass.Temps.isEmpty() || key.second != pass.Temps || found == here.end())
                continue;
            corrected.emplace_back(int(found - here.begin()) + 1, pass.Dorsal);
            --count;
            --known_[key];
            ++known_[keyOf(pass)];
            return true;
        }
        return false;
    });
    if (!corrected.empty())
        setBibs(race, lap_, corrected);
    return int(corrected.size());
}

/// Most of a list is not deleted at once: another computer times the point now, and its list begins anew.
int PointTransfer::takeDeletions(LapRace& race, const LapPasses& there)
{
    if (there.empty())
        return 0;
    const auto sum = [](const std::map<Key, int>& counts) {
        return std::accumulate(
            counts.begin(), counts.end(), 0, [](int all, const auto& each) { return all + std::max(each.second, 0); });
    };
    const std::map<Key, int> gone = goneFrom(there);
    const bool isCorrection = sum(gone) <= sum(known_) - sum(gone) + 1;
    int deleted = 0;
    for (auto [key, count] : gone)
        for (; count > 0; --count) {
            --known_[key];
            const LapPasses& here = race.book().lap(lap_);
            const auto found = std::ranges::find(here, key, keyOf);
            if (!isCorrection || found == here.end())
                continue;
            esborraEntrada(race, {lap_, int(found - here.begin()) + 1});
            ++deleted;
        }
    return deleted;
}

int PointTransfer::take(LapRace& race, PassRegistration& registration, const LapPasses& there)
{
    const LapPasses& here = race.book().lap(lap_);
    const auto remember = [this](const DadesPas& pass) { ++known_[keyOf(pass)]; };
    if (known_.empty() && here.empty()) {
        const int added = there.empty() ? 0 : appendPasses(race, lap_, there);
        std::ranges::for_each(there, remember);
        return added;
    }
    if (known_.empty())
        std::for_each_n(there.begin(), alignedWith(here, there), remember);

    QScopedValueRollback known(known_); // what cannot be stored now comes again
    LapPasses fresh = freshOf(there);
    int corrected = takeCorrectedBibs(race, there, fresh);
    corrected += takeCorrectedTimes(race, there, fresh);
    corrected += takeDeletions(race, there);
    const bool isInWork = lap_ == race.voltaActual();
    hasMore_ = isInWork && fresh.size() > mostAtOnce;
    if (hasMore_)
        fresh.resize(mostAtOnce);
    LapPasses missing = fresh;
    std::erase_if(missing, [&](const DadesPas& pass) { return isHere(here, pass); });
    if (isInWork)
        for (const DadesPas& pass : missing)
            registration.enterInto(
                lap_, {.dorsal = pass.Dorsal, .given = pass.time(), .chip = pass.Dorsal == 0 ? pass.Nom : QString()});
    else
        addPasses(race, lap_, missing);
    std::ranges::for_each(fresh, remember);
    known.commit();
    return corrected + int(missing.size());
}

}
