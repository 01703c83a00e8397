#include "challenge/computation/merged_riders.h"

#include "challenge/texts.h"
#include "racedata/entries/identities.h"

#include <algorithm>
#include <ranges>

namespace challenge {

namespace {

bool isBetter(const RiderResult& one, const RiderResult& other)
{
    const auto rank = [](const RiderResult& result) {
        const int place = result.in(Strand::general).place;
        return std::pair(result.outcome != Outcome::classified, place > 0 ? place : noPlace);
    };
    return rank(one) < rank(other);
}

void remark(SeriesRows& rows, const platform::Text& what, const RaceRows& race, const QStringList& bibs)
{
    if (!bibs.isEmpty())
        rows.remarks.append(what.with(race.name, bibs.join(", ")));
}

/// Two bibs of a race that are one rider, or two of whom only the name is known.
void remarkOnNamesakes(SeriesRows& rows, const std::vector<RiderStanding>& riders, const QHash<QString, size_t>& rowOf)
{
    QStringList keys;
    for (const RiderStanding& rider : riders)
        keys << racedata::personKey(rider);
    QHash<QString, bool> isNamed; // once is enough, by the bibs of today
    for (const RaceRows& race : rows.races | std::views::reverse) {
        QHash<QString, const RaceRider*> known;
        for (const RaceRider& rider : race.riders) {
            if (rider.identity.isEmpty())
                continue;
            const QString& key = keys[qsizetype(rowOf[rider.identity])];
            const RaceRider*& other = known[key];
            if (!other) {
                other = &rider;
                continue;
            }
            const QStringList bibs = {QString::number(other->dorsal), QString::number(rider.dorsal)};
            if (other->identity == rider.identity)
                remark(rows, text::ridersWithSameIdentity, race, bibs);
            else if (!race.record.isStageRace()
                && !std::exchange(isNamed[key], true)) // a tour knows them by their bibs
                remark(rows, text::ridersWithSameName, race, bibs);
        }
    }
}

/// Gives riders one identity in all races, though not all of their numbers were known in each.
void joinRiders(SeriesRows& rows)
{
    const auto personOf = rows.people.personOf();
    QHash<QString, RiderStanding> entries;
    for (auto race = rows.races.rbegin(); race != rows.races.rend(); ++race)
        for (RaceRider& rider : race->riders) {
            const QString person = personOf(rider.identity);
            if (const auto entry = rows.entries.find(rider.identity); entry != rows.entries.end()) {
                if (const auto last = entries.find(person); last != entries.end())
                    keepNumbers(*last, *entry);
                else
                    entries.insert(person, std::move(*entry));
                rows.entries.erase(entry);
            }
            rider.identity = person;
        }
    rows.entries = std::move(entries);
}

}

std::vector<RiderStanding> fusionaCorredors(SeriesRows& rows)
{
    joinRiders(rows);
    std::vector<RiderStanding> riders;
    riders.reserve(size_t(rows.entries.size()));
    QHash<QString, size_t> rowOf;
    for (size_t race = 0; race < rows.races.size(); ++race) {
        QStringList nameless;
        for (const RaceRider& entered : rows.races[race].riders) {
            if (entered.identity.isEmpty()) {
                nameless.append(QString::number(entered.dorsal));
                continue;
            }
            auto row = rowOf.constFind(entered.identity);
            if (row == rowOf.cend()) {
                row = rowOf.insert(entered.identity, riders.size());
                riders.push_back(std::move(rows.entries[entered.identity]));
                riders.back().id = int(riders.size());
                riders.back().results.resize(rows.races.size());
                riders.back().numCursa = 0; // that of his last list may be of another event
            }
            RiderResult& result = riders[*row].results[race];
            if (result.outcome == Outcome::absent || isBetter(entered.result, result)) {
                result = entered.result;
                result.group = entered.ridden.group;
                if (result.numCursa > 0) // a race with one course leaves him in the one that he had
                    riders[*row].numCursa = result.numCursa;
            }
        }
        remark(rows, text::ridersWithoutIdentity, rows.races[race], nameless);
    }
    remarkOnNamesakes(rows, riders, rowOf);
    return riders;
}

}
