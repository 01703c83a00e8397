#include "timetrial/track_event.h"

namespace timetrial {

namespace {

enum class Ridden { againstTheClock, keirin, pursuit };

struct EventKind {
    const char* keyBegins;
    const char* distance;
    Ridden ridden = Ridden::againstTheClock;
};

constexpr EventKind kinds[] = {
    {"Velocidad_", "200 mts"},
    {"Mts_200_", "200 mts"},
    {"Mts500_", "500 mts"},
    {"Kilometre_", "Kilometro"},
    {"VueltaLanzada_", "Vuelta Lanzada"},
    {"Persecucion_", "", Ridden::pursuit},
    {"Keirin_", "", Ridden::keirin},
};

EventKind kindOf(const QString& table)
{
    for (const EventKind& kind : kinds)
        if (table.startsWith(QLatin1String(kind.keyBegins)))
            return kind;
    return {"", ""};
}

}

QString TrackEvent::distance() const
{
    return kindOf(table).distance;
}

bool TrackEvent::hasOnlyStartOrder() const
{
    return kindOf(table).ridden != Ridden::againstTheClock;
}

bool TrackEvent::isPursuit() const
{
    return kindOf(table).ridden == Ridden::pursuit;
}

}
