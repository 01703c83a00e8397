#include "mtb/chips/reads_on_mat.h"

#include "capture/reads/timing_systems.h"

namespace mtb {

using capture::StoredRead;
using common::RaceTime;

namespace {

QString chipOf(const StoredRead& read)
{
    const QString chip = capture::chipIn(read.xip);
    return chip.isEmpty() && read.dorsal > 0 ? QString::number(read.dorsal) : chip;
}

}

ReadsOnMat::ReadsOnMat(const LapRace& race, const std::vector<StoredRead>& stored)
    : race_(race)
{
    addStored(stored);
}

void ReadsOnMat::addStored(const std::vector<StoredRead>& stored)
{
    for (const StoredRead& read : stored)
        if (const auto time = read.time())
            reads_.insert({{chipOf(read), *time}, false});
}

void ReadsOnMat::add(const StoredRead& read)
{
    if (const auto time = read.time())
        reads_[{chipOf(read), *time}] = true;
}

bool ReadsOnMat::isStillThere(const StoredRead& read, const Sighting& sighting)
{
    const auto time = read.time();
    const QString chip = chipOf(read);
    const auto since = time ? firstBefore(chip, *time) : std::nullopt;
    if (!since)
        return false;
    const bool cameNow = std::prev(reads_.lower_bound({chip, *time}))->second;
    if (cameNow || hasPassed(sighting, *since, *time))
        return true;
    if (std::exchange(isWhole_, true))
        return false;
    // He may have come long before.
    addStored(capture::readsIn(
        race_.race().database(), capture::tableOfReads(capture::CourseLine::finish, race_.timed().number())));
    return hasPassed(sighting, *firstBefore(chip, *time), *time);
}

std::optional<RaceTime> ReadsOnMat::firstBefore(const QString& chip, RaceTime time) const
{
    std::optional<RaceTime> first;
    if (chip.isEmpty())
        return first;
    for (auto read = reads_.lower_bound({chip, time}); read != reads_.begin();) {
        --read;
        const auto& [who, before] = read->first;
        if (who != chip || first.value_or(time) - before >= longestOnMat)
            break;
        first = before;
    }
    return first;
}

bool ReadsOnMat::hasPassed(const Sighting& sighting, RaceTime since, RaceTime until) const
{
    const auto isHis = [&](const DadesPas& pass) {
        const auto seen = seenAt(pass);
        return pass.Dorsal == sighting.dorsal && (pass.Dorsal > 0 || sighting.chip.contains(pass.Nom))
            && !isOfFormerStart(pass) && seen && *seen <= until && since - *seen < longestOnMat;
    };
    for (int lap = race_.voltaActual() + 1; lap >= 1; --lap) // passes may wait in the next one
        if (std::ranges::any_of(race_.book().lap(lap), isHis))
            return true;
    return false;
}

}
