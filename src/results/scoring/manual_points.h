#pragma once
#include "racedata/event_race.h"
#include "racedata/rider.h"
#include "racedata/team.h"
#include "results/scoring/race_scoring.h"

class QDataStream;

/// The points that the operator gives riders and teams by hand, in `puntsAdicionals`. The classification adds them to
/// those of the scales.
namespace results {

struct ManualPoints {
    static constexpr double most = 9999;

    std::vector<racedata::Rider> riders; ///< all on the list: the classified in their order, then the others
    std::vector<racedata::Team> teams; ///< those that have a place, in their order
    std::vector<racedata::EventRace> races = {racedata::EventRace()}; ///< in which the riders are classified

    bool isEmpty() const { return riders.empty() && teams.empty(); }

    /// With the places and times that the race would get now; nothing is stored.
    static ManualPoints of(common::Race& race);

    enum class Whom { classified, everybody };
    /// One point more, or one less for those who have any.
    void addToRiders(int step, Whom whom);
    void addToTeams(int step);
    /// The rule of the regional cup, race by race: of the first fifteen, 2 points for more than a minute ahead of the
    /// sixteenth and 1 for less; 2 for everybody without a time. With fewer finishers the last one is the measure.
    void applyCupRule();

    /// Those whose points are others than in `before`, which is the same list.
    ManualPoints changedSince(const ManualPoints& before) const;
    /// Who has points, here or in the race, and loses them as `scoring` gives none by hand.
    QStringList takenAwayBy(const RaceScoring& scoring, const common::Race& race) const;
    /// Whoever is not in the lists keeps his points. Where `scoring` gives nothing by hand they are all taken away.
    void store(common::Race& race, const RaceScoring& scoring) const;
};

/// Who has how many. Read into the lists of another day, whoever is not among them keeps his.
QDataStream& operator<<(QDataStream& stream, const ManualPoints& points);
QDataStream& operator>>(QDataStream& stream, ManualPoints& points);

}
