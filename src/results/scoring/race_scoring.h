#pragma once
#include "common/race/race.h"
#include "common/values/category_set.h"
#include "setup/categories/category_selection.h"

/// How one race scores in its series by points.
namespace results {

/// Which scale each group of categories has, in the race's folder.
constexpr auto groupScalesName = "puntsGrups.dat";

/// The numbers are those of the race's record.
enum class ByHand { nothing = 1, additional, everything };

struct RaceScoring {
    QString riderScale; ///< titles; where nothing was chosen the first that the series offers
    QString teamScale; ///< empty where the series offers none for teams: they get no points
    /// Where the series has different scales by category: each set of categories, with its scale's title.
    setup::CategorySelection groupScales;
    ByHand ridersByHand = ByHand::nothing;
    ByHand teamsByHand = ByHand::nothing;
    int racesHeld = 1; ///< with this one
    int racesThatCount = 0; ///< as the race's `provesPuntuables`
    int riderPercent = 0; ///< of the races in which one must take part; 0 for none
    int teamPercent = 0;

    static RaceScoring of(const common::Race& race);
    /// What the race does not say of the races that count is taken over from those before it.
    static RaceScoring proposedFor(const common::Race& race);
    /// Into the race's record and folder.
    void store(common::Race& race) const;

    /// It leaves what counts to the races before this one; where they say nothing, all do.
    bool limitsNothing() const { return racesThatCount == 0 && riderPercent == 0 && teamPercent == 0; }

    /// The riders' scale, unless one was chosen for these categories.
    QString scaleFor(const common::CategorySet& categories) const;

    bool operator==(const RaceScoring&) const = default;
};

/// A race of a challenge by points: the operator settles its scoring before it is classified.
bool isScoredByOperator(const common::Race& race);

/// Whether its classification takes the penalty for too few riders off its teams' points. Where it doesn't, that is
/// left to the standings of the series.
bool penalisesTeams(const common::RegistreCursa& race, const common::RaceKind& kind);

/// Stores the usual choices where a race that gives points has none yet.
void storeUsualScoring(common::Race& race);

/// What the scale gives its first place; 0 when there is no such scale.
double pointsOfFirstPlace(const common::Race& race, const QString& scale);

}
