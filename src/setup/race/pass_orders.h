#pragma once
#include "common/race/race.h"

#include <functional>

namespace setup {

/// For what the record says of passes and their points. What was entered at a pass belongs to it: its file follows
/// the pass's name, number, climb and scale, and waits while the race goes without the pass. Gives what the operator
/// should look at in the order of arrival, as `change` may also say who rides.
QString changePasses(common::Race& race, const std::function<void(common::RegistreCursa&)>& change);

/// Passes where riders were entered, and which the race loses with a classification that `after` no longer holds.
QStringList enteredPassesLost(const common::Race& race, const common::RegistreCursa& after);

}
