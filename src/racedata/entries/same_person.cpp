#include "racedata/entries/same_person.h"

#include "racedata/entries/identities.h"

namespace racedata {

bool areParentAndChild(const KnownRider& one, const KnownRider& other)
{
    return !areLikeFirstNames(one.firstName, other.firstName) && areOfOtherAges(one, other);
}

std::optional<Rider> findSamePerson(
    const platform::Database& database, const QString& table, Field key, const Rider& rider)
{
    const QString& number = key == Field::DNI ? rider.DNI : rider.llicencia;
    const auto found = key == Field::DNI
        ? findRider(database, table, Condition::riders(ridersNamedBy(database, table, number)))
        : findRider(database, table, key, number);
    if (!found)
        return {};
    const bool isSomebodyElse = isOwnNumber(number) ? areParentAndChild(KnownRider(rider), KnownRider(*found))
                                                    : fullNameKey(*found) != fullNameKey(rider);
    return isSomebodyElse ? std::nullopt : found;
}

}
