#include "mtb/ui/screens/console_screens.h"

#include "mtb/kind_rules.h"
#include "mtb/screens/console_copies.h"
#include "mtb/texts.h"
#include "mtb/ui/screens/form_btt_pantalla.h"
#include "road/texts.h"
#include "screens/ui/big_clock/form_pantalla.h"

#include <QTimer>

namespace mtb {

using namespace std::chrono_literals;
using platform::Command;
using screens::Extent;
using screens::FormPantalla;
using screens::PublicScreen;
using ResultsScreen = LapOptions::ResultsScreen;
using Copies = Classification::Copies;

ConsoleScreens::ConsoleScreens(Desk& desk)
    : QObject(&desk)
    , desk_(desk)
{
    for (const auto signal : {&LapRace::passesChanged, &LapRace::settingsChanged})
        connect(&desk.race, signal, this, &ConsoleScreens::showLaps);
    connect(&desk.classification, &Classification::classified, this, [this](Copies copies) {
        if (desk_.race.options().resultsScreen == ResultsScreen::off)
            return;
        if (copies == Copies::ofTheLap)
            copiaMasterCRI(*desk_.event);
        handOver(Extent::results);
    });
    connect(&feed_, &screens::Feed::written, this, [this](Extent, const QString& failure) {
        if (!failure.isEmpty())
            desk_.window.say(failure);
    });
    desk.window.every(100ms, [this] { showTimes(); });
    const LapOptions& options = desk.race.options();
    if (options.bigClockOpen || options.resultsScreen == ResultsScreen::here)
        QTimer::singleShot(0, this, [this] { desk_.window.attempt([this] { reopen(); }); });
}

std::vector<Command> ConsoleScreens::commands()
{
    const auto toggleBigClock = [this] { bigClock_ ? void(bigClock_->close()) : openBigClock(); };
    const auto toggleResults
        = [this] { desk_.race.options().resultsScreen == ResultsScreen::off ? activateResults() : stopResults(); };
    return {
        Command("Command25(2)", text::bigClockOfLaps, toggleBigClock)
            .withTip(text::activaPantallaCronometrePasosVoltes)
            .ticked([this] { return !bigClock_.isNull(); }),
        Command("Command25(1)", text::resultsScreen, toggleResults)
            .withTip(text::activaPantallaVeureResultatsSactualitza)
            .ticked([this] { return desk_.race.options().resultsScreen != ResultsScreen::off; })
            .when([this] { return !rules::withSprintsEntry.holdsFor(desk_.race.timed().kind); }),
    };
}

void ConsoleScreens::reopen()
{
    if (desk_.race.options().bigClockOpen)
        openBigClock();
    if (desk_.race.options().resultsScreen == ResultsScreen::here)
        openResults();
}

void ConsoleScreens::remember(const std::function<void(LapOptions&)>& change)
{
    LapOptions options = desk_.race.options();
    change(options);
    if (options != desk_.race.options())
        desk_.race.setOptions(options);
    desk_.window.commands().refresh();
}

void ConsoleScreens::openBigClock()
{
    const bool hasOneLap = desk_.event->record().grup(1).voltes == 1;
    bigClock_ = new FormPantalla(desk_.event->record().titolCursa,
        hasOneLap ? FormPantalla::Mode::clock : FormPantalla::Mode::laps, &desk_.window);
    connect(bigClock_, &QObject::destroyed, this,
        [this] { remember([](LapOptions& options) { options.bigClockOpen = false; }); });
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
        if (const auto& group = groups[place]) {
            shown[place] = {group->title, {}};
            if (group->laps)
                shown[place]->laps = std::max(0, *group->laps - comptaVoltes(*group, desk_.race.book()));
        }
    bigClock_->showLaps(voltesPerFer(desk_.race), shown);
}

void ConsoleScreens::activateResults()
{
    copiaMasterCRI(*desk_.event);
    escriuVoltesPantalla(desk_.race);
    handOver(Extent::opening);
    const bool isHere
        = platform::confirms(&desk_.window, text::volsActivarLaPantallaAquestOrdinador, text::activarTraspasDeDades);
    remember([isHere](LapOptions& options) {
        options.resultsScreen = isHere ? ResultsScreen::here : ResultsScreen::elsewhere;
    });
    if (isHere)
        openResults();
}

void ConsoleScreens::openResults()
{
    results_ = new FormBTTPantalla(desk_.event->installation(), desk_.event->folder(), &desk_.window);
    connect(results_, &QObject::destroyed, this, &ConsoleScreens::stopResults);
    PublicScreen::present(results_);
}

void ConsoleScreens::stopResults()
{
    if (results_)
        results_->close();
    remember([](LapOptions& options) { options.resultsScreen = ResultsScreen::off; });
}

/// Beside the window: the next bib does not wait.
void ConsoleScreens::handOver(Extent extent)
{
    const auto general = desk_.classification.standingsOf({});
    feed_.send(screens::HandOff::of(*desk_.event, screens::placedAs(general.riders)), extent);
}

Command screensMenu(Desk& desk)
{
    return Command::menu("pantalles", text::activarPantalla, (new ConsoleScreens(desk))->commands());
}

}
