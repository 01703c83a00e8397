#include "road/arrivals/start_offsets.h"

#include "common/stored_names.h"
#include "platform/text/numbers.h"
#include "racedata/bibs/bib_rules.h"
#include "racedata/timing/start_offsets.h"
#include "road/kind_rules.h"

namespace road {

using racedata::Condition;
using racedata::Rider;

namespace {

/// What a rider's time comes from.
const QStringList timing = {"dorsal", "temps", "centesimes", "tempsTotal", "difTemps", "tempsSortida", "tempsArribada"};

std::vector<Rider> finishersOf(const platform::Database& riders, const racedata::EventRace& race)
{
    const Condition finishers = Condition::hasCrossedTheLine() && race.condition();
    return racedata::readRows<Rider>(
        riders, tables::riders, racedata::columnsNamed<Rider>(timing), finishers.where(), finishers.values);
}

QStringList withOffsetIn(const common::Race& event, const racedata::EventRace& race)
{
    if (rules::isTeamTimeTrial.holdsFor(event.kind())) // who was dropped has his own time as his arrival
        return {};
    return platform::textsOf(racedata::withOffsetLeft(finishersOf(event.database(), race)));
}

std::vector<Rider> startersOf(const common::Race& event, const racedata::EventRace& race)
{
    auto riders = racedata::readRows<Rider>(event.database(), tables::riders,
        racedata::columnsNamed<Rider>({"copa", "dorsal", "categoria", "numCursa", "difTemps"}));
    racedata::takeFromFirstLeg(riders, racedata::EntryRules::of(event));
    std::erase_if(riders, [&](const Rider& rider) { return !race.has(rider); });
    return riders;
}

}

QStringList dorsalsWithOffset(const ArrivalBook& book)
{
    return withOffsetIn(book.race(), book.arrivals().race());
}

QStringList otherRacesWithOffset(const ArrivalBook& book)
{
    QStringList numbers;
    if (book.number() > 0)
        for (const racedata::EventRace& race : racedata::racesIn(book.race()))
            if (race.number != book.number() && !withOffsetIn(book.race(), race).isEmpty())
                numbers.append(QString::number(race.number));
    return numbers;
}

QStringList dorsalsWithOtherOffset(const ArrivalBook& book)
{
    QStringList dorsals;
    for (const racedata::Arrivals& race : book.lists()) {
        const std::vector<Rider> riders = startersOf(book.race(), race.race());
        dorsals += platform::textsOf(racedata::withOtherOffset(riders, racedata::CategoryStarts(riders)));
    }
    return dorsals;
}

QString offsetsByCategory(const ArrivalBook& book)
{
    return racedata::offsetsByCategory(startersOf(book.race(), book.arrivals().race()));
}

int restaDifTemps(ArrivalBook& book)
{
    int riders = 0;
    book.storeRiders([&](platform::Transaction& transaction) {
        const std::vector<Rider> before = finishersOf(transaction, book.arrivals().race());
        std::vector<Rider> after = before;
        racedata::restaDifTemps(after);
        riders
            = racedata::changeRows(transaction, tables::riders, before, after, racedata::columnsNamed<Rider>(timing));
    });
    return riders;
}

}
