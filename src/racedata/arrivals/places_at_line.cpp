#include "racedata/arrivals/places_at_line.h"

#include "common/stored_names.h"

namespace racedata {

QHash<int, int> placesAtLine(const platform::Database& event)
{
    QHash<int, int> places;
    if (event.hasTable(tables::placesAtLine))
        event.each("SELECT id,lloc FROM " + tables::placesAtLine, {},
            [&](const platform::Row& row) { places[row.number(0)] = row.number(1); });
    return places;
}

}
