#include "mtb/race/field.h"

#include "common/stored_names.h"
#include "racedata/laps/finish_and_laps.h"
#include "racedata/ranking/ranking.h"
#include "racedata/timing/start_offsets.h"

namespace mtb {

Field::Field(const platform::Database& database, const TimedRace& timed)
    : timed_(timed)
    , riders_(racedata::readRows<Rider>(database, tables::riders, racedata::allColumns<Rider>(), "ORDER BY id"))
{
    const auto others = std::ranges::stable_partition(riders_, [&](const Rider& rider) { return timed.has(rider); });
    std::ranges::copy_if(others, std::back_inserter(ridersOfOtherRaces_),
        [&](const Rider& rider) { return rider.dorsal > 0 && timed.raceOf(rider) > 0; });
    riders_.erase(others.begin(), others.end());
    for (size_t index = 0; index < riders_.size(); ++index) {
        byId_[riders_[index].id] = index;
        if (riders_[index].dorsal > 0)
            byBib_[riders_[index].dorsal].push_back(index);
    }
}

const Rider* Field::buscaCorredor(int dorsal, int lap) const
{
    const auto carriers = byBib_.find(dorsal);
    if (carriers == byBib_.end())
        return nullptr;
    return &riders_[*std::ranges::min_element(*carriers, {}, [&](size_t index) {
        const Rider& rider = riders_[index];
        return std::pair(timed_.legsFrom(rider, lap), rider.retirat == racedata::Status::withdrawn);
    })];
}

std::set<int> Field::bibsOfChip(const QString& code) const
{
    std::set<int> racing, withdrawn;
    for (const Rider& rider : riders_)
        if (!code.isEmpty() && rider.nTransponder == code && rider.dorsal > 0)
            (rider.retirat == racedata::Status::withdrawn ? withdrawn : racing).insert(rider.dorsal);
    return racing.empty() ? withdrawn : racing;
}

int Field::bibOfChip(const QString& code) const
{
    const std::set<int> bibs = bibsOfChip(code);
    return bibs.size() == 1 ? *bibs.begin() : 0;
}

bool Field::isOfAnother(const QString& chip, int dorsal, common::RaceTime read) const
{
    const auto carries = [&](const Rider& rider) { return rider.nTransponder == chip; };
    bool hasAnother = false;
    for (const Rider& rider : riders_) {
        if (rider.dorsal != dorsal)
            continue;
        if (carries(rider))
            return false;
        hasAnother = hasAnother || !rider.nTransponder.isEmpty();
    }
    if (hasAnother && std::ranges::any_of(ridersOfOtherRaces_, carries))
        return true;
    // A chip that was handed on, as to the next group, was his until then.
    const auto rodeThen = [&](const Rider& rider) { return carries(rider) && racedata::offsetOf(rider) < read; };
    return bibOfChip(chip) > 0 && (hasAnother || std::ranges::any_of(riders_, rodeThen));
}

const Rider* Field::riderOfOtherRace(const racedata::DadesPas& pass) const
{
    using Kind = racedata::DadesPas::Kind;
    const bool hasOnlyBib = pass.counts() && !byBib_.contains(pass.Dorsal);
    const bool hasOnlyChip = pass.kind() == Kind::unknownChip && bibsOfChip(pass.Nom).empty();
    const auto found = std::ranges::find_if(ridersOfOtherRaces_, [&](const Rider& rider) {
        return (hasOnlyBib && rider.dorsal == pass.Dorsal) || (hasOnlyChip && rider.nTransponder == pass.Nom);
    });
    return found == ridersOfOtherRaces_.end() ? nullptr : &*found;
}

void Field::storeResults(platform::Transaction& transaction, const std::vector<Rider>& riders) const
{
    for (const Rider& rider : riders)
        racedata::changeRow(transaction, tables::riders, riders_[byId_[rider.id]], rider, racedata::lapResultColumns());
}

bool Field::hasResultsOf(const std::vector<Rider>& riders) const
{
    return std::ranges::all_of(riders, [&](const Rider& rider) {
        return racedata::tied(rider, riders_[byId_[rider.id]], racedata::lapResultColumns());
    });
}

void Field::take(std::vector<Rider> riders)
{
    for (Rider& rider : riders)
        riders_[byId_[rider.id]] = std::move(rider);
}

}
