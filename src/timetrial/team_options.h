#pragma once
#include "timetrial/trial.h"

namespace timetrial {

/// What of a team's time its riders take into the general. Those who were dropped get what their own times count by the
/// new options.
void changeTeamOptions(Trial& trial, const std::function<void(common::RegistreCursa&)>& choose);

}
