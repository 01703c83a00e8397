#pragma once
#include "common/race.h"
#include "platform/text.h"

#include <array>
#include <vector>

namespace racedata {

/// A kind of event that a track meeting can hold, and how many of it the record says.
struct TrackEventKind {
    platform::Text nom;
    const char* prefix; ///< "Velocidad_": begins the keys of its events
    int common::RegistreCursa::*nombre;
    bool offered = true; ///< the events for teams cannot be chosen
};
const std::array<TrackEventKind, 13>& trackEventKinds();

/// One event of a meeting. Its key names its table in the race's database and its scale.
struct TrackEvent {
    /// The general classifications of the meeting that it can score for.
    enum Group { todos, fondistas, velocistas, feminas };

    QString clau;
    QString titol;
    std::array<bool, 4> puntua{}; ///< by Group
    QString reserva; ///< a line that others may have written

    /// As such an event begins: by its kind it scores for some groups.
    static TrackEvent of(const QString& clau);
    bool operator==(const TrackEvent&) const = default;
};
inline constexpr std::array trackGroups = {"TODOS", "FONDISTAS", "VELOCISTAS", "FEMINAS"};

using TrackEventCounts = std::array<int, 13>; ///< by trackEventKinds()

/// The events of a meeting, as `Titols Pista.dat` in its folder lists them.
struct TrackEvents {
    static constexpr int most = 50;
    std::vector<TrackEvent> proves;

    static TrackEvents read(const QString& folder);
    void write(const QString& folder) const;

    /// So many of each kind: known events stay as they are, others begin anew.
    TrackEvents with(const TrackEventCounts& counts) const;
    bool operator==(const TrackEvents&) const = default;
};

TrackEventCounts trackEventCounts(const common::RegistreCursa& record);

/// The tables of a track meeting's events, each with the riders entered in it. None in other races.
QStringList eventTables(const common::Race& race);

}
