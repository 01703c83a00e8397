#include "road/finish_entry.h"

#include "platform/text/numbers.h"
#include "racedata/rider.h"
#include "racedata/texts.h"
#include "results/texts.h"
#include "road/kind_rules.h"
#include "road/notices/bib_check.h"
#include "road/notices/moved_limit.h"
#include "road/notices/result_remarks.h"
#include "road/texts.h"

#include <algorithm>

namespace road {

using common::RaceTime;

FinishEntry::FinishEntry(
    std::shared_ptr<common::Race> race, int number, Official official, const platform::Clock& clock)
    : book_(std::move(race), number)
    , official_(std::move(official))
    , entered_(book_, clock)
    , list_(book_, entered_)
    , newcomers_(book_, entered_, list_, official_, notices_, [this](const QString& bib) { enterDorsal(bib); })
{
}

void FinishEntry::goOnBehind(const FinishEntry& earlier)
{
    notices_.refusals = earlier.notices_.refusals;
    entered_.goOnBehind(earlier.entered_);
    if (earlier.showsWithdrawn())
        press(EntryMode::withdrawn);
}

void FinishEntry::refresh()
{
    book_.refresh();
    if (!book_.isStoring()) // whoever it moves is moved in the list by the command itself
        entered_.refresh();
}

std::optional<int> FinishEntry::notRegistered() const
{
    for (const int dorsal : notices_.refusals.dorsals())
        if (dorsal > 0 && arrivals().withDorsal(dorsal).empty() && book_.otherRaceOf(dorsal) == 0)
            return dorsal;
    return {};
}

void FinishEntry::goOnWith(const common::Refusals& refusals)
{
    notices_.refusals = refusals;
    notices_.restateBarred(book_);
}

void FinishEntry::enter(FinishBox box, const QString& text, ShownTime shown)
{
    notices_.quiet();
    if (box == FinishBox::list)
        choose(currentRow());
    else if (box == FinishBox::dorsal && !newcomers_.isHalfEntered())
        enterDorsal(text);
    else if (correction_)
        enterCorrection(box, text, shown);
    else
        newcomers_.enter(box, text, shown);
}

void FinishEntry::enterDorsal(const QString& text)
{
    if (list_.givesSeconds())
        return callForSeconds(text);
    if (list_.corrects() && newcomers_.isIdle()) {
        if (text.isEmpty())
            return;
        if (const int row = list_.rowOf(platform::parseWhole(text).value_or(0)); row >= 0)
            return chooseByBib(row);
        if (!looksLikeTime(text)) // one time after the other may still be typed
            backToFinishes();
    }
    if (!list_.corrects())
        chosen_.reset(); // the boxes are for whoever comes in
    newcomers_.enterDorsal(text);
}

void FinishEntry::callForSeconds(const QString& text)
{
    if (text.isEmpty())
        return;
    const QString secondsBefore = std::exchange(notices_.secondsJustGiven, {});
    const bool isTime = looksLikeTime(text), isBib = !isTime && !text.startsWith("00"); // "00010" lacks a figure
    const int dorsal = isBib ? platform::parseWhole(text).value_or(0) : 0;
    if (const int row = isBib ? list_.rowOf(dorsal) : -1; row >= 0)
        // Behind a refused bib it may be the seconds of that one, so the next number is asked about.
        return newcomers_.isIdle() ? chooseByBib(row) : choose(row);
    if (isTime && !secondsBefore.isEmpty())
        notices_.refusals.add(0, secondsBefore);
    if (isTime)
        newcomers_.enterDorsal(text);
    else
        newcomers_.refuseKey(text, {dorsal, isBib ? whyNotListed(dorsal) : text::tooLongForBib.with(text)});
    if (!isBib)
        newcomers_.forgetKeys(); // no hundredths follow
}

void FinishEntry::enterTyped(const QString& time, const QString& before)
{
    const bool areTwo = list_.mode == EntryMode::time && RaceTime::parse(before);
    enter(FinishBox::temps, areTwo ? before + u' ' + time : time, ShownTime::typedOver);
}

void FinishEntry::enterUnseen(const QString& text)
{
    if (list_.givesSeconds()) { // the question has been answered meanwhile
        if (boxes().focus == FinishBox::list)
            awaitDorsal();
        return boxes().focus == FinishBox::temps ? enterTyped(withColons(text)) : enter(boxes().focus, text);
    }
    if (boxes().focus == FinishBox::dorsal || newcomers_.isHalfEntered())
        return enter(boxes().focus, text);
    if (correction_) {
        const int dorsal = corrected()->dorsal;
        if (text.size() <= racedata::longestBib) {
            notices_.refuseTyped(dorsal, boxes().temps, text::tempsPossiblementIncorrecte);
            return correctInstead(text.toInt());
        }
        notices_.refuse({dorsal, text::timeNotChanged.with(dorsal)});
        leaveBoxes(); // what comes next would be taken for his
    }
    const int bib = Key::read(text).kind == Key::Kind::number ? text.toInt() : 0;
    newcomers_.refuseKey(text, {bib, text::typedUnderQuestion.with(text)});
}

void FinishEntry::end()
{
    newcomers_.completeWithoutHundredths();
    goToDorsal();
}

void FinishEntry::leaveBegun(const QString& bib)
{
    const int dorsal = bib.toInt();
    const Row latest = entered_.latest();
    const bool isPicked = boxes().dorsal.toInt() == dorsal || (latest && latest->dorsal == dorsal);
    if (bib.isEmpty() || isPicked)
        return;
    const QString reason = text::finishNotEntered.with(bib);
    notices_.refusals.add(dorsal, reason);
    if (notices_.problem.isEmpty()) // else about what he has turned to
        notices_.problem = reason;
}

FinishEntry::Row FinishEntry::atTheBoxes() const
{
    if (boxes().focus == FinishBox::dorsal)
        return nullptr;
    if (boxes().focus == FinishBox::list)
        return current();
    return correction_ ? corrected() : newcomers_.atTheBoxes();
}

bool FinishEntry::accepts(FinishBox box) const
{
    if (box == FinishBox::dorsal)
        return box == boxes().focus || !list_.givesSeconds();
    return box == FinishBox::list || box == boxes().focus;
}

bool FinishEntry::isPressed(EntryMode mode) const
{
    return mode == EntryMode::withdrawn ? list_.showsWithdrawn : mode != EntryMode::finishes && mode == list_.mode;
}

bool FinishEntry::canPress(EntryMode mode) const
{
    if (list_.givesSeconds())
        return mode == list_.mode;
    if (mode == EntryMode::withdrawn)
        return true;
    const bool isEmpty = list_.showsWithdrawn ? arrivals().withdrawn().empty() : !arrivals().first();
    if (isEmpty || (mode == EntryMode::laps && !book_.kind().circuit) || (mode == EntryMode::edit && !official_.edits))
        return false;
    return !list_.showsWithdrawn || mode == EntryMode::remove;
}

bool FinishEntry::asksForValues() const
{
    return list_.inserts() || list_.mode == EntryMode::time || list_.mode == EntryMode::laps || list_.givesSeconds();
}

void FinishEntry::press(EntryMode mode)
{
    notices_.quiet();
    const bool released = isPressed(mode);
    // Riders are also taken out of the list of the withdrawn, which stays meanwhile.
    if (released && (mode != EntryMode::remove || !list_.showsWithdrawn))
        list_.showsWithdrawn = false;
    const int rider = current() ? current()->id : 0;
    backToFinishes();
    if (released)
        return;
    list_.current = rider;
    list_.mode = mode;
    apply(mode);
}

void FinishEntry::doOnce(EntryMode mode)
{
    notices_.quiet();
    const int rider = current() ? current()->id : 0;
    backToFinishes();
    list_.current = rider;
    if (mode == EntryMode::insert)
        list_.mode = mode;
    apply(mode);
}

void FinishEntry::apply(EntryMode mode)
{
    const Row rider = current();
    if (mode == EntryMode::withdrawn) {
        list_.showsWithdrawn = true;
        notices_.isLastBibRefused = false;
        return;
    }
    if (!rider)
        return;
    const bool concernsTime = mode == EntryMode::time || (mode == EntryMode::remove && !list_.showsWithdrawn);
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
        newcomers_.insertWithOwnTime();
        return leaveBoxes();
    case EntryMode::tie:
        notices_.remark = ties_.press(book_, rider);
        return backToList();
    case EntryMode::time:
        return correct(Correction::Of::time, rider);
    case EntryMode::laps:
        return correct(Correction::Of::laps, rider);
    case EntryMode::bonus:
        return correct(Correction::Of::bonus, rider);
    case EntryMode::penalty:
        return correct(Correction::Of::penalty, rider);
    case EntryMode::withdrawn:
    case EntryMode::finishes:
        return;
    }
}

