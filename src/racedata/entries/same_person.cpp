#include "racedata/entries/same_person.h"

#include "racedata/entries/identities.h"
#include "racedata/entries/paired_riders.h"

namespace racedata {

std::optional<Rider> findSamePerson(
    const platform::Database& database, const QString& table, Field key, const Rider& rider)
{
    const QString& number = key == Field::DNI ? rider.DNI : rider.llicencia;
    const auto found = key == Field::DNI
        ? findRider(database, table, Condition::riders(ridersNamedBy(database, table, number)))
        : findRider(database, table, key, number);
    if (!found)
        return {};
    const KnownRider here(rider), there(*found);
    const bool isSomebodyElse = isOwnNumber(number)
        ? !areLikeFirstNames(here.firstName, there.firstName) && areOfOtherAges(here, there)
        : fullNameKey(*found) != fullNameKey(rider);
    return isSomebodyElse ? std::nullopt : found;
}

}
