#pragma once
#include "setup/race/race_offer.h"

/// A kind of race decides some of its settings by itself: a downhill race is a time trial, an elimination race runs on
/// a circuit. What was chosen there before waits, as the category or type may be a mistake, also one that was stored.
namespace setup {

/// That of a race with this record.
Occasion occasionOf(const common::RegistreCursa& record, const common::Race& race);

/// Gives `record` what its kind brings with it, and from `chosen` what the kind before had switched off. That one has
/// then all as it was chosen, whether it counts or not.
void settle(common::RegistreCursa& record, common::RegistreCursa& chosen, const common::Race& race);

/// What was chosen for the race as it is stored, with laps and kilometres as they were typed.
common::RegistreCursa chosenFor(const common::Race& race);
void keepChosen(const common::Race& race, const common::RegistreCursa& chosen);
/// Nobody has chosen anything for a new race.
void forgetChosen(const common::Race& race);

}