void FinishEntry::correct(Correction::Of what, const Row& rider)
{
    list_.current = rider->id;
    notices_.secondsJustGiven.clear();
    chosen_.reset();
    correction_.emplace(
        Correction(book_, what, rider), list_.mode == EntryMode::time, book_, entered_, official_, notices_);
}

void FinishEntry::enterCorrection(FinishBox box, const QString& text, ShownTime shown)
{
    using Next = KeyedCorrection::Outcome::Next;
    const auto [next, key] = correction_->enter(box, text, shown);
    switch (next) {
    case Next::keys:
        list_.current = corrected()->id;
        return;
    case Next::list:
        return backToList();
    case Next::finishes:
        return backToFinishes();
    case Next::otherBib:
        correctInstead(key.toInt());
        if (correction_)
            correction_->call(KeyedCorrection::CalledBy::bib);
        return;
    case Next::newcomer:
        backToList();
        return enterDorsal(key);
    }
}

void FinishEntry::correctInstead(int dorsal)
{
    if (const int row = list_.rowOf(dorsal); row >= 0) {
        return correct(correction_->correction().what(), rows()[size_t(row)]);
    }
    if (!correction_->correction().isOfBonus() && book_.isOnTheRoad(dorsal)) { // the race goes on, and he comes in
        backToFinishes();
        return enterDorsal(QString::number(dorsal));
    }
    backToList();
    newcomers_.refuseKey(QString::number(dorsal), {dorsal, whyNotListed(dorsal)});
}

