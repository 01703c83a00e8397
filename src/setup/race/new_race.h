#pragma once
#include "common/race/race.h"
#include "common/series/registre_challenge.h"
#include "setup/race/race_offer.h"

#include <functional>

/// What a race gets before its settings are shown for the first time.
namespace setup {

/// Marks a race that has just been made.
void marcaCursaNova(const QString& folder);
void treuMarcaCursaNova(const QString& folder);
/// From then until its settings have been accepted once.
bool esCursaNova(const common::Race& race);

/// Gives a new race its table of categories, what its challenge or stage race hands down, and
/// the values that such a race usually has. `say` gets a word for the operator for each file that
/// cannot be used; the race then begins without it.
void valorsCursaNova(common::Race& race, const std::function<void(const QString&)>& say);

/// The settings of its series keep what races that are made there later begin with. For the first race.
void handDownToSeries(const common::RegistreCursa& record, common::RegistreChallenge& settings);
/// Races that are made in its series from now on begin with the categories of this one.
void handOnCategories(const common::Race& race);

/// Gives a race whose type was changed the rules of that type, but for what a stage shares with its tour. `before`:
/// with the type that it had.
void takeRulesOfType(common::Race& race, const Occasion& before);

/// A challenge adds up what its races give the teams. So one that is new there ranks them like the race before it, the
/// first one like the second; one that was set up elsewhere keeps its own way, unless either goes by groups, which the
/// races share.
void takeTeamRule(common::Race& race);

}
