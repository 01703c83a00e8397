#include "setup/ui/panels/teams_panel.h"

#include "platform/text/captions.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/windows/window.h"
#include "setup/texts.h"
#include "setup/ui/panels/panel.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>

namespace setup {

using common::TeamRule;
using platform::named;
using platform::on;

TeamsPanel::TeamsPanel(const common::Race& race)
    : QGroupBox(text::classificacioPorEquips)
    , kinds_(teamKindsOf(race))
    , ranked_(new platform::Options("Option3", 0, {text::clasPerEquips, text::noFerClasPerEquips}, 2))
    , details_(new QWidget)
    , rule_(new QButtonGroup(this))
    , onlyMarked_(named(new platform::CheckBox(text::nomesPuntuenElsCorredorsMarcats), "Check1"))
    , penalty_(named(new platform::CheckBox(text::applyTeamPenalty), "Check5"))
    , maximum_(new platform::NumberBox("Text7", platform::NumberBox::Kind::whole, 999))
{
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(12, 12, 12, 12);
    grid->setSpacing(8);
    grid->addWidget(ranked_, 0, 0);
    grid->addWidget(details_, 1, 0);
    grid->setRowStretch(2, 1);

    auto* details = new QGridLayout(details_);
    details->setContentsMargins(0, 0, 0, 0);
    details->setVerticalSpacing(6);
    addKinds(race, details);
    const int below = details->rowCount();
    auto* maximum = new QHBoxLayout;
    maximum->addWidget(new platform::Label(text::mostRidersOfATeam));
    maximum->addWidget(maximum_);
    maximum->addStretch(1);
    details->addWidget(onlyMarked_, below, 0, 1, 2);
    details->addWidget(penalty_, below + 1, 0, 1, 2);
    details->addLayout(maximum, below + 2, 0, 1, 2);
    details->setColumnStretch(0, 1);
    ranked_->changed = [this] { details_->setEnabled(ranked_->chosen() == 0); };
}

void TeamsPanel::addKinds(const common::Race& race, QGridLayout* into)
{
    for (int place = 0; const TeamKind& each : kinds_) {
        auto* choice = named(new platform::RadioButton(each.caption), "Option1", place++);
        choice->setToolTip(platform::caption(each.detail));
        rule_->addButton(choice, int(each.rule));
        into->addWidget(choice, int(each.rule), 0);
    }
    const auto addCommand = [&](QPushButton* button, TeamRule rule, std::function<void()>& command) {
        into->addWidget(button, int(rule), 1);
        on(button, &QPushButton::clicked, this, [&command] { command(); });
    };
    for (const TeamRule rule : {TeamRule::groupsByPoints, TeamRule::groupsByTime}) {
        auto* edit = named(new platform::Button(text::editarOpcio), "Command4", int(groups_.size()));
        groups_.emplace(rule, edit);
        addCommand(edit, rule, editGroups);
    }
    schoolPoints_ = named(new platform::Button(text::punts), "Command3");
    if (race.record().isChallenge()) {
        schoolPoints_->setEnabled(false);
        schoolPoints_->setToolTip(text::scaleOfSeriesSettings);
    }
    addCommand(schoolPoints_, TeamRule::schoolsCup, editSchoolPoints);
    on(rule_, &QButtonGroup::idClicked, this, [this] { enableKinds(); });
}

QAbstractButton* TeamsPanel::option(TeamRule rule) const
{
    return rule_->button(int(rule));
}

TeamRule TeamsPanel::chosen() const
{
    return TeamRule(rule_->checkedId());
}

void TeamsPanel::enableKinds()
{
    for (const TeamKind& each : kinds_)
        option(each.rule)->setVisible(each.offered || each.rule == chosen());
    for (const auto& [rule, button] : groups_) {
        button->setVisible(option(rule)->isVisibleTo(this));
        button->setEnabled(rule == chosen());
    }
    schoolPoints_->setVisible(option(TeamRule::schoolsCup)->isVisibleTo(this));
}

void TeamsPanel::display(const RaceRules& rules)
{
    ranked_->choose(!rules.clasEquips);
    details_->setEnabled(rules.clasEquips);
    option(rules.teamRule)->setChecked(true);
    onlyMarked_->setChecked(rules.nomesMarcats);
    penalty_->setChecked(rules.penalitzacio);
    maximum_->setNumber(rules.maximCorredors);
    enableKinds();
}

void TeamsPanel::collect(RaceRules& rules) const
{
    rules.clasEquips = ranked_->chosen() == 0;
    rules.teamRule = chosen();
    rules.nomesMarcats = rules.clasEquips && onlyMarked_->isChecked();
    rules.penalitzacio = penalty_->isChecked();
    rules.maximCorredors = maximum_->whole();
}

}
