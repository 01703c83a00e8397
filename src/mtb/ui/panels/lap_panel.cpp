#include "mtb/ui/panels/lap_panel.h"

#include "mtb/texts.h"
#include "mtb/ui/console/console_menus.h"
#include "mtb/ui/console/sprints_command.h"
#include "platform/text/numbers.h"
#include "platform/ui/controls/figure.h"
#include "results/texts.h"
#include "sprints/texts.h"
#include "tools/texts.h"

#include <QBoxLayout>
#include <QEvent>

namespace mtb {

using platform::as;
using platform::Figure;
using platform::Label;
using platform::named;

LapPanel::LapPanel(Desk& desk)
    : desk_(desk)
    , lap_(as("watched", named(new Label, "Label7")))
    , laps_(as("watched", platform::withTip(text::dobleclikCambiarNumeroVoltesKms, named(new Label, "Label10"))))
    , lapTime_(new Figure("Label5", {}, Figure::Size::count, Figure::Caption::above))
    , left_(new Figure("Label20", text::faltaVolta, Figure::Size::count, Figure::Caption::above))
    , checkpoint_(as("caption", named(new Label, "Label64")))
    , distance_(as("caption", named(new Label, "Label51")))
{
    setObjectName("Frame2");
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(8, 4, 8, 4);
    row->addWidget(lap_);
    row->addWidget(as("watched", new Label(text::de)));
    row->addWidget(laps_);
    for (QWidget* each : std::initializer_list<QWidget*>{lapTime_, left_, checkpoint_, distance_}) {
        row->addSpacing(8);
        row->addWidget(each);
    }
    row->addStretch(1);
    row->addWidget(desk.window.commands().button(
        platform::Command("Command5(0)", text::newLap, [this] { desk_.changeLap(); })
            .withTip(text::iniciarUnaVoltaNova)
            .when([this] { return desk_.race.hasNextLap() && !desk_.race.showsEarlierLap(); })));

    row->addWidget(desk_.window.commands().button(
        sprintsCommand(desk_, "sprints", text::sprints).withTip(text::firstFourToSprints)));
    laps_->installEventFilter(this);
    for (const auto signal : {&LapRace::passesChanged, &LapRace::settingsChanged})
        platform::on(&desk.race, signal, this, [this] { display(); });
    platform::on(&desk.classification, &Classification::changed, this, [this] { display(); });
    display();
}

void LapPanel::addPointState(QWidget* state)
{
    pointState_ = state;
    auto* row = static_cast<QHBoxLayout*>(layout());
    row->insertWidget(row->indexOf(checkpoint_) + 1, state);
    display();
}

void LapPanel::display()
{
    const LapRace& race = desk_.race;
    const bool oneList = race.options().hasOneList(race.timed());
    // With checkpoints on the way, the "laps" are those checkpoints and the finish.
    const bool checkpoints = race.race().record().passosIntermedis > 0;
    const bool last = race.voltaVista() >= race.timed().laps;
    setTitle(!checkpoints ? text::volta : last ? text::pasFinal : text::pasIntermig2180);
    lap_->setNum(race.options().singleEntry ? race.leader().laps : race.voltaVista());
    laps_->setNum(race.timed().laps);
    lapTime_->setCaption(QString(oneList ? text::diferenciaAl1 : text::tempsDeLaVolta).simplified());
    lapTime_->setVisible(!checkpoints);
    left_->setVisible(!checkpoints && !oneList && race.voltaActual() > 1 && race.clock().isRunning());
    checkpoint_->setText(QString("%1 - %2").arg(race.voltaVista()).arg(text::pasIntermig2180));
    checkpoint_->setVisible(checkpoints && !last);
    // Where categories are repeated, one group counts at a time.
    const int group = desk_.classification.filters().grupClassificacio;
    distance_->setVisible(group > 0);
    if (group > 0) {
        const QString km = platform::decimalText(race.timed().setup.group(group).km, u',');
        distance_->setText(QString("%1 - %2 %3").arg(group).arg(km, text::kms.trimmed()));
    }
    if (pointState_)
        pointState_->setVisible(checkpoints && !last && race.clock().isRunning());
    tick();
}

void LapPanel::tick()
{
    const auto now = desk_.race.clock().reading();
    const common::RaceTime lapTime = now ? desk_.race.lapTimeAt(*now) : common::RaceTime();
    const common::RaceTime left = desk_.race.leader().lastLap - lapTime;
    lapTime_->setValue(std::max(lapTime, common::RaceTime()).text());
    left_->setValue(left.magnitude().text());
    left_->setAlarm(left.isNegative());
}

bool LapPanel::eventFilter(QObject*, QEvent* event)
{
    if (event->type() != QEvent::MouseButtonDblClick)
        return false;
    if (const platform::Command change = lapsAndDistances(desk_); change.isOn())
        desk_.window.attempt(change.run);
    return true;
}

}
