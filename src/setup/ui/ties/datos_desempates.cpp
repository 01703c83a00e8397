#include "setup/ui/ties/datos_desempates.h"

#include "common/texts.h"
#include "platform/text/captions.h"
#include "platform/text/numbers.h"
#include "platform/ui/boxes/enter_key.h"
#include "platform/ui/boxes/number_box.h"
#include "platform/ui/controls/controls.h"
#include "printing/texts.h"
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
    : SideWindow("DatosDesempates", std::move(shared), std::move(done), opener)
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
        const auto rules = entered();
        if (!rules)
            return;
        race().lookForForeignChanges();
        const auto settled = opened_.toStore(*rules, read());
        if (!settled)
            return say(text::settingsChangedElsewhere);
        settled->store(race());
        opened_.shown = rules;
        close();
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

    rules_ = opened_.read = read();
    ties_->display(rules_);
    teams_->display(rules_);
    opened_.shown = entered();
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

RaceRules DatosDesempates::read()
{
    return RaceRules::read(race(), [this](const QString& word) { say(word); });
}

std::optional<RaceRules> DatosDesempates::entered()
{
    if (const QString problem = teams_->maximum()->problem(); !problem.isEmpty()) {
        say(problem, teams_->maximum());
        teams_->maximum()->setFocus();
        return {};
    }
    ties_->collect(rules_);
    teams_->collect(rules_);
    return rules_;
}

bool DatosDesempates::showsWhatIsStored()
{
    race().lookForForeignChanges();
    if (read() == opened_.read)
        return true;
    say(text::settingsChangedElsewhere);
    return false;
}

void DatosDesempates::editGroups()
{
    const auto rules = entered();
    if (!rules || !showsWhatIsStored())
        return;
    open(new TeamGroupsWindow(sharedRace(), rules->grups, rules->teamRule,
        {this,
            [this](const TeamGroups& groups) {
                rules_.grups = groups;
                if (!showsWhatIsStored())
                    return;
                rules_.store(race());
                opened_ = {read(), rules_};
            }},
        this));
}

void DatosDesempates::storeAsPreset()
{
    const auto rules = entered();
    if (!rules || !platform::confirms(this, text::presetReplaced, text::storePreset) || !showsWhatIsStored())
        return;
    rules->storeAsPreset(race());
    opened_ = {read(), {}}; // some of them are the race's now, so "Continuar" stores them all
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

bool DatosDesempates::mayClose()
{
    const auto rules = entered();
    return (rules && rules == opened_.shown) || platform::agrees(this, {text::leaveUnstored});
}

}
