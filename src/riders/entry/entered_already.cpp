#include "riders/entry/entered_already.h"

#include "common/values/names.h"
#include "racedata/entries/paired_riders.h"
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

std::optional<Rider> namesakeOf(const RiderTable& race, const Rider& rider)
{
    if (racedata::isUnknown(rider))
        return {};
    const auto riders
        = racedata::readRows<Rider>(race.database(), race.name(), racedata::entryColumns(), "ORDER BY id");
    const auto other = std::ranges::find_if(riders, [&, name = racedata::fullNameKey(rider)](const Rider& each) {
        return each.id != rider.id && racedata::fullNameKey(each) == name;
    });
    return other == riders.end() ? std::nullopt : std::optional(*other);
}

QString whoIsEntered(const Rider& other)
{
    return text::enteredAlready.with(other.dorsal, common::shownName(other), other.club);
}

}
