#include "racedata/bibs/bib_moves.h"

#include <algorithm>
#include <set>

namespace racedata {

namespace {

QStringList nameOf(const Starter& rider)
{
    return {rider.cognom1, rider.cognom2, rider.nom};
}

bool isNamed(const Starter& rider)
{
    return !rider.DNI.isEmpty() || !nameOf(rider).join(QString()).isEmpty();
}

bool isSame(const Starter& rider, const Starter& former)
{
    return nameOf(rider) == nameOf(former) || (rider.DNI == former.DNI && !former.DNI.isEmpty());
}

/// The list as it is now, to find in it who stood in the former one.
class RidersNow {
public:
    RidersNow(const Starters& riders, BibMoves::Missing missing)
        : missing_(missing)
    {
        for (const Starter& rider : riders) {
            byId_.emplace(rider.id, &rider);
            if (isNamed(rider))
                byPerson_.emplace(std::pair(rider.DNI, nameOf(rider)), &rider);
        }
    }

    /// Null when the list lacks him. An imported list has rows of its own: their ids then mean other riders.
    const Starter* find(const Starter& former) const
    {
        const auto row = byId_.find(former.id);
        return row != byId_.end() && isSame(*row->second, former) ? row->second : rowOfPerson(former);
    }

private:
    /// Who rides two races of the day has a row in each. One that is deleted leaves nothing to the other.
    const Starter* rowOfPerson(const Starter& former) const
    {
        const auto [first, last] = byPerson_.equal_range({former.DNI, nameOf(former)});
        const auto same
            = std::find_if(first, last, [&](const auto& row) { return row.second->numCursa == former.numCursa; });
        if (same != last)
            return same->second;
        return first == last || missing_ == BibMoves::Missing::deleted ? nullptr : first->second;
    }

    BibMoves::Missing missing_;
    std::map<int, const Starter*> byId_;
    std::multimap<std::pair<QString, QStringList>, const Starter*> byPerson_;
};

}

BibMoves::BibMoves(const Starters& before, const Starters& now, Missing missing)
{
    const RidersNow list(now, missing);
    std::set<int> given;
    for (const Starter& former : before) {
        const Starter* rider = list.find(former);
        riders_.push_back({former, rider ? std::optional(rider->dorsal) : std::nullopt, rider != nullptr});
        if (rider && former.dorsal > 0 && rider->dorsal > 0 && rider->dorsal != former.dorsal)
            given.insert(rider->dorsal);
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
