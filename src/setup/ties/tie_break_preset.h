#pragma once
#include "setup/ties/tie_breaks.h"

/// The rules by which ties are broken begin as one of the presets, by the kind of race.
namespace setup {

/// Where the rules of a race are saved for the next ones of its kind.
QString presetToSave(const Occasion& occasion, const common::Folders& folders);
/// The preset's file for a new race.
QString presetForNewRace(const Occasion& occasion, const common::Folders& folders);
/// The same when the type of a race is changed: a stage against the clock or for points gets
/// the rules of that type.
QString presetForChangedType(const Occasion& occasion, const common::Folders& folders);

/// Gives the race the rules of the preset, but for what its series has settled. Throws a Failure when it is missing or
/// incomplete; the race then keeps the rules it has.
void desempats(common::Race& race, const QString& preset);

/// Puts the rules of the race's "desempates.dat" into its record. For a file that is missing or cut
/// short the preset of its kind stands in.
void llegirdades(const common::Race& race, common::RegistreCursa& record);

/// Once `record` is of another kind, or its series has another rule of the last kilometres, the riders are ranked as
/// the chosen option has it now. `before` are the options from before.
void followOrder(const common::Race& race, common::RegistreCursa& record, const std::vector<OrderOption>& before);

}
