#include "timetrial/ui/form_ravod.h"

#include "common/ui/leave_unstored.h"
#include "common/ui/race_buttons.h"
#include "platform/attempted.h"
#include "platform/text/dotted.h"
#include "platform/ui/windows/placement.h"
#include "timetrial/classification.h"
#include "timetrial/hand_off.h"
#include "timetrial/leaving.h"
#include "timetrial/start/given_starts.h"
#include "timetrial/start/start_data.h"
#include "timetrial/start/starts_by_clock.h"
#include "timetrial/teams/team_rows.h"
#include "timetrial/texts.h"
#include "timetrial/timing/recalculated_times.h"
#include "timetrial/ui/board/form_ravod_pantalla.h"
#include "timetrial/ui/classification_panel.h"
#include "timetrial/ui/start_list_grid.h"
#include "timetrial/ui/teams/form_corredors_equip.h"
#include "timetrial/ui/timing/arrival_panel.h"
#include "timetrial/ui/timing/capture_panel.h"
#include "timetrial/ui/timing/captured_panel.h"
#include "timetrial/ui/timing/chip_panel.h"

#include <QGridLayout>
#include <QTimer>

namespace timetrial {

using common::Job;
using platform::on;
using State = TrialClock::State;
using namespace std::chrono_literals;

FormRavod::FormRavod(std::shared_ptr<common::Race> race, platform::Reply<common::NextJob> closed, QWidget* opener,
    std::optional<TimedEvent> track, const platform::Clock& clock)
    : JobWindow("FormRavod", race, std::move(closed), opener)
    , trial_(race, std::move(track), clock)
    , timekeeper_(trial_)
    , screens_(*this,
          [this] {
              renewBoard();
              return handOff(trial_, timekeeper_);
          })
    , livePage_(*this, trial_.race(), [this] { return [page = livePage(trial_)] { return page; }; })
    , arrival_(new ArrivalPanel(trial_, timekeeper_))
    , startList_(new StartListGrid(trial_))
    , captured_(new CapturedPanel(trial_, timekeeper_,
          [this](int entry, int dorsal) { taking_.correct([&] { return timekeeper_.giveDorsal(entry, dorsal); }); }))
    , classification_(new ClassificationPanel(trial_, commands()))
    , taking_(*this, trial_, timekeeper_, *arrival_, *startList_)
    , chips_(new ChipPanel(*this, screens_.keys(), trial_, timekeeper_))
    , capture_(new CapturePanel(
          *this, trial_, taking_.chronometers(), [this] { display(); }, [this] { chips_->openPanel(); }))
    , desk_{*this, trial_, timekeeper_, *startList_, *classification_, screens_.keys(),
          [this] {
              displayHeading();
              display();
          },
          [this](const Row& team) { afterTime(team); }}
{
    if (!trial_.track()) {
        untilLeft_.emplace(trial_.race(), Job::timeTrialTiming);
        if (mayTransfer()) // the finish entry may have opened some for its riders
            screens_.goOnIfShown(trial_.race());
        if (hasBoard(trial_) && this->race().isBoardOpen)
            platform::whenInFront(*this, [this] { platform::guarded(this, [this] { showBoard(); }); });
    } else if (!hasOnlyStartOrder())
        recalculaTemps(trial_);
    if (trial_.hasIntermediatePoints())
        timekeeper_.choosePoint(this->race().puntControl);
    commands().setMenus(menus());
    layOutBand();
    layOut();
    layOutFooter();
    connectPanels();
    every(100ms, [this] { displayClock(); });
    every(1s, [this] {
        if (timekeeper_.catchUp())
            display();
        if (DadesCRI::read(trial_).horaPrimeraSortida != firstStart_) // another computer has put it off
            displayHeading();
    });
    keepSaying([this] { return withoutStart_; });
    keepSaying([this] { return leftOut_; });
    keepSaying([this] { return clockDiffers_; });
    displayHeading();
    display();
    resize(hasOnlyStartOrder() ? 760 : 1366, 730);
    arrival_->bibBox()->setFocus();
}

// ---- Showing

void FormRavod::refresh(common::Changes what)
{
    trial_.refresh();
    if (what & common::Change::settings)
        displayHeading();
    if (what & (common::Change::settings | common::Change::riders)) // who has changed races rides another distance
        QTimer::singleShot(0, this, [this] { platform::guarded(this, [this] { followKilometres(); }); });
    displayLater();
    screens_.resultEntered(); // also after a correction
    livePage_.renew();
}

void FormRavod::showEvent(QShowEvent* event)
{
    JobWindow::showEvent(event);
    if (!std::exchange(wasShown_, true))
        QTimer::singleShot(0, this, [this] {
            attempt([this] {
                // The program ended while one of their windows was open: the options were chosen before.
                if (trial_.entersTeamRiders())
                    teams_ = teamsWithoutRidersOrder(race(), trial_.starters());
                if (teams_.empty())
                    askForWhatIsMissing(desk_);
                enterTeamRiders();
                taking_.giveWaiting();
                followKilometres();
            });
            taking_.chronometers().goOn();
            display();
            livePage_.renew(); // what it says would be wiped away before
        });
}

void FormRavod::followKilometres()
{
    if (const QString remark = followChips(trial_); !remark.isEmpty())
        say(remark);
}

/// Whoever has stored a time shows it at once, so mostly nothing is left to do here.
void FormRavod::displayLater()
{
    isStale_ = true;
    QTimer::singleShot(0, this, [this] {
        if (isStale_)
            platform::guarded(this, [this] { display(); });
    });
}

void FormRavod::display()
{
    isStale_ = false;
    const State state = timekeeper_.clock().state();
    if (state == State::armed && !taking_.timyIsConnected())
        timekeeper_.clock().disarm();
    if (timekeeper_.clock().state() != State::armed && !waitsForChronometer_.isEmpty())
        takeBack(std::exchange(waitsForChronometer_, {}));

    startList_->display();
    arrival_->display();
    captured_->display();
    capture_->display();
    classification_->display();
    leftOut_ = remarkOnLeftOut(trial_);
    clockDiffers_ = remarkOnRunningClock(trial_);
    sayWhatStartsLack();
    QStringList problems;
    if (!platform::attempted(problems, [this] { timekeeper_.renewLastArrivals(); }) && !complains())
        say(problems.first());
    const int drawn = startList_->model()->rowCount();
    entered_->setValue(int(trial_.starters().size()));
    entered_->setAlarm(drawn > 0 && lacksStarts(trial_));
    drawn_->setValue(drawn);
    displayClock();
    commands().refresh();
}

/// Wherever nothing else is said, until it is there.
void FormRavod::sayWhatStartsLack()
{
    withoutStart_ = whoLacksStart(trial_);
    renewMessage();
    if (const QString lack = whatStartsLack(trial_); lack != startsLack_)
        takeBack(std::exchange(startsLack_, lack));
    if (said().isEmpty() && !startsLack_.isEmpty())
        say(startsLack_);
}

void FormRavod::displayHeading()
{
    const common::RegistreCursa& record = race().record();
    const QString km
        = racedata::lengthsOf(race(), trial_.isOfTeams() ? racedata::racesToClassify(race()) : trial_.racesToRank());
    QStringList details;
    if (const auto& event = trial_.track())
        details << event->title << event->distance();
    else if (trial_.cursaCRI() > 0)
        details << record.categoriaCursa << (trial_.cursaCRI() == 1 ? text::longRaceOf : text::shortRaceOf).with(km);
    else
        details << record.categoriaCursa << (trial_.km() > 0 ? text::trialDistance.with(km) : QString());
    firstStart_ = DadesCRI::read(trial_).horaPrimeraSortida;
    if (firstStart_)
        details << text::horaSortida.caption() + u' ' + hourText(firstStart_);
    setTitle(record.titolCursa, platform::dotted(details));

    races_->setCurrent(trial_.cursaCRI());
    point_->setCurrentIndex(trial_.isDownhill() ? trial_.serieActual() - 1 : trial_.puntControl());
}

void FormRavod::displayClock()
{
    showTime(*clock_, trial_, timekeeper_.clock().shown());
    arrival_->showRunningTime();
    // Spectators see it run before the first rider is in.
    if (const auto started = timekeeper_.clock().started(); std::exchange(shownStart_, started) != started)
        screens_.resultEntered();
}

/// The classification grows over the start list, never over the bib box.
void FormRavod::setWide(bool wide)
{
    if (classification_->isWide() == wide)
        return;
    grid_->addWidget(startList_, 1, 0, 2, wide ? 1 : 2);
    grid_->addWidget(classification_, 2, wide ? 1 : 2, 1, wide ? 2 : 1);
    classification_->setWide(wide);
    commands().refresh();
    arrival_->bibBox()->setFocus();
}

// ---- Timing

void FormRavod::awaitDorsal(int dorsal)
{
    timekeeper_.awaitDorsal(dorsal);
    if (const Row starter = timekeeper_.awaited())
        startList_->select(*starter);
    arrival_->display();
    commands().refresh();
}

/// A rider who has his time is only selected, so that the next one cannot reach him by a slip. So is one who is touched
/// while a bib is being typed.
void FormRavod::pick(const Row& starter)
{
    const bool isRiding = trial_.track() && timekeeper_.clock().runs();
    if (starter && !isRiding && !arrival_->isTyping()) {
        const Row carrier = trial_.starting(starter->dorsal);
        const bool isHisBib = carrier && carrier->numCursa == starter->numCursa; // not that of the other race
        const bool waits = trial_.isOfTeams() || !starter->arrival(trial_.at());
        timekeeper_.awaitDorsal(isHisBib && waits ? starter->dorsal : 0);
    }
    arrival_->display();
    commands().refresh();
}

void FormRavod::afterTime(const Row& starter)
{
    if (const View view = classification_->view(); view.set >= 0)
        classification_->setView({view.general});
    if (!trial_.entersTeamRiders() || !starter->time(trial_.at()))
        return;
    std::erase(teams_, starter->dorsal);
    teams_.push_back(starter->dorsal);
    enterTeamRiders();
}

/// One team after the other: the next window would take the keys from the one in use.
void FormRavod::enterTeamRiders()
{
    while (isVisible() && !teamRiders_ && !teams_.empty()) {
        const Row team = trial_.starting(teams_.front());
        teams_.erase(teams_.begin());
        if (!team || !team->time(trial_.at()))
            continue;
        FormCorredorsEquip::OtherTeam otherTeam;
        if (timekeeper_.clock().runs())
            otherTeam = [this](int dorsal) { return takeOtherTeam(dorsal); };
        teamRiders_ = new FormCorredorsEquip(sharedRace(), *team, this, std::move(otherTeam));
        on(teamRiders_, &QObject::destroyed, this, [this] {
            teamRiders_ = nullptr;
            enterTeamRiders();
        });
        open(teamRiders_);
    }
    if (teamRiders_)
        teamRiders_->setTeamsWaiting(int(teams_.size()));
}

/// Only the official knows whether that team has crossed the line, so the time waits for its bib.
QString FormRavod::takeOtherTeam(int dorsal)
{
    const auto reading = timekeeper_.clock().reading();
    const Row team = trial_.starting(dorsal);
    if (!reading || !team || team->time(trial_.at()))
        return {};
    const CapturedTime crossing{0, *reading};
    taking_.take([&] {
        timekeeper_.listTimes({&crossing, 1}, CapturedList::For::riders);
        return timekeeper_.give();
    });
    return text::otherTeamMayHaveArrived.with(dorsal, trial_.shown(reading));
}

void FormRavod::choosePoint(int place)
{
    displayHeading(); // the chooser follows only what has really been chosen
    arrival_->bibBox()->setFocus();
    if (trial_.isDownhill()) {
        // The Enter that has chosen it is still under way, and must not answer the dialog.
        if (place + 1 != trial_.serieActual())
            QTimer::singleShot(0, this, [=, this] { attempt(seriesCommands(desk_).at(size_t(place)).run); });
        return;
    }
    timekeeper_.choosePoint(place);
    screens_.renewGeneral();
    classification_->setView({});
    desk_.display();
}

/// The whole field may have been put off, or somebody in front of him is missing. The clock runs already.
bool FormRavod::firstLeavesNow(RaceTime start)
{
    using platform::Answer;
    const bool isLikely = isFirstLikelyLeaving(trial_, timekeeper_.clock().timeOfDay());
    const Answer answer = screens_.keys().ask({text::firstLeavesNow, text::firstLeavesNow.with(start.text()),
        text::startTheClock, {Answer::yes, Answer::no}, isLikely ? Answer::yes : Answer::no});
    return answer == Answer::yes;
}

/// It may have been stopped by mistake, or after a rehearsal.
platform::Answer FormRavod::goesOnBy(const common::ClockStart& stopped)
{
    using platform::Answer;
    const bool isLikely = isLikelyGoingOnBy(stopped, trial_, timekeeper_.clock().timeOfDay());
    return screens_.keys().ask({text::clockGoesOn, text::clockGoesOn.with(stopped.zeroHour().text()),
        text::startTheClock, {Answer::yes, Answer::no, Answer::cancel}, isLikely ? Answer::yes : Answer::no});
}

void FormRavod::startClock()
{
    const TrialClock& clock = timekeeper_.clock();
    const RaceTime pressedAt = clock.timeOfDay();
    // Nobody is timed before it is known by which clock.
    const auto stopped = timekeeper_.stoppedBefore(taking_.timyIsConnected());
    const auto goesOn = stopped ? goesOnBy(*stopped) : platform::Answer::no;
    if (goesOn == platform::Answer::yes)
        timekeeper_.goOnBy(*stopped);
    else if (goesOn == platform::Answer::no)
        startClockAnew(pressedAt);
    arrival_->bibBox()->setFocus();
    display();
}

void FormRavod::startClockAnew(RaceTime pressedAt)
{
    const TrialClock& clock = timekeeper_.clock();
    const bool wasAtZero = clock.state() == State::stopped && clock.shown() == RaceTime();
    timekeeper_.pressStart(taking_.timyIsConnected(), pressedAt);
    const bool isArmed = clock.state() == State::armed;
    const bool countsFromZero = DadesCRI::read(trial_).firstStart() == RaceTime();
    const RaceTime first = earliestStart(trial_);
    QStringList told;
    if (isArmed)
        told << text::ravodPosaraMarxaPrimerTemps.trimmed() + u' ' + text::capturedFromChronometer;
    if (first > RaceTime() && !isArmed && wasAtZero && countsFromZero && firstLeavesNow(first))
        timekeeper_.beginWithFirstRider();
    else if (first > RaceTime())
        told << text::firstStartsAtReading.with(first.text());
    const QString words = told.join(u'\n');
    if (!words.isEmpty())
        report(words);
    waitsForChronometer_ = isArmed ? words : QString();
}

void FormRavod::stopClock()
{
    const bool asks = timekeeper_.clock().runs() && !trial_.track();
    if (asks
        && !screens_.keys().confirms(
            text::compteContinuesPararasCronometrePonsaras, text::mantenimientCronometre, {}, platform::confirmsLoss))
        return;
    timekeeper_.stopClock();
    display();
}

// ---- Handing on, and leaving

/// A track event is shown at once; of a race the operator may want the screen only on another computer.
void FormRavod::openScreen()
{
    if (trial_.track())
        screens_.open(screens::ScreenLink::Where::here, trial_.track()->title);
    else if (!screens_.bringToFront())
        screens_.open(screens_.askWhetherHere());
}

void FormRavod::renewBoard()
{
    if (board_)
        board_->show(Board::of(trial_, timekeeper_));
}

/// Only its command opens it: on a single monitor it covers part of the window. It closes with that, and returns with
/// the next one of the race.
void FormRavod::showBoard()
{
    screens_.setAutomatic(true); // the public would take old results for the newest
    if (!board_) {
        screens::PublicScreen::present(board_ = new FormRavodPantalla(this, trial_.computerClock()));
        race().isBoardOpen = true;
        connect(board_, &QObject::destroyed, &screens_, [this] { race().isBoardOpen = false; });
    }
    renewBoard();
    board_->bringToFront();
}

/// Esc closes the window only where it has nothing but the start order. It leads back to an empty bib box and wipes
/// away what is told, and then it hands the results on.
void FormRavod::leave()
{
    if (hasOnlyStartOrder())
        return JobWindow::leave();
    if (arrival_->closeSuggestions())
        return;
    const bool isToldAnything = complains() || !taking_.leftOut().isEmpty();
    const bool isBack = focusWidget() == arrival_->bibBox() && !classification_->isWide() && !isToldAnything;
    setWide(false);
    taking_.takeBack();
    arrival_->bibBox()->setFocus();
    awaitDorsal(0);
    say({});
    if (isBack && mayTransfer())
        attempt([this] { screens_.update(); });
}

bool FormRavod::mayClose()
{
    const Job next = nextJob();
    attempt([this] { taking_.giveWaiting(); });
    if (const QStringList lost = timekeeper_.list().lostOnLeaving(trial_.track().has_value()); !lost.isEmpty()
        && !platform::confirmsLoss(
            this, text::leaveWithBibsNotStored, {}, text::leaveWithBibsNotStored + "\n\n" + lost.join(u'\n')))
        return false;

    if (next == Job::none && taking_.timyIsConnected()) {
        taking_.chronometers().close();
        display();
        report(text::chronometerDropped + QString(" ") + text::pressAgainToLeave);
        return false;
    }
    screens_.finish();
    // Every time is stored already, so a failure here is told but keeps nobody in the window.
    platform::guarded(this, [this] { timekeeper_.removeMarks(); });
    const bool isHandedOver = platform::guarded(this, [&] {
        handOverResults(trial_, next);
        timekeeper_.lastArrivals().write(trial_);
    });
    // But on the track nothing makes up for it later, and its events would be decided without the thousandths.
    if (!isHandedOver && trial_.track() && !common::leavesUnstored(this))
        return false;
    // Whoever registers a late rider comes back to the point that he is timing.
    race().puntControl = next == Job::registrations || next == Job::finishEntry ? trial_.puntControl() : 0;
    if (next != Job::none && race().puntControl == trial_.puntControl())
        taking_.chronometers().pause();
    else
        taking_.chronometers().close();
    chips_->stop();
    if (untilLeft_ && (!isHandedOver || timekeeper_.hasWaiting()))
        untilLeft_->keep();
    return true;
}

}
