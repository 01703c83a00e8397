#include "racedata/timing/departures.h"

#include "platform/files/files.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

/// "147,0,00:11:00:000,00:31:00:000": whose, in which run, and the arrival that counts instead.
QString lineOf(const Starter& starter, int serie, RaceTime departure)
{
    const auto arrival = starter.arrival({serie});
    return QString("%1,%2,%3,%4")
        .arg(starter.id)
        .arg(serie)
        .arg(departure.textWithThousandths(), arrival ? arrival->textWithThousandths() : QString());
}

QStringList linesOf(const Starters& starters)
{
    QStringList lines;
    for (const Starter& starter : starters)
        for (const auto& [serie, departure] : starter.departures)
            lines.append(lineOf(starter, serie, departure));
    return lines;
}

}

void readDepartures(const common::Race& race, Starters& starters)
{
    for (const QString& line : platform::readLines(race.file(departuresFile)).value_or(QStringList())) {
        const QStringList items = line.split(u',');
        const auto starter = std::ranges::find(starters, items.value(0).toInt(), &Starter::id);
        const int serie = items.value(1).toInt();
        const auto departure = RaceTime::parse(items.value(2));
        if (starter != starters.end() && departure && lineOf(*starter, serie, *departure) == line)
            starter->departures.emplace(serie, *departure);
    }
}

void storeDepartures(const common::Race& race, const Starters& before, const Starters& after)
{
    if (const QStringList lines = linesOf(after); lines != linesOf(before))
        platform::writeLines(race.file(departuresFile), lines);
}

}
