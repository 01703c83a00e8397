#pragma once
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/options.h"
#include "setup/ties/race_rules.h"

#include <QGroupBox>

#include <functional>
#include <map>

class QAbstractButton;
class QButtonGroup;
class QCheckBox;
class QGridLayout;
class QPushButton;

namespace setup {

/// Whether and how the teams of the race are ranked.
class TeamsPanel : public QGroupBox {
public:
    explicit TeamsPanel(const common::Race& race);

    void display(const RaceRules& rules);
    void collect(RaceRules& rules) const;
    platform::NumberBox* maximum() const { return maximum_; }

    /// Called for the commands beside the kinds that have more to set.
    std::function<void()> editGroups;
    std::function<void()> editSchoolPoints;

private:
    void addKinds(const common::Race& race, QGridLayout* into);
    void enableKinds();
    QAbstractButton* option(common::TeamRule rule) const;
    common::TeamRule chosen() const;

    std::vector<TeamKind> kinds_;
    platform::Options* ranked_;
    QWidget* details_;
    QButtonGroup* rule_;
    std::map<common::TeamRule, QPushButton*> groups_; ///< edit what these rules go by
    QPushButton* schoolPoints_;
    QCheckBox* onlyMarked_;
    QCheckBox* penalty_;
    platform::NumberBox* maximum_;
};

}
