// Finishes that are entered already: choosing, correcting, moving and removing them. The entry of new ones
// stands in finish_entry.cpp.
#include "platform/text/numbers.h"
#include "racedata/texts.h"
#include "road/bib_check.h"
#include "road/finish_entry.h"
#include "road/result_remarks.h"
#include "road/texts.h"

#include <algorithm>

namespace road {

using common::RaceTime;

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
    if (boxes().focus == FinishBox::dorsal)
        return nullptr;
    if (boxes().focus == FinishBox::list)
        return current();
    return correction_ ? corrected() : checked_.empty() ? nullptr : checked_.back();
}

bool FinishEntry::accepts(FinishBox box) const
{
    if (box == FinishBox::dorsal)
        return box == boxes().focus || (mode_ != EntryMode::bonus && mode_ != EntryMode::penalty);
    return box == FinishBox::list || box == boxes().focus;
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

void FinishEntry::correct(Correction::Of what, const Row& rider)
{
    current_ = rider->id;
    boxes_ = {};
    correction_.emplace(Correction(book_, what, rider), mode_ == EntryMode::time, book_, entered_, official_, notices_);
}

void FinishEntry::enterCorrection(FinishBox box, const QString& text, ShownTime shown)
{
    using Next = KeyedCorrection::Outcome::Next;
    const auto [next, key] = correction_->enter(box, text, shown);
    switch (next) {
    case Next::keys:
        current_ = corrected()->id;
        return;
    case Next::list:
        return backToList();
    case Next::finishes:
        return backToFinishes();
    case Next::otherBib:
        return correctInstead(key.toInt());
    case Next::newcomer:
        backToList();
        return enterDorsal(key);
    }
}

/// A bib keyed where a time is awaited. Nobody else may get the time that follows.
void FinishEntry::correctInstead(int dorsal)
{
    if (const int row = rowOf(dorsal); row >= 0)
        return correct(correction_->correction().what(), rows()[size_t(row)]);
    if (!correction_->correction().isOfBonus() && book_.isOnTheRoad(dorsal)) { // the race goes on, and he comes in
        backToFinishes();
        return enterDorsal(QString::number(dorsal));
    }
    backToList();
    refuseKey(QString::number(dorsal), {dorsal, aboutBib(dorsal, text::noEstaEntrat)});
}

void FinishEntry::remove(const Row& rider)
{
    if (!official_.agrees(doubtAboutDeleting(*rider)))
        return backToList();
    const int row = currentRow();
    const EnteredRiders::Deleted deleted = entered_.deletedNow(rider);
    book_.store({rider}, [&](Arrivals& list) { list.esborraCorredor(rider->id); });
    timeOfRefused_.clear(); // it may be of whoever this bib was mistaken for
    if (!showsWithdrawn_)
        entered_.remove(deleted);
    restateBarred();
    if (showsWithdrawn_)
        official_.countsLaps();
    notices_.remark = remarkOnDeletion(book_, *rider);
    const Rows left = rows();
    if (left.empty())
        return backToFinishes();
    current_ = left[std::min(size_t(row), left.size() - 1)]->id;
    backToList();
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
    if (boxes().focus == FinishBox::dorsal || boxes().focus == FinishBox::list) {
        const bool leadsBack = std::exchange(showsWithdrawn_, false) || boxes().focus == FinishBox::list;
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
    if (boxes().focus != FinishBox::dorsal)
        endCorrection();
    keys_.forget();
}

void FinishEntry::awaitDorsal()
{
    if (corrects()) {
        correction_.reset();
        boxes_ = {};
    } else if (boxes().focus != FinishBox::dorsal) {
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