void FinishEntry::remove(const Row& rider)
{
    if (!official_.agrees(doubtAboutDeleting(*rider)))
        return backToList();
    const int row = currentRow();
    const EnteredRiders::Deleted deleted = entered_.deletedNow(rider);
    const Row next = entered_.nextWithTimeOf(rider);
    const MovedLimit limit(book_);
    book_.store({rider}, [&](Arrivals& list) { list.esborraCorredor(rider->id); });
    notices_.settleContradiction(book_, rider, next);
    notices_.timeOfRefused.clear(); // it may be of whoever this bib was mistaken for
    if (!list_.showsWithdrawn)
        entered_.remove(deleted);
    notices_.restateBarred(book_);
    notices_.restateContradictions(book_, entered_);
    if (list_.showsWithdrawn)
        official_.countsLaps();
    notices_.remark = remarkOnDeletion(book_, *rider);
    notices_.addRemark(limit.remark(rider->dorsal));
    const Rows left = rows();
    if (left.empty())
        return backToFinishes();
    list_.current = left[std::min(size_t(row), left.size() - 1)]->id;
    backToList();
}

void FinishEntry::select(int row)
{
    const Rows shown = rows();
    if (row < 0 || row >= int(shown.size()))
        return;
    notices_.quiet();
    list_.current = shown[size_t(row)]->id;
    backToList();
}

void FinishEntry::choose(int row)
{
    select(row);
    // Withdrawn riders are entered by their bibs, not chosen.
    if (row >= 0 && list_.mode != EntryMode::finishes && list_.mode != EntryMode::withdrawn)
        apply(list_.mode);
}

void FinishEntry::click(int row)
{
    choose(row);
    if (correction_)
        correction_->call(KeyedCorrection::CalledBy::click);
}

void FinishEntry::chooseByBib(int row)
{
    choose(row);
    if (correction_)
        correction_->call(KeyedCorrection::CalledBy::bib);
}

void FinishEntry::search(const QString& dorsal)
{
    notices_.quiet();
    const auto wanted = platform::parseWhole(dorsal);
    if (!wanted)
        return;
    if (const int row = list_.rowOf(*wanted); row >= 0)
        asksForValues() ? chooseByBib(row) : select(row);
    else
        notices_.problem = whyNotListed(*wanted);
}

QString FinishEntry::whyNotListed(int dorsal) const
{
    const bool ridesElsewhere = !book_.isInRace(dorsal) && book_.otherRaceOf(dorsal) > 0;
    return ridesElsewhere ? whyAbsent(book_, dorsal) : aboutBib(dorsal, text::noEstaEntrat);
}

void FinishEntry::copy()
{
    copied_ = current();
}

