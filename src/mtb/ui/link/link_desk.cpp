#include "mtb/ui/link/link_desk.h"

#include "common/ui/link_dialog.h"
#include "mtb/passes/pass_list.h"
#include "mtb/texts.h"
#include "platform/text/listed.h"
#include "timetrial/texts.h"

#include <QTimer>

namespace mtb {

using namespace std::chrono_literals;

namespace {

/// Where one list holds the whole race here, the laps there follow each other.
LapPasses allLaps(const OtherComputer& other, int laps)
{
    LapPasses all;
    for (int lap = 1; lap <= laps; ++lap)
        for (const DadesPas& pass : other.lap(lap))
            all.push_back(pass);
    return all;
}

template <class Entry>
std::vector<int> bibsOf(const std::vector<Entry>& entries, int Entry::*dorsal = &Entry::dorsal)
{
    std::vector<int> bibs;
    for (const Entry& entry : entries)
        bibs.push_back(entry.*dorsal);
    return bibs;
}

/// Whoever has no bib yet is found by his time.
QString nameOf(const DadesPas& pass)
{
    return pass.Dorsal > 0 ? QString::number(pass.Dorsal)
                           : QString("%1 %2").arg(text::withoutBib, pass.Temps).trimmed();
}

}

LinkDesk::LinkDesk(Desk& console)
    : desk(console)
    , links_(Links::carregaConnexions(*console.event))
    , timer_(console.window.every(1s, [this] { transfer(); }))
{
    timer_->stop();
    timer_->setObjectName("Timer4");
    connect(&console.race, &LapRace::passesChanged, this, [this] { stopElsewhere(); });
    connect(&console.race, &LapRace::raceChosen, this, [this] { stopElsewhere(); });
}

QString LinkDesk::waitingForOther()
{
    return text::waitingForOtherComputer;
}

void LinkDesk::demandRace(int number) const
{
    if (desk.race.timed().number() != number)
        throw platform::Failure(text::otherRaceMeanwhile);
}

void LinkDesk::setLink(int target, const QString& folder)
{
    links_.set(*desk.event, target, folder);
    if (transfer_ && transfer_->lap() == target)
        stopTransfer();
    Q_EMIT linksChanged();
    desk.window.commands().refresh();
    common::reportLink(desk.window, folder);
    if (folder.isEmpty() || target == Links::msdos)
        return;
    clockDifference_.reset();
    errands_.run([other = OtherComputer(folder, desk.race.timed())] { return other.clockStart(); },
        [this](const std::optional<common::ClockStart>& there) { tellOfClock(there); },
        [this](const QString& failure) { desk.window.say(failure); });
}

void LinkDesk::tellOfClock(const std::optional<common::ClockStart>& there)
{
    const auto& here = desk.race.clock().started();
    const auto difference = clockDifference(here, there);
    if (std::exchange(clockDifference_, difference) == difference)
        return;
    const QString note = difference ? text::timesThereDiffer.with(difference->text()) : QString();
    if (transfer_)
        desk.window.setBandNote(note);
    if (difference)
        desk.window.say(note + ": " + text::clocksCountFrom.with(there->zeroHour().text(), here->zeroHour().text()));
}

OtherComputer LinkDesk::secondComputer() const
{
    if (!isLinked())
        throw platform::Failure(text::noLinkedRace);
    return {links_.carpetaRemota, desk.race.timed()};
}

// ---- What the tab shows

void LinkDesk::showPasses()
{
    const OtherComputer other = secondComputer();
    Q_EMIT wanted(Shown::passes);
    const int lap = desk.race.voltaVista();
    fetch([other, lap] { return other.lap(lap); },
        [this, lap](const LapPasses& passes) { Q_EMIT passesRead(lap, passes); });
}

void LinkDesk::compare()
{
    const OtherComputer other = secondComputer();
    comparedHere_.reset();
    Q_EMIT wanted(Shown::comparison);
    const int lap = desk.race.voltaVista();
    const bool single = desk.race.options().singleEntry;
    const auto read = [other, lap, single, laps = desk.race.timed().laps] {
        return single ? allLaps(other, laps) : other.lap(lap);
    };
    const auto show = [this, lap, single](const LapPasses& there) {
        desk.race.catchUp();
        const LapPasses& here = desk.race.book().lap(lap);
        comparison_ = comparaPassos(here, there);
        comparedHere_ = bibsOf(here, &DadesPas::Dorsal);
        if (single)
            comparison_.onlyHere = comparison_.onlyThere = {};
        selectedThere = {};
        Q_EMIT compared();
    };
    errands_.run(
        read, [this, show](const LapPasses& there) { desk.window.attempt([&] { show(there); }); },
        [this](const QString& failure) {
            comparison_ = {};
            selectedThere = {};
            Q_EMIT comparisonFailed(failure);
        });
}

bool LinkDesk::isComparisonOutdated() const
{
    if (!comparedHere_)
        return false;
    const std::vector<int> here = bibsOf(desk.race.book().lap(desk.race.voltaVista()), &DadesPas::Dorsal);
    const auto hasCome = [&](const OneSidedPass& missing) { return std::ranges::count(here, missing.dorsal) > 0; };
    return std::ranges::mismatch(*comparedHere_, here).in1 != comparedHere_->end()
        || std::ranges::any_of(comparison_.onlyThere, hasCome);
}

void LinkDesk::compareClassifications()
{
    const OtherComputer other = secondComputer();
    Q_EMIT wanted(Shown::classifications);
    fetch([other] { return other.riders(); },
        [this](const std::vector<Rider>& riders) {
            desk.classify();
            Placing there(desk.race, desk.classification.filters(), riders);
            Classifications both{bibsOf(desk.classification.standingsOf({}).riders), bibsOf(there.list({}).riders), {}};
            both.compared = comparaDorsalsBTT(both.here, both.there);
            Q_EMIT classificationsCompared(both);
        });
}

void LinkDesk::correctThere(const std::function<void(const OtherComputer&)>& correct)
{
    fetch([other = secondComputer(), correct] { correct(other); }, [this] { compare(); });
}

// ---- The lap that is sent

void LinkDesk::sendLapInWork()
{
    if (!sendsLaps_ || !isLinked())
        return;
    if (std::exchange(isSending_, true)) {
        sendsAgain_ = true;
        return;
    }
    struct Sent {
        int lap;
        QString file;
        LapPasses passes;
        LapPasses before;
    };
    std::vector<Sent> laps;
    for (const int lap : {desk.race.voltaActual(), desk.race.voltaActual() - 1}) {
        const QString file = desk.race.timed().files.calculaFitxerVolta(lap);
        const LapPasses& passes = desk.race.book().lap(lap);
        // Of the lap before what was typed behind the last Esc.
        if (laps.empty() || (sent.contains(file) && sent[file] != passes))
            laps.push_back({lap, file, passes, sent[file]});
    }
    const auto done = [this](const QString& failure) {
        isSending_ = false;
        if (!failure.isEmpty())
            desk.window.say(text::lapNotSent.with(failure));
        if (std::exchange(sendsAgain_, false))
            sendLapInWork();
    };
    sending_.run(
        [other = secondComputer(), laps] {
            for (const Sent& each : laps)
                other.updateLap(each.lap, each.passes, each.before);
        },
        [this, done, laps] {
            for (const Sent& each : laps)
                sent[each.file] = each.passes;
            done({});
        },
        done);
}

// ---- The point whose passes come in

bool LinkDesk::showsPoint() const
{
    const LapRace& race = desk.race;
    return race.race().record().passosIntermedis > 0 && race.voltaVista() < race.timed().laps
        && race.voltaVista() <= Links::mostPoints;
}

void LinkDesk::startTransfer()
{
    if (folderOfPoint().isEmpty())
        throw platform::Failure(text::noLinkedRace);
    transfer_.emplace(desk.race.voltaVista());
    raceOfPoint_ = desk.race.timed().number();
    atPoint_.clear();
    stateAtPoint_.clear();
    cutOff_.clear();
    clockDifference_.reset();
    desk.window.setBandNote({});
    timer_->start();
    Q_EMIT transferShown(Lamp::dark);
}

void LinkDesk::stopTransfer()
{
    timer_->stop();
    transfer_.reset();
    desk.window.setBandNote({});
    Q_EMIT transferShown(Lamp::off);
    desk.window.commands().refresh();
}

void LinkDesk::stopElsewhere()
{
    const TimedRace& timed = desk.race.timed();
    if (!transfer_ || (transfer_->lap() == desk.race.voltaVista() && raceOfPoint_ == timed.number()))
        return;
    const int lap = transfer_->lap();
    const QString race = timed.isSplit() ? u' ' + text::lapRaceInBrackets.with(raceOfPoint_) : QString();
    const QString note = text::pointComesNoMore.with(lap) + race;
    stopTransfer();
    desk.window.setBandNote(note);
    desk.window.say(note + ". "
        + text::howPointComesAgain.with(lap, text::ordinadorRemot, text::pointsOnTheCourse, text::transferPoint));
}

void LinkDesk::transfer()
{
    isLit_ = !isLit_;
    Q_EMIT transferShown(!cutOff_.isEmpty() ? Lamp::cutOff : isLit_ ? Lamp::lit : Lamp::dark);
    if (transfer_->hasMore())
        return takeFromPoint();
    if (!polling_.isIdle())
        return;

    struct Look {
        QString state;
        std::optional<LapPasses> passes;
        std::optional<common::ClockStart> clock; ///< read last, as passes follow it when it is put right
    };
    const int lap = transfer_->lap();
    const auto look = [other = computerOfPoint(), lap, known = stateAtPoint_] {
        const QString state = other.stateOf(lap);
        const auto passes = state == known ? std::nullopt : std::optional(other.lap(lap));
        return Look{state, passes, other.clockStart()};
    };
    const auto isStill = [this, lap, folder = folderOfPoint()] {
        return transfer_ && transfer_->lap() == lap && folderOfPoint() == folder;
    };
    polling_.run(
        look,
        [this, isStill](const Look& seen) {
            if (!isStill())
                return;
            if (!std::exchange(cutOff_, QString()).isEmpty()) {
                desk.window.report(text::pointAnswersAgain);
                transfer_.emplace(transfer_->lap()); // another computer may have taken over under the same letter
            }
            tellOfClock(seen.clock);
            if (!seen.passes)
                return;
            try { // without touching what the window's line says of the bibs that are typed
                atPoint_ = *seen.passes;
                clockAtPoint_ = seen.clock;
                takeFromPoint();
                stateAtPoint_ = seen.state;
            } catch (const platform::Failure& failure) {
                desk.window.say(failure.message());
            }
        },
        [this, isStill](const QString& failure) {
            if (isStill() && std::exchange(cutOff_, failure).isEmpty())
                desk.window.say(failure);
        });
}

void LinkDesk::takeFromPoint()
{
    const auto turn = desk.event->turn();
    if (desk.race.readPassesAgain())
        desk.soon(Desk::Due::classification);
    if (!transfer_) // another console has opened the next lap
        return;
    const bool goesOn = transfer_->hasMore();
    const PointTransfer::Taken taken = transfer_->take(desk.race, desk.registration, atPoint_, clockAtPoint_);
    if (taken.passes > 0 || goesOn) // nobody is there to ask for it
        desk.soon(transfer_->hasMore() ? Desk::Due::classification : Desk::Due::classificationWithCopies);
    QStringList said;
    if (!taken.onlyHere.empty()) {
        QStringList passes;
        std::ranges::transform(taken.onlyHere, std::back_inserter(passes), nameOf);
        said.append(text::passesGoneAtPoint.with(platform::listed(passes)));
    }
    if (!taken.disputed.empty())
        said.append(text::passCorrectedTwice.with(platform::listed(taken.disputed)));
    if (!said.isEmpty())
        desk.window.say(said.join(u'\n'));
}

}
