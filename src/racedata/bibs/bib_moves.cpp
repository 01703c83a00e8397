#include "racedata/bibs/bib_moves.h"

#include "racedata/entries/paired_riders.h"

#include <algorithm>
#include <set>

namespace racedata {

BibMoves::BibMoves(const Starters& before, const Starters& now, Missing missing)
    : areDeleted_(missing == Missing::deleted && !now.empty()) // whoever deletes all riders reads them in again
{
    const PairedRiders list({before.begin(), before.end()}, {now.begin(), now.end()}, PairedRiders::Lists::ofOneTable);
    std::map<int, int> bibs;
    for (const Starter& rider : now)
        bibs.emplace(rider.id, rider.dorsal);
    for (const Starter& former : before) {
        const auto row = list.rowOf(list.sameRider(former.id));
        riders_.push_back({former, row ? std::optional(bibs.at(*row)) : std::nullopt, row.has_value()});
    }
    followBibs();
}

BibMoves BibMoves::preferring(const std::function<bool(const Starter&)>& rides) const
{
    std::set<int> theirs;
    for (const Move& rider : riders_)
        if (rides(rider.before))
            theirs.insert(rider.before.dorsal);
    BibMoves moves;
    moves.areDeleted_ = areDeleted_;
    for (const Move& rider : riders_)
        if (!theirs.contains(rider.before.dorsal) || rides(rider.before))
            moves.riders_.push_back(rider);
    moves.followBibs();
    return moves;
}

void BibMoves::followBibs()
{
    std::set<int> given;
    for (const auto& [former, bib, isListed] : riders_)
        if (isListed && former.dorsal > 0 && *bib > 0 && bib != former.dorsal)
            given.insert(*bib);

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
    for (auto& [former, bib, isListed] : riders_)
        if (!isListed) {
            const bool areNobodys = areDeleted_ || (isNumberedAnew && given.contains(former.dorsal));
            bib = areNobodys ? std::nullopt : std::optional(former.dorsal);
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
