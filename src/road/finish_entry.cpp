#include "road/finish_entry.h"

#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/texts.h"
#include "road/bib_check.h"
#include "road/kind_rules.h"
#include "road/neighbour_times.h"
#include "road/texts.h"

#include <QRegularExpression>

#include <algorithm>

namespace road {

using common::RaceTime;
using racedata::Finish;
using racedata::Finisher;

namespace {

constexpr qsizetype longestBib = 4;
constexpr qsizetype longestLaps = 2;

/// What becomes of a bib that is keyed into the box for times: "61", "34:1". Times begin with 0, and are longer.
bool looksLikeBib(const QString& time)
{
    static const QRegularExpression form(R"(^[1-9](\d(:\d\d?)?)?$)");
    return form.match(time).hasMatch();
}

QString notEntered(int dorsal)
{
    return text::elDorsal.trimmed() + QString(" %1 ").arg(dorsal) + text::noEstaEntrat.trimmed();
}

bool haveSameResults(const FinishEntry::Rows& some, const FinishEntry::Rows& others)
{
    return std::ranges::equal(some, others, [](const FinishEntry::Row& a, const FinishEntry::Row& b) {
        return a->id == b->id && a->retirat == b->retirat && a->temps == b->temps;
    });
}

}

FinishEntry::FinishEntry(std::shared_ptr<common::Race> race, int number, Official official)
    : book_(std::move(race), number)
    , official_(std::move(official))
    , entersTimes_(!rules::finishesWithoutTimes.holdsFor(book_.kind().type))
{
}

void FinishEntry::refresh(common::Changes what)
{
    book_.refresh(what);
}

bool FinishEntry::timesFollowArrivals() const
{
    return !rules::startsApart.holdsFor(book_.kind());
}

bool FinishEntry::withThousandths() const
{
    return rules::asksForThousandths.holdsFor(book_.kind().type);
}

void FinishEntry::quiet()
{
    problem_.clear();
    remark_.clear();
}

std::optional<int> FinishEntry::notRegistered() const
{
    for (const int dorsal : refusals_.dorsals())
        if (dorsal > 0 && arrivals().withDorsal(dorsal).empty() && book_.otherRaceOf(dorsal) == 0)
            return dorsal;
    return {};
}

void FinishEntry::refuse(int dorsal, const QString& reason)
{
    problem_ = reason;
    refusals_.add(dorsal, reason);
}

void FinishEntry::drop(const QString& typed)
{
    const int dorsal = boxes_.dorsal.toInt();
    refuse(dorsal, text::finishNotEntered.with(dorsal, typed));
    boxes_ = {};
}

void FinishEntry::storeFor(int dorsal, const Rows& concerned, const ArrivalBook::Edit& edit)
{
    try {
        book_.store(concerned, edit);
    } catch (const platform::Failure& failure) {
        refuse(dorsal, QString("%1 %2: %3").arg(dorsal).arg(boxes_.temps, failure.message()).replace(" :", ":"));
        // Enter tries again. In the box for hundredths the next bib would pass for them.
        if (boxes_.focus != FinishBox::dorsal)
            boxes_.focus = FinishBox::temps;
        stalled_ = boxes_.temps;
        throw;
    }
    refusals_.settle(dorsal);
}

// ---- The boxes

void FinishEntry::enter(FinishBox box, const QString& text)
{
    quiet();
    switch (box) {
    case FinishBox::dorsal:
        return enterDorsal(text);
    case FinishBox::voltes:
        return enterVoltes(text);
    case FinishBox::temps:
        return enterTemps(text);
    case FinishBox::centesimes:
        return enterCentesimes(text);
    case FinishBox::list:
        return choose(currentRow());
    }
}

void FinishEntry::enterUnseen(const QString& text)
{
    if (boxes_.focus == FinishBox::dorsal)
        enterDorsal(text);
    else
        refuse(0, text::typedUnderQuestion.with(text));
}

void FinishEntry::enterDorsal(const QString& text)
{
    if (text.trimmed().isEmpty())
        return;
    boxes_ = {};
    stalled_.clear();
    if (text.size() > longestBib)
        return refuse(0, text::tooLongForBib.with(text));
    const int dorsal = platform::parseWhole(text).value_or(0);
    if (corrects()) {
        if (const int row = rowOf(dorsal); row >= 0)
            return choose(row);
        backToFinishes();
    }
    if (!comprobacions(dorsal))
        return;
    boxes_.dorsal = QString::number(dorsal);
    if (showsWithdrawn_)
        return withdraw(dorsal);
    if (entersTies_ || !entersTimes_) {
        entraArribada(dorsal, likeTheLast(dorsal));
        return;
    }
    boxes_.voltes = QString::number(checked_.back()->voltes);
    boxes_.temps = proposedTime(book_.raceOf(dorsal), inserts() ? insertBefore_ : 0);
    boxes_.focus = book_.kind().circuit ? FinishBox::voltes : FinishBox::temps;
}

bool FinishEntry::comprobacions(int dorsal)
{
    const Rows riders = arrivals().withDorsal(dorsal);
    const platform::Text* fault = faultOfBib(riders);
    const bool hasArrived
        = std::ranges::any_of(riders, [](const Row& rider) { return rider->retirat == racedata::Status::arrived; });
    const bool goesLast = !inserts() && !showsWithdrawn_;
    const QString question
        = aboutBib(dorsal, text::jaHaArribat) + (goesLast ? "\n\n" + text::arrivesOnceMore : QString());
    if (!fault && hasArrived && !official_.agrees({text::jaHaArribat, question, text::dorsalJaEntrat})) {
        refuse(dorsal, text::finishNotEntered.with(dorsal, text::dorsalJaEntrat.trimmed()));
        return false;
    }
    if (const int other = riders.empty() ? book_.otherRaceOf(dorsal) : 0)
        refuse(dorsal, text::bibRidesInOtherRace.with(dorsal, other));
    else if (fault)
        refuse(dorsal, aboutBib(dorsal, *fault));
    else
        checked_ = riders;
    return !fault;
}

void FinishEntry::enterVoltes(const QString& text)
{
    if (text.size() > longestLaps) {
        if (task_ == Task::finish)
            drop(text);
        else
            problem_ = text::tooManyLaps;
        return;
    }
    const int laps = platform::parseWhole(text).value_or(0);
    boxes_.voltes = QString::number(laps);
    if (task_ == Task::laps) {
        storeCorrection([&](Arrivals& list) { list.posaVoltes(corrected_->id, laps); });
        return backToList();
    }
    boxes_.focus = FinishBox::temps;
}

void FinishEntry::enterTemps(const QString& text)
{
    if (task_ == Task::finish && looksLikeBib(text)) {
        // Behind a refusal that went unseen it is the next rider; otherwise nobody can tell what was meant.
        const QString refused = stalled_;
        drop(refused.isEmpty() ? text : refused);
        if (!refused.isEmpty())
            enterDorsal(QString(text).remove(u':'));
        return;
    }
    if (looksLikeBib(text))
        return correctInstead(QString(text).remove(u':').toInt());
    const bool isBonus = task_ == Task::bonus || task_ == Task::penalty;
    const bool withoutTime = text == QStringView(common::noTime) && !isBonus;
    const bool isTakenAway = isBonus && text.isEmpty();
    const auto time = isTakenAway ? RaceTime() : RaceTime::parse(text);
    if (!withoutTime && !isTakenAway && (!time || text.size() != 8)) {
        boxes_.temps.clear();
        problem_ = text::timeNotValid;
        stalled_ = text;
        return;
    }
    boxes_.temps = text;
    if (withThousandths() && !withoutTime && !isBonus) {
        boxes_.focus = FinishBox::centesimes;
        return;
    }
    complete(time);
}

void FinishEntry::enterCentesimes(const QString& text)
{
    constexpr double most = 99.9;
    const auto hundredths = text.trimmed().isEmpty() ? std::optional(0.0) : platform::parseDecimal(text);
    const auto time = RaceTime::parse(boxes_.temps);
    if (!hundredths || *hundredths < 0 || *hundredths > most || !time) {
        problem_ = text::hundredthsNotValid;
        return;
    }
    boxes_.centesimes = text;
    complete(*time + RaceTime(qRound(*hundredths * 10)));
}

void FinishEntry::complete(std::optional<RaceTime> time)
{
    const auto bonus = [&] { return time->seconds() > 0 ? time->text() : QString(); };
    switch (task_) {
    case Task::finish:
        entraArribada(boxes_.dorsal.toInt(), {time, boxes_.voltes.toInt(), false});
        return;
    case Task::time:
        return correctTime(time);
    case Task::bonus:
        storeCorrection([&](Arrivals& list) { list.posaBonifManual(corrected_->id, bonus()); });
        return backToList();
    case Task::penalty:
        storeCorrection([&](Arrivals& list) { list.posaPenalTemps(corrected_->id, bonus()); });
        return backToList();
    case Task::laps:
        return;
    }
}

FinishEntry::Row FinishEntry::entered(int id) const
{
    const Row rider = arrivals().find(id);
    return rider && rider->hasArrived() ? rider : nullptr;
}

Finish FinishEntry::likeTheLast(int dorsal) const
{
    const Row model = inserts() ? behindTheGap() : book_.raceOf(dorsal).last();
    return {model ? timeOf(model) : RaceTime(), boxes_.voltes.toInt(), entersTies_};
}

bool FinishEntry::entraArribada(int dorsal, const Finish& finish)
{
    // Another computer may have entered him since his bib was accepted.
    const bool isChecked = !checked_.empty() && haveSameResults(checked_, arrivals().withDorsal(dorsal));
    if (!isChecked && !comprobacions(dorsal)) {
        boxes_ = {};
        return false;
    }
    const bool isDoubtful = !inserts() && timesFollowArrivals() && finish.time
        && isBeforeTheLast(book_.raceOf(dorsal), dorsal, *finish.time);
    if (isDoubtful
        && !official_.agrees({text::aquestTempsEsInferiorAAnterior, {}, text::tempsPossiblementIncorrecte1488})) {
        // The next bib may have answered the question unseen; its time must not land here.
        refuse(dorsal, text::finishNotEntered.with(dorsal, finish.time->text()));
        boxes_.focus = FinishBox::dorsal;
        return false;
    }
    Rows concerned = checked_;
    if (inserts())
        concerned.push_back(entered(insertBefore_));
    storeFor(
        dorsal, concerned, [&](Arrivals& list) { list.posaArribada(dorsal, finish, inserts() ? insertBefore_ : 0); });

    for (const Row& rider : arrivals().withDorsal(dorsal))
        if (rider->hasArrived()) {
            current_ = rider->id;
            if (rider->retirat == racedata::Status::outsideLimit)
                remark_ = QString("%1: %2. %3")
                              .arg(dorsal)
                              .arg(text::corredorForaDeControl, text::tempsSuperiorTancamentControl);
        }
    // One rider only: the next one goes to the end again.
    if (inserts())
        mode_ = EntryMode::finishes;
    boxes_ = {};
    return true;
}

void FinishEntry::withdraw(int dorsal)
{
    const Rows riders = checked_;
    const int stage = book_.race().record().numEtapa;
    storeFor(dorsal, riders, [&](Arrivals& list) { list.retiraCorredor(dorsal, stage); });
    current_ = riders.back()->id;
    boxes_ = {};
}

void FinishEntry::pick(int dorsal)
{
    quiet();
    endCorrection();
    picked_ = dorsal;
    enterDorsal(QString::number(dorsal));
}

void FinishEntry::pickAgain()
{
    // Where the first click was enough, the boxes are empty again.
    if (boxes_.dorsal.toInt() == picked_ && picked_ && task_ == Task::finish)
        entraArribada(picked_, likeTheLast(picked_));
}

void FinishEntry::setEntersTies(bool ties)
{
    entersTies_ = ties && arrivals().last();
    entersTimes_ = !entersTies_;
    boxes_ = {};
}

void FinishEntry::setEntersTimes(bool times)
{
    entersTimes_ = times;
    if (times)
        entersTies_ = false;
    boxes_ = {};
}

// ---- Riders who are in the list already

FinishEntry::Rows FinishEntry::rows() const
{
    return showsWithdrawn_ ? arrivals().withdrawn() : book_.arrived();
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
    return task_ != Task::finish ? corrected_ : checked_.empty() ? nullptr : checked_.back();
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
    if (rows().empty() || (mode == EntryMode::laps && !book_.kind().circuit)
        || (mode == EntryMode::edit && !official_.edits))
        return false;
    return !showsWithdrawn_ || mode == EntryMode::remove;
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
    switch (mode) {
    case EntryMode::edit:
        official_.edits(*rider);
        return backToList();
    case EntryMode::remove:
        return remove(rider);
    case EntryMode::insert:
        insertBefore_ = rider->id;
        entersTies_ = false;
        entersTimes_ = !rules::finishesWithoutTimes.holdsFor(book_.kind().type);
        boxes_ = {};
        return;
    case EntryMode::tie:
        book_.store({rider}, [&](Arrivals& list) { list.posaExequoArribada(rider->id, rider->exequoArr != "*"); });
        return backToList();
    case EntryMode::time:
        return begin(Task::time, rider);
    case EntryMode::laps:
        return begin(Task::laps, rider);
    case EntryMode::bonus:
        return begin(Task::bonus, rider);
    case EntryMode::penalty:
        return begin(Task::penalty, rider);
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

/// A bib keyed where a time is awaited. Nobody else may get the time that follows.
void FinishEntry::correctInstead(int dorsal)
{
    if (const int row = rowOf(dorsal); row >= 0)
        return begin(task_, rows()[size_t(row)]);
    backToList();
    problem_ = notEntered(dorsal);
}

void FinishEntry::begin(Task task, const Row& rider)
{
    task_ = task;
    corrected_ = rider;
    current_ = rider->id;
    inChain_ = false;
    show(rider);
    if (task == Task::bonus)
        boxes_.temps = rider->bonifManual;
    if (task == Task::penalty)
        boxes_.temps = rider->penalTemps;
    boxes_.focus = task == Task::laps ? FinishBox::voltes : FinishBox::temps;
}

void FinishEntry::remove(const Row& rider)
{
    const auto& where = showsWithdrawn_ ? text::seraBorratDelsRetirats : text::seraBorratDeArribada;
    const QString question = text::elCorredor.trimmed() + "  " + rider->cognom1 + u',' + rider->nom + u' '
        + text::ambDorsal.trimmed() + QString(" %1 ").arg(rider->dorsal) + where.trimmed();
    if (!official_.agrees({where, question, showsWithdrawn_ ? text::borraDorsalRetirat : text::borraDorsalEntrat}))
        return backToList();
    const int row = currentRow();
    book_.store({rider}, [&](Arrivals& list) { list.esborraCorredor(rider->id); });
    const Rows left = rows();
    if (left.empty())
        return backToFinishes();
    current_ = left[std::min(size_t(row), left.size() - 1)]->id;
    backToList();
}

void FinishEntry::storeCorrection(const ArrivalBook::Edit& edit)
{
    try {
        book_.store({entered(corrected_->id) ? corrected_ : nullptr}, edit);
    } catch (const platform::Failure&) {
        // The official has been told; a second Enter is about the rider as he is now.
        if (const Row now = entered(corrected_->id))
            corrected_ = now;
        throw;
    }
}

void FinishEntry::correctTime(std::optional<RaceTime> time)
{
    // In a chain the next one is about to be corrected as well.
    const Neighbours compared = inChain_ ? Neighbours::ahead : Neighbours::both;
    const platform::Text* doubt = time && timesFollowArrivals()
        ? doubtOnCorrection(book_.raceOf(corrected_->dorsal), corrected_->id, *time, compared)
        : nullptr;
    if (doubt && !official_.agrees({*doubt, {}, text::tempsPossiblementIncorrecte}))
        return;
    storeCorrection([&](Arrivals& list) { list.posaTemps(corrected_->id, time); });
    if (mode_ == EntryMode::time)
        correctNext();
    else
        backToList();
}

void FinishEntry::correctNext()
{
    const Row done = entered(corrected_->id);
    const Row next = done ? arrivalBehind(book_.raceOf(done->dorsal), done->id) : nullptr;
    if (!next)
        return backToFinishes();
    begin(Task::time, next);
    // Riders often come in groups: the time just entered is proposed.
    boxes_.temps = done->temps;
    inChain_ = true;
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
        select(row);
    else
        problem_ = notEntered(*wanted);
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
    const QString question = text::elCorredorAmbDorsal.trimmed() + QString(" %1 ").arg(copied_->dorsal)
        + text::seraClassificatAlLloc.trimmed() + QString(" %1").arg(target->arribada);
    if (!official_.agrees({text::seraClassificatAlLloc, question, text::enganxarCorredorCopiat}))
        return backToList();
    const Row moved = arrivals().find(copied_->id);
    if (!moved || !moved->hasArrived()) {
        problem_ = notEntered(copied_->dorsal);
        copied_.reset();
        return;
    }
    book_.store({moved, target}, [&](Arrivals& list) { list.move(moved->id, target->id); });
    current_ = moved->id;
    backToList();
    if (afterwards == Copied::forgotten) {
        if (moved->temps != target->temps)
            remark_ = text::miraTempsCorredorNoSemblaCorrecte;
        copied_.reset();
    }
}

void FinishEntry::cancel()
{
    quiet();
    if (boxes_.focus == FinishBox::dorsal || boxes_.focus == FinishBox::list) {
        if (boxes_.focus == FinishBox::dorsal)
            refusals_.clear();
        backToFinishes();
    } else if (task_ == Task::finish) {
        boxes_.focus = FinishBox::dorsal;
    } else {
        backToList();
    }
}

void FinishEntry::goToDorsal()
{
    if (boxes_.focus != FinishBox::dorsal)
        endCorrection();
}

void FinishEntry::awaitDorsal()
{
    if (!corrects())
        return goToDorsal();
    task_ = Task::finish;
    boxes_ = {};
}

void FinishEntry::endCorrection()
{
    if (inserts())
        boxes_ = {};
    else
        backToFinishes();
}

void FinishEntry::backToFinishes()
{
    // The rider of a correction stays the current one: the next button is often about him too.
    if (mode_ == EntryMode::finishes)
        current_ = 0;
    mode_ = showsWithdrawn_ ? EntryMode::withdrawn : EntryMode::finishes;
    task_ = Task::finish;
    inChain_ = false;
    boxes_ = {};
}

void FinishEntry::backToList()
{
    task_ = Task::finish;
    if (const Row rider = current())
        show(rider);
    boxes_.focus = FinishBox::list;
}

void FinishEntry::show(const Row& rider)
{
    boxes_.dorsal = QString::number(rider->dorsal);
    boxes_.voltes = QString::number(rider->voltes);
    boxes_.temps = rider->temps;
    boxes_.centesimes
        = rider->centesimesTotals ? platform::decimalText(rider->centesimesTotals / 10.0, u',') : QString();
}

}
