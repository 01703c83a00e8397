#include "mtb/ui/screens/console_screens.h"

#include "common/series/series_record.h"
#include "mtb/kind_rules.h"
#include "mtb/screens/console_copies.h"
#include "mtb/screens/screen_groups.h"
#include "mtb/texts.h"
#include "mtb/ui/screens/form_btt_pantalla.h"
#include "platform/failure.h"
#include "platform/ui/windows/placement.h"
#include "screens/files/remote_files.h"
#include "screens/texts.h"
#include "screens/ui/big_clock/form_pantalla.h"
#include "screens/ui/remote/form_control_pantalla.h"
#include "timetrial/texts.h"

#include <QEvent>
#include <QTimer>

namespace mtb {

using namespace std::chrono_literals;
using platform::Command;
using screens::FormPantalla;
using screens::PublicScreen;
using ResultsScreen = LapOptions::ResultsScreen;

namespace {

/// For whoever shows `temps`: with penalty and bonuses, by which they are ranked.
std::vector<Rider> withTotals(std::vector<Rider> riders)
{
    for (Rider& rider : riders)
        rider.temps = rider.tempsTotal;
    return riders;
}

}

ConsoleScreens::ConsoleScreens(Desk& desk)
    : QObject(&desk)
    , desk_(desk)
    , link_(desk.window, [this] { return handOff(); })
    , livePage_(desk.window, *desk.event, [this] { return [page = livePage()] { return page; }; })
{
    link_.publishGeneralWhile([this] { return livePage_.isOn(); });
    link_.whenScreenCloses([this] { stopResults(); });
    for (const auto signal : {&LapRace::passesChanged, &LapRace::settingsChanged})
        connect(&desk.race, signal, this, &ConsoleScreens::showLaps);
    connect(&desk.classification, &Classification::classified, this, &ConsoleScreens::classified);
    desk.window.every(100ms, [this] { showTimes(); });
    const LapOptions& options = desk.race.options();
    if (options.bigClockOpen || options.resultsScreen != ResultsScreen::off)
        platform::whenInFront(desk_.window, [this] { reopen(); });
}

std::vector<Command> ConsoleScreens::commands()
{
    const auto isOn = [this] { return desk_.race.options().resultsScreen != ResultsScreen::off; };
    const auto showBigClock = [this] { bigClock_ ? bigClock_->bringToFront() : openBigClock(); };
    const auto showResults = [this, isOn] {
        if (results_)
            results_->bringToFront();
        else if (!link_.bringToFront())
            isOn() ? stopResults() : activateResults();
    };
    const auto toggleControl = [this] { remoteControl_ ? void(remoteControl_->close()) : openRemoteControl(); };
    const auto toggleLivePage = [this] { livePage_.isOn() ? livePage_.turnOff() : livePage_.turnOn(); };
    const bool isOfSeries = common::isOfSeriesByTime(*desk_.event);
    return {
        Command("Command25(2)", text::bigClockOfLaps, showBigClock)
            .withTip(text::activaPantallaCronometrePasosVoltes)
            .ticked([this] { return !bigClock_.isNull(); }),
        Command("Command25(1)", isOfSeries ? text::screenOfSeries : text::resultsScreen, showResults)
            .withTip(text::activaPantallaVeureResultatsSactualitza)
            .ticked(isOn)
            .when([this] { return !rules::withSprintsEntry.holdsFor(desk_.race.timed().kind); }),
        Command("Command25(0)", text::controlDeLaPantallaRemota, toggleControl).ticked([this] {
            return !remoteControl_.isNull();
        }),
        Command("Command5(7)", text::liveWebPage, toggleLivePage)
            .withTip(text::activeCreacioPaginaHtmlCBrunvel)
            .ticked([this] { return livePage_.isOn(); }),
    };
}

/// What the console has said since it opened stays in its message line.
void ConsoleScreens::reopen()
try {
    const LapOptions options = desk_.race.options();
    if (options.bigClockOpen)
        openBigClock();
    if (options.resultsScreen == ResultsScreen::off)
        return;
    // The display folder may hold another race by now.
    const bool isHere = options.resultsScreen == ResultsScreen::here;
    const bool isOfSeries = common::isOfSeriesByTime(*desk_.event);
    link_.open(isHere && isOfSeries ? screens::ScreenLink::Where::here : screens::ScreenLink::Where::elsewhere);
    if (isHere && !isOfSeries)
        openResults();
} catch (const platform::Failure& failure) {
    desk_.window.say(failure.message());
}

void ConsoleScreens::remember(const std::function<void(LapOptions&)>& change)
{
    LapOptions options = desk_.race.options();
    change(options);
    if (options != desk_.race.options())
        desk_.race.setOptions(options);
    desk_.window.commands().refresh();
}

std::vector<Rider> ConsoleScreens::ranked() const
{
    const Standings& shown = desk_.classification.standings();
    return shown.view.kind == View::Kind::general ? shown.riders : desk_.classification.standingsOf({}).riders;
}

screens::HandOff ConsoleScreens::handOff() const
{
    const bool areGroupsApart = desk_.race.timed().repeatedCategories;
    return screens::HandOff::of(
        *desk_.event, screens::placedAs(areGroupsApart ? desk_.classification.groupByGroup() : ranked()));
}

std::vector<Rider> ConsoleScreens::rankedApart() const
{
    return desk_.race.timed().areGroupsApart() ? desk_.classification.groupByGroup() : ranked();
}

std::vector<Rider> ConsoleScreens::rankedWithTotals() const
{
    std::vector<Rider> riders = withTotals(ranked());
    const auto& teams = desk_.race.timed().entriesOfTeams;
    for (Rider& rider : riders)
        if (const auto team = teams.find(rider.id); team != teams.end())
            rider.categoria = team->second.categoria; // the remote screen may show some categories alone
    return riders;
}

void ConsoleScreens::classified(Classification::Copies copies)
try {
    writeRemoteRows();
    livePage_.renew();
    if (desk_.race.options().resultsScreen == ResultsScreen::off)
        return;
    link_.resultEntered();
    if (copies == Classification::Copies::ofTheLap)
        copyForScreens();
} catch (const platform::Failure& failure) {
    desk_.window.say(failure.message()); // never a box: bibs are being typed
}

void ConsoleScreens::openBigClock()
{
    const bool hasOneLap = desk_.event->record().grup(1).voltes == 1;
    bigClock_ = new FormPantalla(desk_.event->record().titolCursa,
        hasOneLap ? FormPantalla::Mode::clock : FormPantalla::Mode::laps, &desk_.window);
    connect(bigClock_, &QObject::destroyed, this, [this] {
        bigClock_.clear();
        remember([](LapOptions& options) { options.bigClockOpen = false; });
    });
    showLaps();
    showTimes();
    PublicScreen::present(bigClock_);
    remember([](LapOptions& options) { options.bigClockOpen = true; });
}

void ConsoleScreens::showTimes()
{
    if (!bigClock_)
        return;
    const auto now = desk_.race.clock().reading();
    const Leader& leader = desk_.race.leader();
    bigClock_->showTimes(now, now && leader.laps > 0 ? *now - leader.lastPass : common::RaceTime());
}

void ConsoleScreens::showLaps()
{
    if (!bigClock_)
        return;
    std::array<std::optional<screens::GroupLaps>, FormPantalla::mostGroups> shown;
    const auto groups = carregaGrupsPantalla(desk_.race.timed());
    for (size_t place = 0; place < groups.size(); ++place)
        if (const auto& group = groups[place])
            shown[place] = {group->title, std::max(0, group->laps - comptaVoltes(*group, desk_.race.book()))};
    bigClock_->showLaps(voltesPerFer(desk_.race), shown);
}

void ConsoleScreens::copyForScreens()
{
    copiaMasterCRI(*desk_.event);
    escriuVoltesPantalla(desk_.race);
}

void ConsoleScreens::activateResults()
{
    using Where = screens::ScreenLink::Where;
    std::optional<Where> where;
    if (common::isOfSeriesByTime(*desk_.event)) {
        where = link_.askWhere();
        if (!where)
            return;
        link_.open(*where);
    } else {
        copyForScreens();
        link_.open(Where::elsewhere);
        where = link_.askWhetherHere();
        if (where == Where::here)
            openResults();
    }
    remember([where](LapOptions& options) {
        options.resultsScreen = where == Where::here ? ResultsScreen::here : ResultsScreen::elsewhere;
    });
}

void ConsoleScreens::openResults()
{
    results_ = new FormBTTPantalla(desk_.event->installation(), desk_.event->folder(), &desk_.window);
    connect(results_, &QObject::destroyed, this, [this] {
        results_.clear();
        stopResults();
    });
    PublicScreen::present(results_);
}

void ConsoleScreens::stopResults()
{
    if (results_)
        results_->close();
    link_.close();
    remember([](LapOptions& options) { options.resultsScreen = ResultsScreen::off; });
}

void ConsoleScreens::openRemoteControl()
{
    const auto classify = [this] {
        desk_.classify();
        writing_.finish();
        return rankedWithTotals();
    };
    remoteControl_ = new screens::FormControlPantalla(desk_.event, classify, &desk_.window);
    platform::Window::openBeside(remoteControl_);
}

/// The next bib does not wait for it.
void ConsoleScreens::writeRemoteRows()
{
    writing_.run(
        [&installation = desk_.event->installation(), riders = rankedWithTotals(), folder = desk_.event->folder(),
            title = desk_.event->record().titolCursa.trimmed()] {
            screens::escriurePantalla(installation, folder, title, riders);
        },
        [this](const QString& failure) {
            if (!failure.isEmpty())
                desk_.window.say(text::transferFailed.with(failure));
        });
}

printing::LivePage ConsoleScreens::livePage() const
{
    const Standings& shown = desk_.classification.standings();
    const bool isOfGroup = shown.view.kind == View::Kind::group;
    return {.title = isOfGroup ? shown.title.simplified() : desk_.event->record().titolCursa,
        .riders = withTotals(isOfGroup ? shown.riders : rankedApart()),
        .volta = desk_.race.lapOfRace(),
        .voltes = desk_.race.timed().laps};
}

Command screensMenu(Desk& desk)
{
    return Command::menu("pantalles", text::activarPantalla, (new ConsoleScreens(desk))->commands());
}

}
