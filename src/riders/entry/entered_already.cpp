#include "riders/entry/entered_already.h"

#include "common/values/names.h"
#include "riders/texts.h"

namespace riders {

using racedata::Condition;
using racedata::Rider;

std::optional<Rider> enteredUnderAnotherKey(const RiderTable& race, const Rider& rider)
{
    // Short numbers are made up at the desk, and meet by chance.
    constexpr qsizetype shortestOfOnePerson = 6;
    const std::pair<const QString&, const char*> keys[]
        = {{rider.llicencia, "DNI"}, {rider.DNI, "llicencia"}, {rider.DNI, "copiaDNI"}, {rider.copiaDNI, "DNI"}};
    for (const auto& [text, column] : keys) {
        if (text.trimmed().size() < shortestOfOnePerson)
            continue;
        const Condition other = Condition::equal(column, text) && Condition{"id<>?", {rider.id}};
        const auto found = racedata::readRows<Rider>(
            race.database(), race.name(), racedata::entryColumns(), other.where() + " LIMIT 1", other.values);
        if (!found.empty())
            return found.front();
    }
    return {};
}

QString whoIsEntered(const Rider& other)
{
    return text::enteredAlready.with(other.dorsal, common::shownName(other), other.club);
}

}
