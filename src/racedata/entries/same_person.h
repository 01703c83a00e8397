#pragma once
#include "racedata/entries/find_rider.h"
#include "racedata/entries/paired_riders.h"

/// Who is one person in a race and a master. Of whole lists `paired_riders.h` says it, of a season
/// `known_across_races.h`.
namespace racedata {

/// With one number: a child may have that of a parent, who has another first name and another age.
bool areParentAndChild(const KnownRider& one, const KnownRider& other);

/// The rider in another table with his licence or identity number. A makeshift one, or a word in its place, is not
/// enough: there it can be somebody else's. Nor is that of a parent.
std::optional<Rider> findSamePerson(
    const platform::Database& database, const QString& table, Field key, const Rider& rider);

}
