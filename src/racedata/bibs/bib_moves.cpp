#include "racedata/bibs/bib_moves.h"

#include "racedata/entries/paired_riders.h"

#include <algorithm>
#include <set>

namespace racedata {

namespace {

QStringList nameOf(const Starter& rider)
{
    return {rider.cognom1, rider.cognom2, rider.nom};
}

bool isSame(const Starter& rider, const Starter& former)
{
    return nameOf(rider) == nameOf(former) || (rider.DNI == former.DNI && !former.DNI.isEmpty());
}

KnownRider known(const Starter& starter)
{
    Rider rider;
    rider.id = starter.id;
    rider.numCursa = starter.numCursa;
    rider.dorsal = starter.dorsal;
    rider.DNI = starter.DNI;
    rider.llicencia = starter.llicencia;
    rider.nom = starter.nom;
    rider.cognom1 = starter.cognom1;
    rider.cognom2 = starter.cognom2;
    rider.codiUCI = starter.codiUCI;
    rider.categoria = starter.categoria;
    return KnownRider(rider);
}

/// The list as it is now, to find in it who stood in the former one. Only an imported list has rows of its own for
/// those who were there; their former ids may then mean other riders.
class RidersNow {
public:
    RidersNow(const Starters& before, const Starters& now)
        : rows_(byId(now))
        , imported_(withoutOwnRow(before, rows_), withoutOwnRow(now, byId(before)), PairedRiders::Lists::ofOneRace)
    {
    }

    /// Null when the list lacks him.
    const Starter* find(const Starter& former) const
    {
        if (const Starter* own = ownRow(former, rows_))
            return own;
        const auto row = imported_.rowOf(imported_.sameRider(former.id));
        return row ? rows_.at(*row) : nullptr;
    }

private:
    using Rows = std::map<int, const Starter*>;

    static Rows byId(const Starters& riders)
    {
        Rows rows;
        for (const Starter& rider : riders)
            rows.emplace(rider.id, &rider);
        return rows;
    }
    static const Starter* ownRow(const Starter& rider, const Rows& rows)
    {
        const auto row = rows.find(rider.id);
        return row != rows.end() && isSame(*row->second, rider) ? row->second : nullptr;
    }
    static std::vector<KnownRider> withoutOwnRow(const Starters& riders, const Rows& others)
    {
        std::vector<KnownRider> without;
        for (const Starter& rider : riders)
            if (!ownRow(rider, others))
                without.push_back(known(rider));
        return without;
    }

    Rows rows_;
    PairedRiders imported_;
};

}

BibMoves::BibMoves(const Starters& before, const Starters& now, Missing missing)
{
    const RidersNow list(before, now);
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
