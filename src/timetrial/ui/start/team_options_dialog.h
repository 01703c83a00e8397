#pragma once
#include "common/ui/settings_window.h"
#include "timetrial/teams/team_options.h"
#include "timetrial/ui/trial_dialog.h"

namespace platform {
class Options;
}

namespace timetrial {

/// Asks what of a team's time its riders take into the general.
class TeamOptionsDialog : public common::SettingsWindow<TeamOptions, TrialDialog> {
public:
    TeamOptionsDialog(Trial& trial, QWidget* opener);

protected:
    TeamOptions stored() override;
    TeamOptions entered() override;

private:
    bool hasLongestDelay() const;
    void showDelay();
    void accept();

    platform::Options* mode_;
    platform::NumberBox* delay_;
    platform::Options* factor_;
    platform::Options* fractions_;
};

}
