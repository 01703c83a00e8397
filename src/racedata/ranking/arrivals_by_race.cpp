#include "racedata/ranking/arrivals_by_race.h"

#include "common/stored_names.h"
#include "racedata/kind_rules.h"
#include "racedata/ranking/arrivals.h"
#include "racedata/texts.h"
#include "racedata/timing/lap_field.h"

#include <algorithm>
#include <set>

namespace racedata {

ArrivalsByRace::ArrivalsByRace(platform::Transaction& riders, const common::Race& event)
    : riders_(riders)
    , event_(event)
{
    if (!isTimedByLaps(event)) // there the laps tell the order
        before_ = racesOfArrived();
}

QHash<int, int> ArrivalsByRace::racesOfArrived() const
{
    QHash<int, int> races;
    const auto enter = [&](const Condition& riders, int race) {
        const Condition arrived = Condition{"retirat IN ('','F')", {}} && riders;
        riders_.database().each("SELECT id FROM " + tables::riders + arrived.where(), arrived.values,
            [&](const platform::Row& row) { races[row.number(0)] = race; });
    };
    const int count = racesOf(event_.record(), event_.kind());
    if (count > 1)
        enter({}, 0);
    for (int number = 1; number <= count && !races.isEmpty(); ++number)
        if (const EventRace race = EventRace::of(event_, number); race.numCursa || !race.categories.isEmpty())
            enter(race.condition(), number);
    return races;
}

QString ArrivalsByRace::follow()
{
    if (before_.isEmpty())
        return {};
    std::set<int> joined;
    const QHash<int, int> now = racesOfArrived();
    for (const auto& [id, race] : now.asKeyValueRange())
        if (race > 0 && before_.value(id, race) != race)
            joined.insert(race);
    QStringList guessed;
    for (const int race : joined)
        if (!rules::startsApart.holdsFor(kindOfRace(event_, race)))
            guessed += arrange(race);
    return guessed.isEmpty() ? QString() : text::orderOfArrivalGuessed.with(guessed.join(", "));
}

QStringList ArrivalsByRace::arrange(int race)
{
    const Arrivals before
        = Arrivals::read(riders_, EventRace::of(event_, race), kindOfRace(event_, race), tiedPoints(event_.record()));
    const Arrivals::Rows arrived = before.arrived();
    const auto raceBefore = [&](const Arrivals::Row& rider) { return before_.value(rider->id, race); };
    Arrivals::Rows joining;
    std::ranges::copy_if(
        arrived, std::back_inserter(joining), [&](const Arrivals::Row& rider) { return raceBefore(rider) != race; });
    Arrivals after = before;
    after.joinByTime(joining);
    Arrivals::store(riders_, before, after);

    QStringList guessed;
    for (const Arrivals::Row& rider : joining) {
        const auto isLevel = [&](const Arrivals::Row& other) {
            return raceBefore(other) != raceBefore(rider) && resultOf(*other) == resultOf(*rider);
        };
        if (rider->exequoArr == "*" || std::ranges::any_of(arrived, isLevel))
            guessed.append(QString::number(rider->dorsal));
    }
    return guessed;
}

}
