#include "mtb/ui/console/desk.h"

#include "common/ui/typed_ahead.h"
#include "mtb/passes/corrections.h"
#include "mtb/passes/lap_lists.h"
#include "mtb/passes/pass_remarks.h"
#include "mtb/race/rider_changes.h"
#include "mtb/reports/lap_listings.h"
#include "mtb/texts.h"
#include "platform/failure.h"
#include "platform/ui/windows/placement.h"

#include <QElapsedTimer>
#include <QLineEdit>
#include <QPointer>
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <QTimer>

namespace mtb {

using platform::Answer;
using namespace std::chrono_literals;

Desk::Desk(platform::Window& console, std::shared_ptr<common::Race> timedEvent, const platform::Clock& clock)
    : window(console)
    , event(std::move(timedEvent))
    , race(*event, racedata::chosenJointRace(*event), clock)
    , registration(race)
    , typed(race, registration)
    , classification(race)
    , later_(console.every(200ms, [this] { doWhatIsDue(); }))
{
    later_->stop();
    later_->setSingleShot(true);
    const auto handOn = [this] {
        if (race.timed().isSplit())
            racedata::chooseJointRace(*event, race.timed().number());
    };
    handOn();
    connect(&race, &LapRace::raceChosen, this, [this, handOn] {
        unlisted.clear();
        handOn();
    });
    // Behind the last pass nothing else brings the places up to date.
    console.every(10s, [this] {
        if (classification.isOutdated())
            soon(Due::classification);
    });
}

void Desk::classify(Classification::Copies copies)
{
    QElapsedTimer watch;
    watch.start();
    due_ = Due::nothing;
    const QStringList complaints = classification.faClasificacio(copies);
    findDoubts();
    processTime = std::chrono::milliseconds(watch.elapsed());
    if (!complaints.isEmpty())
        throw platform::Failure(complaints.front());
}

void Desk::findDoubts()
{
    doubts.find();
    Q_EMIT doubtsFound();
    window.renewMessage();
}

void Desk::chooseRace(int number)
{
    findDoubts();
    if (!doubts.open().isEmpty())
        doubts.racesLeft.insert(race.timed().number());
    classification.actualitzaMasterPas();
    race.carregaCursa(number);
    refresh(Classification::Copies::ofTheLap);
}

void Desk::refresh(Classification::Copies copies)
{
    race.viewLap(race.voltaActual());
    classification.setView({});
    Q_EMIT bibsWanted();
    if (window.isVisible()) { // storing may ask
        settleRefusedBibs();
        storeTypedBibs();
    }
    classify(copies);
    if (copies == Classification::Copies::ofTheLap && race.timed().isRelay())
        publishRelayTimes(race, classification);
}

void Desk::show(const View& view)
{
    classification.setView(view);
    if (view.isRanking())
        classify();
    else
        classification.listAgain();
    if (view.kind == View::Kind::withdrawn)
        writeWithdrawn(race);
}

void Desk::soon(Due work)
{
    due_ = std::max(due_, work);
    if (!later_->isActive())
        sinceDue_.start();
    // Passes that come together are stored first, but nobody waits long for the lists.
    if (sinceDue_.elapsed() < 1000)
        later_->start();
}

void Desk::doWhatIsDue()
{
    const Due due = std::exchange(due_, Due::nothing);
    auto missed = qScopeGuard([&] { due_ = std::max(due_, due); }); // it is made up for with the next pass
    doNow(due);
    missed.dismiss();
}

void Desk::doNow(Due work)
{
    switch (work) {
    case Due::nothing:
        return;
    case Due::list:
        return classification.listAgain();
    case Due::classification:
        return classify();
    case Due::classificationWithCopies:
        return classify(Classification::Copies::ofTheLap);
    }
}

void Desk::storeTypedBibs()
{
    if (!hasTyped())
        return;
    // After a refusal, digits that were begun must not run into a later bib.
    const auto forget = qScopeGuard([this] { begun_.clear(); });
    QElapsedTimer watch;
    watch.start();
    const auto asks = [&](int place) {
        const bool opens = asksForNewLap(place);
        watch.restart();
        return opens;
    };
    typed.store(asks, [this](int typedBib, Place place) { passMade(typedBib, place); });
    processTime = std::chrono::milliseconds(watch.elapsed());
    Q_EMIT typedBibsStored(begun_);
}

bool Desk::settleRefusedBibs()
{
    typed.takeOver();
    const QStringList refused = typed.refused();
    if (refused.isEmpty())
        return true;
    const int lap = race.voltaActual();
    const platform::Question question{.text = text::refusedBibsHavePassed,
        .shown = text::refusedBibsHavePassed.with(lap) + "\n\n" + refused.join(u'\n'),
        .answers = {platform::Answer::yes, platform::Answer::no, platform::Answer::cancel},
        .preset = platform::Answer::yes};
    auto answer = platform::Answer::cancel;
    whileTyping([&] {
        answer = platform::ask(&window, question);
        return true;
    });
    if (answer == platform::Answer::cancel)
        return false;
    if (race.voltaActual() != lap) // a chip has opened the next one
        return settleRefusedBibs();
    const Place next{lap, int(race.book().lap(lap).size()) + 1};
    typed.settleRefused(answer == platform::Answer::yes);
    storeTypedBibs();
    moveNewByTime(race, next);
    return true;
}

void Desk::passMade(int dorsal, Place place)
{
    unlisted.clear();
    const PassRemark remark = remarkOnPass(race, place, dorsal);
    if (!remark.words.isEmpty())
        remark.isProblem ? window.say(remark.words) : window.report(remark.words);
    soon(Due::classification);
}

void Desk::answerSearch(const QString& problem)
{
    const QString goesOn = race.clock().isRunning() ? QString(text::searchGoesOn) : QString();
    if (problem.isEmpty())
        window.report(goesOn);
    else
        window.say((problem + u'\n' + goesOn).trimmed());
}

void Desk::changeLap()
{
    if (!settleRefusedBibs())
        return;
    const int lap = race.voltaActual();
    storeTypedBibs(); // they passed before the lap ended
    if (race.voltaActual() == lap)
        openNextLap();
}

void Desk::openNextLap()
{
    if (!race.hasNextLap() || race.showsEarlierLap())
        return;
    const auto forget = qScopeGuard([this] { begun_.clear(); });
    const int lap = race.voltaActual();
    const bool agreed = race.options().canviVoltaAutomatic
        || confirmsWhileTyping(text::compteSiContinuaCanviaraDeVolta, text::canviDeVolta);
    // A chip may have opened it while the question stood.
    if (agreed && race.voltaActual() == lap) {
        beginNextLap(race);
        soon(Due::classification);
    }
    Q_EMIT bibsWanted();
    storeTypedBibs();
}

platform::Question Desk::newLapQuestion(int place) const
{
    const DadesPas& earlier = *race.book().at({race.voltaActual(), place});
    const QString shown = QString("%1 %2 %3\n\n%4  %5")
                              .arg(text::esteCorredorPaseDosVegadesVolta, QString::number(place),
                                  text::tantPosibleMarquiVoltaVova, QString::number(earlier.Dorsal), earlier.Nom);
    return {text::esteCorredorPaseDosVegadesVolta, shown, text::iniciDeVoltaNova, {Answer::ok, Answer::cancel}};
}

bool Desk::asksForNewLap(int place)
{
    return whileTyping([&] { return platform::agrees(&window, newLapQuestion(place)); });
}

bool Desk::chipAsksForNewLap(int place)
{
    return chipAsks(newLapQuestion(place)) == Answer::ok;
}

Answer Desk::chipAsks(const platform::Question& question)
{
    const QPointer<QLineEdit> box = qobject_cast<QLineEdit*>(window.focusWidget());
    const bool interrupts = box && box != bibBox && !isTypingBibs_;
    Answer answer = question.answers.back();
    const auto asks = [&] {
        answer = platform::ask(&window, question);
        return true;
    };
    whileTyping(asks, !interrupts);
    if (interrupts)
        window.say(text::typingWasInterrupted);
    if (interrupts && box)
        box->selectAll(); // it is typed anew
    return answer;
}

bool Desk::confirmsWhileTyping(
    const platform::Text& question, const QString& title, const QString& shown, decltype(platform::confirms)* asks)
{
    return whileTyping([&] { return asks(&window, question, title, shown); });
}

bool Desk::whileTyping(const std::function<bool()>& asks, bool takesBibs)
{
    // What is typed on under it is no bib when another window had the keys.
    const QScopedValueRollback typing(isTypingBibs_, isTypingBibs_ || (takesBibs && platform::isTypedIn(window)));
    QString elsewhere;
    const common::TypedAhead keys(isTypingBibs_ ? begun_ : elsewhere, [this](const QString& dorsal) {
        if (!isTypingBibs_)
            return;
        await(window, dorsal);
    });
    const bool agreed = asks();
    window.say({});
    return agreed;
}

bool Desk::confirms(
    const platform::Text& question, const QString& title, const QString& shown, decltype(platform::confirms)* asks)
{
    const bool agreed = confirmsWhileTyping(question, title, shown, asks);
    storeTypedBibs();
    return agreed;
}

void Desk::tell(const QString& message)
{
    whileTyping([&] {
        platform::tell(&window, message);
        return true;
    });
    storeTypedBibs();
}

bool Desk::correct(const platform::Text& question, const QString& title, const QString& shown,
    const std::function<void()>& work, decltype(platform::confirms)* asks)
{
    const auto forget = qScopeGuard([this] { begun_.clear(); });
    const bool agreed = confirmsWhileTyping(question, title, shown, asks);
    if (agreed)
        try {
            work();
        } catch (const platform::Failure&) {
            storeTypedBibs();
            throw;
        }
    if (agreed || hasTyped())
        refresh();
    return agreed;
}

void Desk::await(platform::Window& front, const QString& dorsal)
{
    front.attempt([&] {
        typed.add(dorsal.toInt());
        typed.note();
        front.say(text::bibsWait.with(typed.bibs()));
    });
}

void Desk::awaitUnder(platform::Window& front)
{
    auto* keys = new common::TypedAhead(begun_, [this, &front](const QString& dorsal) { await(front, dorsal); });
    keys->setParent(&front);
    keys->leaveBoxes();
    connect(&front, &QObject::destroyed, this, [this] {
        if (hasTyped())
            window.attempt([this] { storeTypedBibs(); });
    });
}

platform::Command Desk::option(const QString& name, const QString& caption, const QString& tip, bool LapOptions::*which)
{
    const auto toggle = [this, which] {
        LapOptions options = race.options();
        options.*which = !(options.*which);
        soon(Due::classification);
        race.setOptions(options);
    };
    return platform::Command(name, caption.simplified(), toggle).withTip(tip).ticked([this, which] {
        return race.options().*which;
    });
}

}
