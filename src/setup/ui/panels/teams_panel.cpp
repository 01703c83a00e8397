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

using platform::named;
using platform::on;

TeamsPanel::TeamsPanel(const common::Race& race)
    : QGroupBox(text::classificacioPorEquips)
    , kinds_(teamKindsOf(race))
    , ranked_(new platform::Options("Option3", 0, {text::clasPerEquips, text::noFerClasPerEquips}, 2))
    , details_(new QWidget)
    , kind_(new QButtonGroup(this))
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
    const int below = int(kinds_.size());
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
    for (int kind = 0; kind < int(kinds_.size()); ++kind) {
        const TeamKind& each = kinds_[size_t(kind)];
        auto* option = named(new platform::RadioButton(each.caption), "Option1", kind);
        option->setToolTip(platform::caption(each.detail));
        kind_->addButton(option, kind);
        into->addWidget(option, kind, 0);
    }
    const auto addCommand = [&](QPushButton* button, int kind, std::function<void()>& command) {
        into->addWidget(button, kind, 1);
        on(button, &QPushButton::clicked, this, [&command] { command(); });
    };
    for (int i = 0; i < int(groups_.size()); ++i) {
        groups_[size_t(i)] = named(new platform::Button(text::editarOpcio), "Command4", i);
        addCommand(groups_[size_t(i)], equipsPerPunts + i, editGroups);
    }
    schoolPoints_ = named(new platform::Button(text::punts), "Command3");
    // The schools of a challenge get the points of the challenge.
    schoolPoints_->setEnabled(seriesOf(race.record()) != Series::challenge);
    addCommand(schoolPoints_, equipsCopaInfantils, editSchoolPoints);
    on(kind_, &QButtonGroup::idClicked, this, [this] { enableKinds(); });
}

void TeamsPanel::enableKinds()
{
    const int chosen = kind_->checkedId();
    for (int kind = 0; kind < int(kinds_.size()); ++kind)
        kind_->button(kind)->setVisible(kinds_[size_t(kind)].offered || kind == chosen);
    for (int i = 0; i < int(groups_.size()); ++i) {
        groups_[size_t(i)]->setVisible(kind_->button(equipsPerPunts + i)->isVisibleTo(this));
        groups_[size_t(i)]->setEnabled(chosen == equipsPerPunts + i);
    }
    schoolPoints_->setVisible(kind_->button(equipsCopaInfantils)->isVisibleTo(this));
}

void TeamsPanel::display(const RaceRules& rules)
{
    ranked_->choose(!rules.clasEquips);
    details_->setEnabled(rules.clasEquips);
    kind_->button(rules.tipusEquips)->setChecked(true);
    onlyMarked_->setChecked(rules.nomesMarcats);
    penalty_->setChecked(rules.penalitzacio);
    maximum_->setNumber(rules.maximCorredors);
    enableKinds();
}

void TeamsPanel::collect(RaceRules& rules) const
{
    rules.clasEquips = ranked_->chosen() == 0;
    rules.tipusEquips = kind_->checkedId();
    rules.nomesMarcats = rules.clasEquips && onlyMarked_->isChecked();
    rules.penalitzacio = penalty_->isChecked();
    rules.maximCorredors = maximum_->whole();
}

}
