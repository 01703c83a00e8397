#pragma once
#include "common/race/race.h"
#include "racedata/track/event_kinds.h"

#include <array>
#include <vector>

namespace racedata {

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

    /// A key becomes the name of a table and of files: an event with any but letters, digits and "_" in it is left out.
    static TrackEvents read(const QString& folder);
    void write(const QString& folder) const;

    /// So many of each kind: known events stay as they are, others begin anew.
    TrackEvents with(const TrackEventCounts& counts) const;
    bool operator==(const TrackEvents&) const = default;
};

/// Gives one event another caption; every other line stays as it is. A Failure when the list is cut short.
void renameEvent(const QString& folder, const QString& clau, const QString& titol);

TrackEventCounts trackEventCounts(const common::RegistreCursa& record);

/// By which events the riders of a meeting are ranked: "TODOS: Scratch, Eliminació". Those of a further group rank
/// whoever has ridden in none of the groups before, and are named where there is somebody. None in other races.
QStringList countedEvents(const common::Race& race);

/// The tables of a track meeting's events, each with the riders entered in it. None in other races.
QStringList eventTables(const common::Race& race);

}
