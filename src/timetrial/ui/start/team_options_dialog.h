#pragma once
#include "timetrial/ui/trial_dialog.h"

namespace timetrial {

/// Asks what of a team's time its riders take into the general.
class TeamOptionsDialog : public TrialDialog {
public:
    TeamOptionsDialog(Trial& trial, QWidget* opener);
};

}
