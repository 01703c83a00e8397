#include "setup/ui/ties/datos_desempates.h"

#include "common/texts.h"
#include "platform/text/captions.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/controls.h"
#include "setup/scales/scale_task.h"
#include "setup/texts.h"
#include "setup/ui/panels/teams_panel.h"
#include "setup/ui/panels/ties_panel.h"
#include "setup/ui/scales/datos_puntos.h"
#include "setup/ui/ties/team_groups_window.h"

#include <QGridLayout>
#include <QPushButton>

namespace setup {

namespace {

/// "10 - 8 - 6"
QString pointsOf(const common::RegistreCursa& record, const SpecialScale& scale)
{
    return platform::textsOf(common::PointsScale::parse(record.*scale.camp).points).join(" - ");
}

}

DatosDesempates::DatosDesempates(std::shared_ptr<common::Race> shared, platform::Reply<> done, QWidget* opener)
    : SettingsWindow("DatosDesempates", std::move(shared), std::move(done), opener)
    , ties_(new TiesPanel(race()))
    , teams_(new TeamsPanel(race()))
    , scales_({{{}, 20, Qt::AlignLeft, [](const SpecialScale& scale) { return caption(scale.nom); }},
          {text::punts, 0, Qt::AlignLeft,
              [this](const SpecialScale& scale) { return pointsOf(race().record(), scale); }}})
{
    setTitle(text::puntuacionsDesempatsCarreraEtapa, race().record().titolCursa);
    auto* columns = new QHBoxLayout;
    columns->setSpacing(16);
    body()->addLayout(columns, 1);
    columns->addWidget(ties_);
    columns->addWidget(teams_);
    addScales(columns);

    addButton("Command2", text::desarComPredeterminat, Role::aside, [this] {
        storeAsPreset();
    })->setToolTip(text::desaLaConfiguracioActualComDeterminada);
    QPushButton* leadOn = addButton("Command1", text::continuar, Role::main, [this] {
        const auto settled = isSound() ? toStore() : std::nullopt;
        if (!settled)
            return;
        settled->store(race());
        closeStored();
    });
    leadOn->setFocus(); // what is proposed suits most races
    // Whoever comes back from there has done with it: the next Enter must not open it again.
    teams_->editGroups = [this, leadOn] {
        leadOn->setFocus();
        editGroups();
    };
    teams_->editSchoolPoints = [this, leadOn] {
        leadOn->setFocus();
        editScale(schoolTeamScaleTask(sharedRace()));
    };

    rules_ = stored();
    ties_->display(rules_);
    teams_->display(rules_);
    begin(rules_);
    showScales();
}

void DatosDesempates::addScales(QBoxLayout* into)
{
    auto* grid = sheet(into, text::puntsRepartirMuntanyaMetesVolantsEtc, 1);
    auto* list = new platform::Grid("Combo2");
    list->setRows(&scales_);
    list->setSelectionMode(QAbstractItemView::SingleSelection);
    list->setMinimumWidth(320);
    auto* edit = platform::named(new platform::Button(text::mantenimentoPuntuacions), "editScale");
    grid->addWidget(list, 0, 0);
    grid->addWidget(edit, 1, 0);
    const auto open
        = [this](int row) { editScale(raceScaleTask(sharedRace(), specialScales()[size_t(std::max(0, row))])); };
    platform::on(list, &platform::Grid::chosen, this, open);
    platform::on(edit, &QPushButton::clicked, this, [list, open] { open(list->currentRow()); });
}

void DatosDesempates::showScales()
{
    scales_.show({specialScales().begin(), specialScales().end()});
}

void DatosDesempates::editScale(const ScaleTask& task)
{
    open(new Datos_Puntos(task, {this, [this](const std::optional<ScaleSheet>&) { showScales(); }}, this));
}

RaceRules DatosDesempates::stored()
{
    race().lookForForeignChanges();
    return RaceRules::read(race(), [this](const QString& word) { say(word); });
}

RaceRules DatosDesempates::entered()
{
    ties_->collect(rules_);
    teams_->collect(rules_);
    return rules_;
}

bool DatosDesempates::isSound()
{
    const QString problem = teams_->maximum()->problem();
    if (problem.isEmpty())
        return true;
    say(problem, teams_->maximum());
    teams_->maximum()->setFocus();
    return false;
}

void DatosDesempates::editGroups()
{
    if (!isSound() || !showsWhatIsStored())
        return;
    const RaceRules rules = entered();
    open(new TeamGroupsWindow(sharedRace(), rules.grups, rules.teamRule,
        {this,
            [this](const TeamGroups& groups) {
                rules_.grups = groups;
                if (!showsWhatIsStored())
                    return;
                // The other rules wait for "Continuar" of this window.
                const auto putGroups = [this](RaceRules& stored) {
                    stored.teamRule = rules_.teamRule;
                    stored.grups = rules_.grups;
                };
                RaceRules withGroups = opened_.read;
                putGroups(withGroups);
                withGroups.store(race());
                opened_.read = stored();
                if (opened_.shown)
                    putGroups(*opened_.shown);
            }},
        this));
}

void DatosDesempates::storeAsPreset()
{
    if (!isSound() || !platform::confirms(this, text::presetReplaced, text::storePreset) || !showsWhatIsStored())
        return;
    entered().storeAsPreset(race());
    opened_ = {stored(), {}}; // some of them are the race's now, so "Continuar" stores them all
}

void DatosDesempates::showEvent(QShowEvent* event)
{
    SideWindow::showEvent(event);
    enter_.goOn();
}

void DatosDesempates::keyPressEvent(QKeyEvent* event)
{
    if (!platform::isEnter(*event) || !enter_.isTyped())
        SideWindow::keyPressEvent(event);
}

}
