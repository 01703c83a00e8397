// Finishes that are entered already: choosing, correcting, moving and removing them. The entry of new ones
// stands in finish_entry.cpp.
#include "common/values/names.h"
#include "platform/text/numbers.h"
#include "racedata/entries/registration.h"
#include "racedata/laps/lap_field.h"
#include "racedata/texts.h"
#include "road/bib_check.h"
#include "road/finish_entry.h"
#include "road/kind_rules.h"
#include "road/texts.h"

#include <algorithm>

namespace road {

using common::RaceTime;

namespace {

/// What he loses with his arrival and nobody types again with it.
QString givenByHand(const FinishEntry::Row& rider)
{
    QStringList given;
    for (const auto& [caption, time] :
        {std::pair(text::penalitzacio, rider->penalTemps), std::pair(text::bonificacio, rider->bonifManual)})
        if (!time.trimmed().isEmpty())
            given.append(caption.trimmed() + u' ' + time.trimmed());
    return given.isEmpty() ? QString() : "\n\n" + text::deletedWithArrival.with(given.join(", "));
}

/// Others who were tied with this rider stay so, unless he stands between them now: then it says who is not.
QString partedBy(int id, const racedata::Arrivals& before, const racedata::Arrivals& after)
{
    const FinishEntry::Row was = before.find(id), is = after.find(id);
    QStringList ahead, behind;
    for (const auto& other : before.arrived())
        if (other->arribada == was->arribada) {
            const int number = after.find(other->id)->arribada;
            if (number != is->arribada)
                (number < is->arribada ? ahead : behind).append(QString::number(other->dorsal));
        }
    ahead.removeDuplicates(); // teams under one bib
    behind.removeDuplicates();
    const bool isBetween = !ahead.isEmpty() && !behind.isEmpty();
    return isBetween ? text::partsTheTied.with(is->dorsal, ahead.join(", "), behind.join(", ")) : QString();
}

}

FinishEntry::Rows FinishEntry::rows() const
{
    return showsWithdrawn_ ? arrivals().withdrawn() : entered_.list().rows();
}

int FinishEntry::currentRow() const
{
    const Rows shown = rows();
    const auto found = std::find_if(shown.begin(), shown.end(), [&](const Row& row) { return row->id == current_; });
    return found == shown.end() ? int(shown.size()) - 1 : int(found - shown.begin());
}

FinishEntry::Row FinishEntry::current() const
{
    const int row = currentRow();
    return row < 0 ? nullptr : rows()[size_t(row)];
}

FinishEntry::Row FinishEntry::atTheBoxes() const
{
    if (boxes_.focus == FinishBox::dorsal)
        return nullptr;
    if (boxes_.focus == FinishBox::list)
        return current();
    return correction_ ? correction_->rider() : checked_.empty() ? nullptr : checked_.back();
}

bool FinishEntry::accepts(FinishBox box) const
{
    if (box == FinishBox::dorsal)
        return box == boxes_.focus || (mode_ != EntryMode::bonus && mode_ != EntryMode::penalty);
    return box == FinishBox::list || box == boxes_.focus;
}

bool FinishEntry::isPressed(EntryMode mode) const
{
    return mode == EntryMode::withdrawn ? showsWithdrawn_ : mode != EntryMode::finishes && mode == mode_;
}

bool FinishEntry::canPress(EntryMode mode) const
{
    if (mode_ == EntryMode::bonus || mode_ == EntryMode::penalty)
        return mode == mode_;
    if (mode == EntryMode::withdrawn)
        return true;
    const bool isEmpty = showsWithdrawn_ ? arrivals().withdrawn().empty() : !arrivals().first();
    if (isEmpty || (mode == EntryMode::laps && !book_.kind().circuit) || (mode == EntryMode::edit && !official_.edits))
        return false;
    return !showsWithdrawn_ || mode == EntryMode::remove;
}

bool FinishEntry::asksForValues() const
{
    return inserts() || mode_ == EntryMode::time || mode_ == EntryMode::laps || mode_ == EntryMode::bonus
        || mode_ == EntryMode::penalty;
}

void FinishEntry::press(EntryMode mode)
{
    quiet();
    const bool released = isPressed(mode);
    // Riders are also taken out of the list of the withdrawn, which stays meanwhile.
    if (released && (mode != EntryMode::remove || !showsWithdrawn_))
        showsWithdrawn_ = false;
    const int rider = current() ? current()->id : 0;
    backToFinishes();
    if (released)
        return;
    current_ = rider;
    mode_ = mode;
    apply(mode);
}

void FinishEntry::doOnce(EntryMode mode)
{
    quiet();
    const int rider = current() ? current()->id : 0;
    backToFinishes();
    current_ = rider;
    if (mode == EntryMode::insert)
        mode_ = mode;
    apply(mode);
}

void FinishEntry::apply(EntryMode mode)
{
    const Row rider = current();
    if (mode == EntryMode::withdrawn) {
        showsWithdrawn_ = true;
        boxes_ = {};
        return;
    }
    if (!rider)
        return;
    const bool concernsTime = mode == EntryMode::time || (mode == EntryMode::remove && !showsWithdrawn_);
    if (concernsTime && arrivals().hasSecondRun()) {
        backToList();
        notices_.problem = aboutBib(rider->dorsal, text::isTimedInRuns);
        return;
    }
    switch (mode) {
    case EntryMode::edit:
        official_.edits(*rider);
        return backToList();
    case EntryMode::remove:
        return remove(rider);
    case EntryMode::insert:
        insertsWithOwnTime_ = true;
        boxes_ = {};
        return;
    case EntryMode::tie:
        return changeTie(rider);
    case EntryMode::time:
        return begin({book_, Correction::Of::time, rider});
    case EntryMode::laps:
        return begin({book_, Correction::Of::laps, rider});
    case EntryMode::bonus:
        return begin({book_, Correction::Of::bonus, rider});
    case EntryMode::penalty:
        return begin({book_, Correction::Of::penalty, rider});
    case EntryMode::withdrawn:
    case EntryMode::finishes:
        return;
    }
}

void FinishEntry::changeTie(const Row& rider)
{
    Arrivals before, after;
    book_.store({rider}, [&](Arrivals& list) {
        before = list;
        const bool ties = rider->exequoArr != "*";
        // Untying him again is for him alone: nobody is left behind with a mark.
        if (!ties || rider->id != lastTie_.rider || !list.takeBackTies(lastTie_.before, lastTie_.after))
            list.posaExequoArribada(rider->id, ties);
        after = list;
    });
    // Who had a mark and nobody beside him is tied with a neighbour by the second press.
    const int number = before.find(rider->id)->arribada;
    const auto together = std::ranges::count(before.arrived(), number, [](const Row& row) { return row->arribada; });
    lastTie_ = together > 1 ? ChangedTie{rider->id, before, after} : ChangedTie();
    notices_.remark = partedBy(rider->id, before, after);
    backToList();
}

int FinishEntry::rowOf(int dorsal) const
{
    const Rows shown = rows();
    const auto found = std::find_if(shown.begin(), shown.end(), [&](const Row& row) { return row->dorsal == dorsal; });
    return found == shown.end() ? -1 : int(found - shown.begin());
}

bool FinishEntry::corrects() const
{
    return mode_ != EntryMode::finishes && mode_ != EntryMode::withdrawn && !inserts();
}

/// A bib keyed where a time is awaited. Nobody else may get the time that follows.
void FinishEntry::correctInstead(int dorsal)
{
    if (const int row = rowOf(dorsal); row >= 0)
        return begin({book_, correction_->what(), rows()[size_t(row)]});
    if (!correction_->isOfBonus() && book_.isOnTheRoad(dorsal)) { // the race goes on, and he comes in
        backToFinishes();
        return enterDorsal(QString::number(dorsal));
    }
    backToList();
    refuseKey(QString::number(dorsal), {dorsal, aboutBib(dorsal, text::noEstaEntrat)});
}

void FinishEntry::begin(const Correction& correction)
{
    correction_ = correction;
    current_ = correction_->rider()->id;
    boxes_ = FinishBoxes::of(*correction_->rider());
    boxes_.temps = correction_->proposedTime();
    boxes_.focus = correction_->what() == Correction::Of::laps ? FinishBox::voltes : FinishBox::temps;
}

void FinishEntry::enterCorrection(FinishBox box, const QString& text, ShownTime shown)
{
    if (box == FinishBox::voltes)
        return correctLaps(text);
    if (box == FinishBox::centesimes) {
        if (const auto time = boxes_.timeWith(text))
            return correct(time);
        notices_.problem = text::hundredthsNotValid.with(text);
        return;
    }
    const bool isBonus = correction_->isOfBonus();
    if (const Key key = Key::readTime(text); key.kind == Key::Kind::number && key.number() > 0) {
        const int number = key.number();
        return isBonus && areSeconds(number) ? correct(RaceTime::ofSeconds(number)) : correctInstead(number);
    }
    const bool withoutTime = text == QStringView(common::noTime) && !isBonus;
    const bool isTakenAway = isBonus && text.isEmpty();
    const auto time = isTakenAway ? RaceTime() : RaceTime::parse(text);
    if (!withoutTime && !isTakenAway && (!time || text.size() != 8)) {
        boxes_.temps.clear();
        // Whoever types a list of times without looking up goes on with that of the next rider.
        if (mode_ == EntryMode::time && !text.isEmpty()) {
            correction_->refused.append(text::timeRefusedInChain.with(text, correction_->rider()->dorsal));
            notices_.refuse({0, correction_->refused.last()});
        }
        notices_.problem = text::timeNotValid;
        return;
    }
    if (shown != ShownTime::kept || text != boxes_.temps)
        boxes_.centesimes.clear(); // they are of the time before
    boxes_.temps = text;
    if (withThousandths() && !withoutTime && !isBonus)
        boxes_.focus = FinishBox::centesimes;
    else
        correct(time, shown);
}

bool FinishEntry::areSeconds(int number) const
{
    const platform::Text& title = correction_->what() == Correction::Of::bonus ? text::bonificacio : text::penalitzacio;
    return official_.agrees({text::secondsOrBib, text::secondsOrBib.with(number, correction_->rider()->dorsal), title});
}

void FinishEntry::correctLaps(const QString& text)
{
    if (Key::read(text).kind == Key::Kind::time && book_.isOnTheRoad(correction_->rider()->voltes)) {
        backToList(); // what was taken for his laps was a bib
        return enterDorsal(text);
    }
    const int dorsal = correction_->rider()->dorsal;
    const int laps = text.isEmpty() ? 0 : platform::parseWhole(text).value_or(mostLaps + 1);
    // Whoever is not in the list may be coming in.
    const bool mayBeBib = text.size() <= racedata::longestBib && rowOf(laps) < 0;
    if (mayBeBib && !areLaps(laps, dorsal))
        return correctInstead(laps);
    if (laps > mostLaps) {
        notices_.problem = text::tooManyLaps;
        return;
    }
    if (!book_.mayLose(laps, dorsal)) {
        // The laps ridden, most likely: they would put a finisher behind everybody who was lapped.
        notices_.problem = text::everyLapLost.with(laps);
        boxes_.voltes = text;
        return;
    }
    correction_->storeLaps(laps);
    notices_.refusals.settle(dorsal);
    remarkIfTooLate(dorsal);
    backToList();
}

bool FinishEntry::areLaps(int number, int dorsal) const
{
    if (keys_.likelihoodOf(number, dorsal) == FinishForm::Laps::impossible)
        return false;
    return number <= fewLapsLost || !book_.isOnTheRoad(number)
        || official_.agrees({text::lapsOrBib, text::lapsOrBib.with(number, dorsal), text::canviarVoltes});
}

void FinishEntry::remove(const Row& rider)
{
    const auto& where = showsWithdrawn_ ? text::seraBorratDelsRetirats : text::seraBorratDeArribada;
    const QString question = text::elCorredor.trimmed() + "  " + common::printedName(*rider) + u' '
        + text::ambDorsal.trimmed() + QString(" %1 ").arg(rider->dorsal) + where.trimmed() + givenByHand(rider);
    if (!official_.agrees({where, question, showsWithdrawn_ ? text::borraDorsalRetirat : text::borraDorsalEntrat}))
        return backToList();
    const int row = currentRow();
    const EnteredRiders::Deleted deleted = entered_.deletedNow(rider);
    book_.store({rider}, [&](Arrivals& list) { list.esborraCorredor(rider->id); });
    timeOfRefused_.clear(); // it may be of whoever this bib was mistaken for
    if (!showsWithdrawn_)
        entered_.remove(deleted);
    restateBarred();
    if (showsWithdrawn_) {
        official_.countsLaps();
        notices_.remark = whatComesBack(*rider);
        remarkIfInSecondRun(*rider);
    } else if (hasLaps(*rider)) {
        notices_.remark = text::lapsCountNoMore.with(rider->dorsal, text::shortWithdrawn);
    }
    const Rows left = rows();
    if (left.empty())
        return backToFinishes();
    current_ = left[std::min(size_t(row), left.size() - 1)]->id;
    backToList();
}

QString FinishEntry::whatComesBack(const racedata::Finisher& withdrawn) const
{
    const int dorsal = withdrawn.dorsal;
    const Row now = arrivals().find(withdrawn.id);
    if (now && now->hasArrived())
        return text::hasHisTimesAgain.with(dorsal);
    return hasLaps(withdrawn) ? text::lapsCountAgain.with(dorsal) : QString();
}

bool FinishEntry::hasLaps(const racedata::Finisher& rider) const
{
    return rider.voltesG > 0 && racedata::isTimedByLaps(book_.race());
}

void FinishEntry::remarkIfInSecondRun(const racedata::Finisher& before)
{
    const Row now = arrivals().find(before.id);
    if (common::rules::isDownhill.holdsFor(book_.kind()) && now && now->orden2 > before.orden2)
        notices_.addRemark(text::startsLastInSecondRun.with(before.dorsal));
}

void FinishEntry::correct(std::optional<RaceTime> time, ShownTime shown)
{
    const TypedTime understood = correction_->understood(time, shown);
    const platform::Text* const doubt = correction_->doubtAbout(understood);
    if (doubt && !agreesTo(*doubt, text::tempsPossiblementIncorrecte, {understood.remark}))
        return;
    const Row before = correction_->rider();
    correction_->store(understood);
    const int dorsal = before->dorsal;
    if (correction_->isOfBonus())
        notices_.refusals.takeBack(text::secondsNotGiven.with(dorsal));
    else
        notices_.refusals.settle(dorsal);
    notices_.remark = understood.remark;
    remarkIfInSecondRun(*before);
    remarkIfTooLate(dorsal);
    if (mode_ != EntryMode::time)
        return backToList();
    if (const auto next = correction_->next(entered_))
        return begin(*next);
    for (const QString& reason : correction_->refused)
        notices_.refusals.takeBack(reason);
    backToFinishes();
}

void FinishEntry::select(int row)
{
    const Rows shown = rows();
    if (row < 0 || row >= int(shown.size()))
        return;
    quiet();
    current_ = shown[size_t(row)]->id;
    backToList();
}

void FinishEntry::choose(int row)
{
    select(row);
    // Withdrawn riders are entered by their bibs, not chosen.
    if (row >= 0 && mode_ != EntryMode::finishes && mode_ != EntryMode::withdrawn)
        apply(mode_);
}

void FinishEntry::search(const QString& dorsal)
{
    quiet();
    const auto wanted = platform::parseWhole(dorsal);
    if (!wanted)
        return;
    if (const int row = rowOf(*wanted); row >= 0)
        asksForValues() ? choose(row) : select(row);
    else
        notices_.problem = aboutBib(*wanted, text::noEstaEntrat);
}

void FinishEntry::copy()
{
    copied_ = current();
}

void FinishEntry::paste(Copied afterwards)
{
    quiet();
    const Row target = current();
    if (!copied_ || !target || target->id == copied_->id)
        return;
    const Row moved = arrivals().find(copied_->id);
    if (!moved || !moved->hasArrived()) {
        notices_.problem = aboutBib(copied_->dorsal, text::noEstaEntrat);
        copied_.reset();
        return;
    }
    Arrivals race = book_.raceOf(moved->dorsal);
    Rows concerned = entered_.list().behindPlace(target->id, race);
    const int behind = concerned.empty() ? 0 : concerned.front()->id;
    race.move(moved->id, behind);
    const QString question = text::elCorredorAmbDorsal.trimmed() + QString(" %1 ").arg(moved->dorsal)
        + text::seraClassificatAlLloc.trimmed() + QString(" %1").arg(race.find(moved->id)->arribada);
    if (!official_.agrees({text::seraClassificatAlLloc, question, text::enganxarCorredorCopiat}))
        return backToList();
    concerned.push_back(moved);
    book_.store(
        concerned, [&](Arrivals& list) { list.move(moved->id, behind); },
        [&](auto& event) { entered_.storePlace(event, moved->dorsal, target->id); });
    entered_.move(moved->id, target->id);
    current_ = moved->id;
    backToList();
    if (afterwards == Copied::forgotten) {
        const Arrivals& now = book_.raceOf(moved->dorsal);
        if (NeighbourTimes::inFrontOf(now, moved->id, moved->dorsal).doubtAbout(now.crossingOf(*moved)))
            notices_.remark = text::miraTempsCorredorNoSemblaCorrecte;
        copied_.reset();
    }
}

void FinishEntry::cancel()
{
    quiet();
    if (boxes_.focus == FinishBox::dorsal || boxes_.focus == FinishBox::list) {
        const bool leadsBack = std::exchange(showsWithdrawn_, false) || boxes_.focus == FinishBox::list;
        if (!leadsBack) {
            notices_.refusals.clear();
            timeOfRefused_.clear();
        }
        backToFinishes();
    } else if (correction_) {
        backToList();
    } else {
        if (boxes_.focus == FinishBox::centesimes)
            awaitTimeAgain();
        boxes_.focus = FinishBox::dorsal;
    }
}

void FinishEntry::goToDorsal()
{
    if (boxes_.focus != FinishBox::dorsal)
        endCorrection();
    keys_.forget();
}

void FinishEntry::awaitDorsal()
{
    if (corrects()) {
        correction_.reset();
        boxes_ = {};
    } else if (boxes_.focus != FinishBox::dorsal) {
        leaveBoxes();
    }
}

void FinishEntry::endCorrection()
{
    if (inserts())
        leaveBoxes();
    else
        backToFinishes();
}

void FinishEntry::backToFinishes()
{
    // The rider of a correction stays the current one: the next button is often about him too.
    if (mode_ == EntryMode::finishes)
        current_ = 0;
    mode_ = showsWithdrawn_ ? EntryMode::withdrawn : EntryMode::finishes;
    leaveBoxes();
}

void FinishEntry::backToList()
{
    leaveBoxes();
    if (const Row rider = current())
        boxes_ = FinishBoxes::of(*rider);
    boxes_.focus = FinishBox::list;
}

}
