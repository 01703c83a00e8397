#pragma once
#include "common/race/race.h"
#include "setup/ties/team_groups.h"
#include "setup/ties/tie_breaks.h"

namespace setup {

/// How a race is ranked, as the operator chooses it in one window: ties, passes, teams. It is
/// kept in three places that must agree: `desempates.dat`, `clasEquips.txt` and the race's
/// record; for the races of a series also in the series' record.
struct RaceRules {
    int opcioGeneral = 0; ///< place in generalOptions()
    PassTieBreak passos;
    bool passosDeLaSerie = false; ///< the series has settled them for all its races
    int modeExequo = 0; ///< 1: tied riders get the mean of their places

    bool clasEquips = true; ///< teams are ranked at all
    common::TeamRule teamRule = common::TeamRule::timesOfThree;
    TeamGroups grups; ///< for the rules by groups of categories
    bool nomesMarcats = false;
    bool penalitzacio = false;
    int maximCorredors = 0; ///< of a team on the list; 0 without a limit

    /// What a damaged file lacks takes its default, and `say` gets a word for the operator.
    static RaceRules read(const common::Race& race, const std::function<void(const QString&)>& say);

    /// Stores them as the rules of the race. Without a team classification, or with marked
    /// riders only, the teams of the race are formed anew.
    void store(common::Race& race) const;
    /// The same, and new races of this kind begin with these rules.
    void storeAsPreset(common::Race& race) const;

    /// Puts the rules that are shown for the race in force: those of a new race, or of one that has
    /// become another kind of race. Its series stays as it is.
    static void settle(common::Race& race);
    /// Gives the race these rules, as far as its category and its series allow them.
    static void put(common::Race& race, const TieBreaks& rules);

    bool operator==(const RaceRules&) const = default;

private:
    TieBreaks tieBreaksOf(const common::Race& race) const;
    void storeIn(common::RegistreCursa& record) const;
    void storeInRace(common::Race& race, const QString& tieBreakPath) const;
    void store(common::Race& race, const QString& tieBreakPath) const;
};

/// How the race can rank its teams.
std::vector<TeamKind> teamKindsOf(const common::Race& race);
/// How it can rank its riders, were it of this kind.
std::vector<OrderOption> generalOptionsOf(const common::Race& race, const Occasion& occasion);

/// Once the race has another type than `before`, its teams are to be ranked as is usual there, unless somebody has
/// chosen otherwise. `RaceRules::settle` puts it in force.
void followTeamRule(const common::Race& race, const Occasion& before, const Occasion& now);

}
