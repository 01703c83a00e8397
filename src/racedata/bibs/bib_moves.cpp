#include "racedata/bibs/bib_moves.h"

#include "racedata/entries/paired_riders.h"

#include <algorithm>
#include <set>

namespace racedata {

BibMoves::BibMoves(const Starters& before, const Starters& now, Missing missing)
{
    const PairedRiders list({before.begin(), before.end()}, {now.begin(), now.end()}, PairedRiders::Lists::ofOneTable);
    std::map<int, int> bibs;
    for (const Starter& rider : now)
        bibs.emplace(rider.id, rider.dorsal);
    std::set<int> given;
    for (const Starter& former : before) {
        const auto row = list.rowOf(list.sameRider(former.id));
        const auto bib = row ? std::optional(bibs.at(*row)) : std::nullopt;
        riders_.push_back({former, bib, row.has_value()});
        if (former.dorsal > 0 && bib > 0 && bib != former.dorsal)
            given.insert(*bib);
    }

    // Where riders share a bib, what stands under it goes on with whoever keeps it.
    for (const auto& [former, bib, isListed] : riders_)
        if (isListed)
            if (auto& move = byBib_.try_emplace(former.dorsal, bib).first->second;
                *bib == former.dorsal || (*move == 0 && *bib > 0))
                move = bib;
    // Once the list is numbered anew, what was of somebody who has left it is not of the next with his bib. A single
    // rider whose bib is put right may well be the one who was meant.
    const bool isNumberedAnew = given.size() > 1;
    if (isNumberedAnew)
        for (const int bib : given)
            byBib_.try_emplace(bib, std::nullopt);
    // Whoever deletes all riders reads them in again.
    const bool areDeleted = missing == Missing::deleted && !now.empty();
    for (auto& [former, bib, isListed] : riders_)
        if (!isListed) {
            if (!areDeleted && !(isNumberedAnew && given.contains(former.dorsal)))
                bib = former.dorsal;
            byBib_.try_emplace(former.dorsal, bib);
        }
}

std::optional<int> BibMoves::bibNow(int bib) const
{
    const auto move = byBib_.find(bib);
    return bib <= 0 || move == byBib_.end() ? bib : move->second;
}

std::optional<int> BibMoves::leaver(int bib) const
{
    const auto left = std::ranges::find_if(
        riders_, [&](const Move& rider) { return !rider.isListed && rider.before.dorsal == bib; });
    return bibNow(bib) || left == riders_.end() ? std::nullopt : std::optional(left->before.id);
}

}
