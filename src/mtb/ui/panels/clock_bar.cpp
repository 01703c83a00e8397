#include "mtb/ui/panels/clock_bar.h"

#include "capture/texts.h"
#include "common/ui/race_buttons.h"
#include "common/ui/time_box.h"
#include "mtb/chips/chip_passes.h"
#include "mtb/passes/typed_start.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/text/listed.h"
#include "platform/ui/controls/figure.h"
#include "timetrial/texts.h"
#include "tools/texts.h"

#include <QBoxLayout>

namespace mtb {

using common::RaceTime;
using platform::Command;
using platform::on;

namespace {

constexpr RaceTime oneMinute = RaceTime::ofSeconds(60);

/// Nothing for an empty text; a Failure for one that is no time of day.
std::optional<RaceTime> timeOfDay(const QString& typed)
{
    const auto hour = RaceTime::parse(typed.trimmed());
    if (!typed.trimmed().isEmpty() && (!hour || *hour >= common::wholeDay))
        throw platform::Failure(text::lapStartIsNoHour.with(typed));
    return hour;
}

}

ClockBar::ClockBar(Desk& desk)
    : desk_(desk)
    , races_(new common::RaceButtons("Command10", text::cursa))
    , hour_(new common::TimeBox("Text14"))
    , clock_(new platform::Figure("Label1", text::tempsDeCursa, platform::Figure::Size::clock))
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(16);
    row->addWidget(races_);
    row->addWidget(starter_ = startControls());
    row->addWidget(clock_);

    on(races_, &common::RaceButtons::chosen, this,
        [this](int number) { desk_.window.attempt([&] { chooseRace(number); }); });
    on(hour_, &common::TimeBox::entered, this, [this] { start_->setFocus(); });
    on(&desk.race, &LapRace::settingsChanged, this, [this] { display(); });
    const int races = desk.race.timed().setup.races;
    if (races > 1)
        races_->offer(
            1, races, {text::gestionarLaPrimeraCursa, text::gestionarLaSegonaCursa, text::gestionarLaTerceraCursa});
    display();
}

QWidget* ClockBar::startControls()
{
    platform::Commands& commands = desk_.window.commands();
    const auto adding = [&](int index, const QString& sign, const QString& tip, RaceTime step) {
        const auto add = [this, step] {
            added_ = std::max(added_ + step, RaceTime());
            tick();
        };
        return platform::as(
            "race", commands.button(Command(platform::indexed("Command7", index), sign, add).withTip(tip)));
    };
    hour_->setPlaceholderText("hh:mm:ss");
    hour_->setFixedWidth(84);

    auto* controls = new QWidget;
    auto* row = new QHBoxLayout(controls);
    row->setContentsMargins({});
    row->addWidget(platform::as("caption", platform::named(new platform::Label(text::horaIniciCursa), "Label3")));
    row->addWidget(hour_);
    row->addWidget(adding(1, "−", text::resteSegonTempsIniciRavod, RaceTime() - oneMinute));
    row->addWidget(adding(0, "+", text::sumeSegonTempsIniciRavod, oneMinute));
    start_ = commands.button(
        Command("Command1", text::startLapClock, [this] { startAsTyped(); }).withTip(text::iniciaElRavod));
    row->addWidget(start_);
    row->addWidget(commands.button(
        Command("Command40", text::synchroniseLapClock, [this] { synchronise(); }).withTip(text::sincronizarHoraris)));
    return controls;
}

void ClockBar::display()
{
    races_->setCurrent(desk_.race.timed().number());
    starter_->setVisible(!desk_.race.clock().isRunning());
    tick();
}

void ClockBar::tick()
{
    clock_->setValue(desk_.race.clock().reading().value_or(added_).text());
}

bool ClockBar::takeFocus()
{
    if (desk_.race.clock().isRunning())
        return false;
    start_->setFocus();
    return true;
}

void ClockBar::chooseRace(int number)
{
    if (number == desk_.race.timed().number() || !desk_.settleRefusedBibs())
        return;
    // The race that is left gets what has passed a moment ago.
    desk_.storeTypedBibs();
    added_ = {};
    hour_->clear();
    desk_.chooseRace(number);
    if (const QString remark = remarkOnRiders(desk_.race); !remark.isEmpty())
        desk_.window.say(remark);
}

void ClockBar::start(std::optional<RaceTime> hour)
{
    if (desk_.race.clock().isRunning())
        return;
    const bool hadPasses = !desk_.race.book().isEmpty();
    const bool statesTheStart = hour && added_ == RaceTime(); // with minutes that were added the race goes on
    std::optional<std::vector<int>> keeping;
    if (!statesTheStart)
        startAnew(desk_.race, hour, added_);
    else if (keeping = startAtHour(*hour); !keeping)
        return;
    added_ = {};
    hour_->clear();
    if (keeping)
        followStart(*hour, hadPasses, *keeping);
    else if (hadPasses)
        desk_.window.say(text::passesKeepTheirTimes.with(text::borraLaVoltaActual));
    Q_EMIT desk_.bibsWanted();
}

/// The bibs whose passes keep their times; nothing when the operator doubts the hour.
std::optional<std::vector<int>> ClockBar::startAtHour(RaceTime hour)
{
    QString doubt;
    try {
        return startAt(desk_.race, hour);
    } catch (const LapsBeforeStart& found) {
        doubt = found.message();
    }
    if (!platform::confirmsLoss(&desk_.window, text::readBeforeStart, text::mantenimientCronometre, doubt))
        return {};
    return startAt(desk_.race, hour, LapsAhead::leaveOut);
}

void ClockBar::followStart(RaceTime hour, bool hadPasses, const std::vector<int>& keeping)
{
    // Reads that came before an earlier start, or were taken for reads of it, have become passes.
    const int made = ChipPasses(desk_.race, desk_.registration).followStart();
    if (made == 0 && !hadPasses)
        return;
    if (keeping.empty())
        desk_.window.report(text::passesFollowTheStart.with(hour.text()));
    else
        desk_.window.say(text::timesStayAsTyped.with(hour.text(), platform::listed(keeping)));
    desk_.soon(Desk::Due::classification);
}

void ClockBar::startAsTyped()
{
    start(timeOfDay(hour_->text()));
}

void ClockBar::synchronise()
{
    const auto typed
        = platform::askForText(this, {.text = text::startOfOtherProgram, .title = text::sincronizarHoraris});
    if (const auto hour = timeOfDay(typed.value_or(QString())))
        start(hour);
}

}