void FinishEntry::paste(Copied afterwards)
{
    notices_.quiet();
    const Row target = current();
    if (!copied_ || !target || target->id == copied_->id)
        return;
    const Row moved = arrivals().find(copied_->id);
    if (!moved || !moved->hasArrived()) {
        notices_.problem = aboutBib(copied_->dorsal, text::noEstaEntrat);
        copied_.reset();
        return;
    }
    Arrivals race = book_.raceOf(*moved);
    const Rows behind = entered_.list().behindPlace(target->id, race);
    race.move(moved->id, behind.empty() ? 0 : behind.front()->id);
    const QString question = text::elCorredorAmbDorsal.trimmed() + QString(" %1 ").arg(moved->dorsal)
        + text::seraClassificatAlLloc.trimmed() + QString(" %1").arg(race.find(moved->id)->arribada);
    if (!official_.agrees({text::seraClassificatAlLloc, question, text::enganxarCorredorCopiat})) {
        notices_.refuse({0, text::riderNotMoved.with(moved->dorsal)});
        return backToList();
    }
    const MovedLimit limit(book_);
    Rows concerned = behind;
    concerned.push_back(moved);
    book_.store(
        concerned, [&](Arrivals& list) { list.move(moved->id, entered_.behindPlaceNow(target->id, behind, list)); },
        [&](auto& event) { entered_.storePlace(event, moved->dorsal, target->id); });
    entered_.move(moved->id, target->id);
    notices_.refusals.takeBack(text::riderNotMoved.with(moved->dorsal));
    notices_.restateContradictions(book_, entered_);
    list_.current = moved->id;
    backToList();
    if (afterwards == Copied::forgotten) {
        const Arrivals& now = book_.raceOf(*moved);
        if (NeighbourTimes::inFrontOf(now, moved->id, moved->dorsal).doubtAbout(now.crossingOf(*moved))) {
            notices_.remark = text::miraTempsCorredorNoSemblaCorrecte;
            if (!book_.ranksByArrival(now))
                notices_.remark += u' ' + text::hisTimeMovesHimBack.with(text::canviarTemps);
        }
        copied_.reset();
    }
    notices_.addRemark(limit.remark(moved->dorsal));
}

bool FinishEntry::escapeClearsRefusals() const
{
    return list_.mode == EntryMode::finishes || (list_.mode == EntryMode::withdrawn && notices_.isLastBibRefused);
}

void FinishEntry::cancel()
{
    notices_.quiet();
    const FinishBox focus = boxes().focus;
    if (focus == FinishBox::dorsal || focus == FinishBox::list) {
        if (focus == FinishBox::dorsal && escapeClearsRefusals())
            notices_.clearRefusals();
        else
            list_.showsWithdrawn = false;
        backToFinishes();
    } else if (correction_) {
        backToList();
    } else {
        newcomers_.stepBack();
    }
}

void FinishEntry::goToDorsal()
{
    if (boxes().focus != FinishBox::dorsal)
        endCorrection();
    newcomers_.forgetKeys();
}

void FinishEntry::awaitDorsal()
{
    if (list_.corrects()) {
        correction_.reset();
        chosen_.reset();
    } else if (boxes().focus != FinishBox::dorsal) {
        leaveBoxes();
    }
}

void FinishEntry::endCorrection()
{
    if (list_.inserts())
        leaveBoxes();
    else
        backToFinishes();
}

void FinishEntry::backToFinishes()
{
    // Perhaps a bib or some seconds have been left out before, and he is the seconds of another.
    if (correction_ && correction_->awaitsSeconds())
        notices_.refuse({0, text::secondsNotGiven.with(corrected()->dorsal)});
    // The rider of a correction stays the current one: the next button is often about him too.
    if (list_.mode == EntryMode::finishes)
        list_.current = 0;
    list_.mode = list_.showsWithdrawn ? EntryMode::withdrawn : EntryMode::finishes;
    leaveBoxes();
}

void FinishEntry::backToList()
{
    leaveBoxes();
    const Row rider = current();
    chosen_ = rider ? FinishBoxes::of(*rider) : FinishBoxes();
    chosen_->focus = FinishBox::list;
}

void FinishEntry::leaveBoxes()
{
    newcomers_.leave();
    correction_.reset();
    chosen_.reset();
}

void FinishEntry::pick(int dorsal)
{
    notices_.quiet();
    newcomers_.pick(dorsal);
    endCorrection();
    enterDorsal(QString::number(dorsal));
}

void FinishEntry::setEntersTies(bool ties)
{
    newcomers_.setEntersTies(ties);
    leaveBoxes();
}

void FinishEntry::setEntersTimes(bool times)
{
    newcomers_.setEntersTimes(times);
    leaveBoxes();
}

void FinishEntry::setPercent(double percent)
{
    notices_.quiet();
    const MovedLimit limit(book_);
    book_.setPercent(percent);
    notices_.remark = limit.remark();
}

}
