#include "road/finish_entry.h"

#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/entries/registration.h"
#include "racedata/laps/finish_and_laps.h"
#include "racedata/laps/lap_field.h"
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

namespace {

constexpr qsizetype longestLaps = 2;
constexpr int mostLapsLost = 9; ///< more are rare, and so low a bib has to be typed twice behind a refused one
const QString withoutText = "-"; ///< of a box that was left empty and refused

/// What becomes of a bib that is keyed into the box for times: "61", "34:1". Times begin with 0, and are longer.
bool looksLikeBib(const QString& time)
{
    static const QRegularExpression form(R"(^[1-9](\d(:\d\d?)?)?$)");
    return form.match(time).hasMatch();
}

/// A time that is keyed into another box: "010000".
const QRegularExpression timeElsewhere(R"(^(\d\d)(\d\d)(\d\d)$)");

QString withColons(QString time)
{
    return time.replace(timeElsewhere, R"(\1:\2:\3)");
}

/// None when nothing was keyed. A longer text is a time or a bib, whatever its value.
std::optional<RaceTime> hundredthsIn(const QString& text)
{
    constexpr qsizetype longest = 4;
    constexpr double most = 99.9;
    const auto hundredths = text.trimmed().isEmpty() ? std::optional(0.0) : platform::parseDecimal(text);
    const bool isValid = hundredths && text.size() <= longest && *hundredths >= 0 && *hundredths <= most;
    return isValid ? std::optional(RaceTime(qRound(*hundredths * 10))) : std::nullopt;
}

bool areLapsCounted(const common::Race& race)
{
    return racedata::isTimedByLaps(race) || racedata::areResultsOfOpenConsole(race.database());
}

/// Where laps are counted, whoever is entered by hand has just ended one that was not read. Of a dead chip none was.
int lapsBehind(const racedata::Finisher& rider, const common::Race& race)
{
    if (!areLapsCounted(race) || rider.hasArrived())
        return rider.voltes;
    return rider.voltesG > 0 ? std::max(rider.voltes - 1, 0) : 0;
}

bool haveSameResults(const FinishEntry::Rows& some, const FinishEntry::Rows& others)
{
    return std::ranges::equal(some, others, [](const FinishEntry::Row& a, const FinishEntry::Row& b) {
        return a->id == b->id && a->retirat == b->retirat && a->temps == b->temps;
    });
}

}

FinishEntry::FinishEntry(
    std::shared_ptr<common::Race> race, int number, Official official, const platform::Clock& clock)
    : book_(std::move(race), number)
    , official_(std::move(official))
    , entersTimes_(finishesHaveTimes())
    , entered_(book_, clock)
{
}

void FinishEntry::refresh()
{
    book_.refresh();
}

bool FinishEntry::withThousandths() const
{
    return rules::asksForThousandths.holdsFor(book_.kind().type);
}

bool FinishEntry::finishesHaveTimes() const
{
    return !rules::finishesWithoutTimes.holdsFor(book_.kind().type);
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

FinishEntry::RefusedFinish FinishEntry::RefusedFinish::begunWith(QString text)
{
    // Where Enter was forgotten, bib and laps stand in front of the time.
    static const QRegularExpression endsWithTime(R"(0\d{5}$)");
    text.remove(u':');
    if (endsWithTime.match(text).hasMatch())
        return {.time = text};
    const int number = text.toInt();
    return {.dorsal = number, .isUnchecked = number > 0 && text.size() <= racedata::longestBib};
}

void FinishEntry::refuse(int dorsal, const QString& reason, const RefusedFinish& keyed)
{
    problem_ = reason;
    refusals_.add(dorsal, reason);
    justRefused_ = keyed;
}

/// The bib in front of a time may have passed for the hundredths of the finish before.
void FinishEntry::refuseAsBib(const QString& text)
{
    const Row before = entered_.latest();
    const int hundredths = before && withThousandths() && before->centesimes % 10 == 0 ? before->centesimes / 10 : 0;
    if (hundredths > 0)
        refuse(before->dorsal, text::bibAmongHundredths.with(text, hundredths, before->dorsal),
            RefusedFinish::begunWith(text));
    else
        refuse(0, text::tooLongForBib.with(text), RefusedFinish::begunWith(text));
}

void FinishEntry::refuseTyped(int dorsal, const QString& reason)
{
    refuse(dorsal, QString("%1 %2: %3").arg(dorsal).arg(boxes_.temps, reason).replace(" :", ":"));
}

void FinishEntry::drop(const QString& typed)
{
    const int dorsal = boxes_.dorsal.toInt();
    refuse(dorsal, text::finishNotEntered.with(dorsal, typed));
    boxes_ = {};
}

void FinishEntry::dropFor(const QString& text)
{
    const QString dropped = boxes_.dorsal;
    const bool hasLaps = book_.kind().circuit && boxes_.focus == FinishBox::temps;
    drop(text);
    justRefused_ = RefusedFinish::begunWith(text);
    if (!justRefused_.isUnchecked)
        return;
    const QString next = QString::number(*justRefused_.dorsal);
    // Enter may have been struck in the middle of one bib.
    justRefused_.isUnchecked = hasLaps || !book_.isInRace((dropped + next).toInt());
    if (next == dropped)
        return;
    if (justRefused_.isUnchecked) {
        problem_ = text::nextTypedBehind.with(dropped, next);
        refusals_.add(dropped.toInt(), problem_);
    }
    refusals_.add(next.toInt(), text::typedInsteadOfTime.with(next, dropped));
}

void FinishEntry::storeFor(int dorsal, const Rows& concerned, const ArrivalBook::Edit& edit)
{
    try {
        book_.store(concerned, edit);
    } catch (const platform::Failure& failure) {
        refuseTyped(dorsal, failure.message());
        // Enter tries again. In the box for hundredths the next bib would pass for them.
        if (boxes_.focus != FinishBox::dorsal)
            boxes_.focus = FinishBox::temps;
        stalled_ = boxes_.temps;
        throw;
    }
    refusals_.settle(dorsal);
}

void FinishEntry::enter(FinishBox box, const QString& text)
{
    quiet();
    switch (box) {
    case FinishBox::dorsal:
        return enterNextDorsal(text);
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
        return enterNextDorsal(text);
    if (correction_ && text.size() <= racedata::longestBib) {
        refuseTyped(correction_->rider()->dorsal, text::tempsPossiblementIncorrecte);
        return correctInstead(text.toInt());
    }
    refuse(0, text::typedUnderQuestion.with(text), RefusedFinish::begunWith(text));
}

/// Behind a refused bib come his laps, his time and its hundredths, and they are nobody's bib.
void FinishEntry::enterNextDorsal(const QString& text)
{
    const RefusedFinish before = std::exchange(justRefused_, {});
    const bool isTime = entersTimes() && timeElsewhere.match(text).hasMatch();
    if (isTime && !before.hundredths.isEmpty())
        return enterDorsalAndTime(before.hundredths, text);
    // What was keyed in place of somebody's laps or time, and has a time of its own, was the next bib.
    if (isTime && before.isUnchecked && !mayBeLaps(*before.dorsal))
        return enterDorsalAndTime(QString::number(*before.dorsal), text);
    if (areHundredthsOf(before, text))
        return refuse(
            0, text::tooLongForBib.with(before.time + u' ' + text), {.time = before.time, .hundredths = text});
    const int number = platform::parseWhole(text).value_or(-1);
    if (areLapsOf(before, number))
        return enterLapsBehind(before, text);
    enterDorsal(text);
    if (isTime)
        timeOfRefused_ = withColons(text);
}

bool FinishEntry::areHundredthsOf(const RefusedFinish& finish, const QString& text) const
{
    const bool areAwaited = withThousandths() && entersTimes() && !finish.time.isEmpty() && finish.hundredths.isEmpty();
    return areAwaited && !text.trimmed().isEmpty() && hundredthsIn(text);
}

bool FinishEntry::areLapsOf(const RefusedFinish& finish, int number) const
{
    const bool areAwaited = finish.dorsal && entersTimes() && !showsWithdrawn_;
    const bool isKeyedAgain = number > 0 && number == finish.dorsal;
    return areAwaited && !isKeyedAgain && mayBeLaps(number);
}

bool FinishEntry::mayBeLaps(int number) const
{
    return book_.kind().circuit && number >= 0 && number <= mostLapsLost && book_.mayLose(number, number);
}

bool FinishEntry::mayBeNext(int dorsal) const
{
    return dorsal != boxes_.dorsal.toInt() && book_.isInRace(dorsal)
        && std::ranges::any_of(arrivals().withDorsal(dorsal), [](const Row& rider) { return rider->isOnTheRoad(); });
}

void FinishEntry::enterLapsBehind(const RefusedFinish& finish, const QString& text)
{
    const int laps = text.toInt();
    // Laps follow it: it was a bib.
    if (finish.isUnchecked && mayBeNext(*finish.dorsal)) {
        refusals_.takeBack(finish.untrueOfBib);
        enterDorsal(QString::number(*finish.dorsal));
        if (boxes_.focus == FinishBox::voltes)
            enterVoltes(text);
    } else if (laps > 0) {
        constexpr int partOfLaps = 1; // why his bib was refused stays beside it
        const int refused = *finish.dorsal <= racedata::highestBib ? *finish.dorsal : 0;
        problem_ = text::lapsBehindRefusedBib.with(*finish.dorsal, laps);
        refusals_.add(refused, problem_, partOfLaps);
        justRefused_ = {.dorsal = laps, .isUnchecked = true, .untrueOfBib = problem_};
    }
}

/// Nobody has the bib 0. What was keyed in front of it was the next bib, or a slip.
void FinishEntry::enterNoLapsAgain()
{
    const QString before = boxes_.voltes;
    boxes_.focus = FinishBox::voltes;
    if (!mayBeNext(before.toInt()))
        return enterVoltes("0");
    dropFor(before);
    enterNextDorsal("0");
}

/// Whoever keys bib, time, bib, time has no hundredths: what passed for them is the next rider.
void FinishEntry::enterDorsalAndTime(const QString& dorsal, const QString& time)
{
    enterDorsal(dorsal);
    if (boxes_.focus == FinishBox::dorsal)
        return enterDorsal(time);
    boxes_.focus = FinishBox::temps;
    enterTemps(withColons(time));
}

void FinishEntry::enterDorsal(const QString& text)
{
    if (text.trimmed().isEmpty())
        return;
    boxes_ = {};
    stalled_.clear();
    if (text.size() > racedata::longestBib)
        return refuseAsBib(text);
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
    boxes_.voltes = QString::number(lapsBehind(*checked_.back(), book_.race()));
    if (!entersTimes()) {
        entraArribada(dorsal, likeTheLast(dorsal));
        return;
    }
    // Groups cross the line together, whatever races of the event they are in. The winner of one who comes in alone has
    // a time of his own.
    const bool isAlone = !inserts() && !book_.raceOf(dorsal).last() && !entered_.areInABunch();
    if (!isAlone)
        boxes_.temps = inserts() ? proposedTime(dorsal) : timeOfRefused_.value_or(proposedTime(dorsal));
    boxes_.focus = book_.kind().circuit ? FinishBox::voltes : FinishBox::temps;
}

bool FinishEntry::comprobacions(int dorsal)
{
    if (!book_.isInRace(dorsal))
        book_.catchUp(); // he may just have been registered
    const Rows riders = arrivals().crossingWith(dorsal);
    const bool isInRace = book_.isInRace(dorsal);
    const platform::Text* fault = !isInRace ? &text::noEstaInscrit
        : showsWithdrawn_                   ? faultOfBib(riders)
                                            : faultOfFinish(arrivals(), dorsal);
    const bool hasArrived
        = std::ranges::any_of(riders, [](const Row& rider) { return rider->retirat == racedata::Status::arrived; });
    QString question = aboutBib(dorsal, text::jaHaArribat);
    if (showsWithdrawn_)
        question += "\n\n" + text::losesHisArrival;
    else if (!inserts())
        question += "\n\n" + text::arrivesOnceMore;
    if (!fault && hasArrived && !official_.agrees({text::jaHaArribat, question, text::dorsalJaEntrat})) {
        refuse(dorsal, text::finishNotEntered.with(dorsal, text::dorsalJaEntrat.trimmed()), {.dorsal = dorsal});
        return false;
    }
    if (showsWithdrawn_ && fault == &text::estaRetirat)
        problem_ = aboutBib(dorsal, *fault); // as he is to be: nothing is left to be put right
    else if (fault)
        refuse(dorsal, isInRace ? aboutBib(dorsal, *fault) : whyAbsent(book_, dorsal), {.dorsal = dorsal});
    else
        checked_ = riders;
    return !fault;
}

void FinishEntry::enterVoltes(const QString& text)
{
    if (!correction_ && stalled_.isEmpty() && timeElsewhere.match(text).hasMatch()) {
        boxes_.focus = FinishBox::temps; // the laps are those that were proposed
        return enterTemps(withColons(text));
    }
    const int laps = platform::parseWhole(text).value_or(0);
    const bool isTooLong = text.size() > longestLaps;
    const bool isNextBib = !book_.mayRide(laps, boxes_.dorsal.toInt()) && mayBeNext(laps);
    if (!correction_ && (isTooLong || isNextBib))
        return dropFor(text);
    if (isTooLong) {
        problem_ = text::tooManyLaps;
        return;
    }
    if (!book_.mayLose(laps, boxes_.dorsal.toInt())) {
        // The laps ridden, most likely: they would put a finisher behind everybody who was lapped.
        problem_ = text::everyLapLost.with(laps);
        stalled_ = boxes_.voltes = text; // an Enter alone does not go on to the time of somebody else
        return;
    }
    boxes_.voltes = QString::number(laps);
    if (correction_) {
        correction_->storeLaps(laps);
        remarkIfTooLate(correction_->rider()->dorsal);
        return backToList();
    }
    boxes_.focus = FinishBox::temps;
}

void FinishEntry::enterTemps(const QString& text)
{
    if (!correction_ && book_.kind().circuit && platform::parseWhole(text) == 0)
        return enterNoLapsAgain();
    if (!correction_ && looksLikeBib(text)) {
        // Behind a refusal that went unseen it is the next rider; otherwise only what comes next can tell.
        if (stalled_.isEmpty())
            return dropFor(text);
        const QString refused = stalled_;
        const QString dorsal = boxes_.dorsal;
        drop(refused);
        if (refused != withoutText)
            refuse(dorsal.toInt(), problem_ + u' ' + text::lookAtThoseWithHim, {.time = refused});
        return enterNextDorsal(QString(text).remove(u':'));
    }
    if (looksLikeBib(text))
        return correctInstead(QString(text).remove(u':').toInt());
    const bool isBonus = correction_ && correction_->isOfBonus();
    const bool withoutTime = text == QStringView(common::noTime) && !isBonus;
    const bool isTakenAway = isBonus && text.isEmpty();
    const auto time = isTakenAway ? RaceTime() : RaceTime::parse(text);
    if (!withoutTime && !isTakenAway && (!time || text.size() != 8)) {
        boxes_.temps.clear();
        problem_ = text::timeNotValid;
        stalled_ = text.isEmpty() ? withoutText : text;
        return;
    }
    boxes_.temps = text;
    if (withThousandths() && !withoutTime && !isBonus) {
        boxes_.focus = FinishBox::centesimes;
        stalled_.clear();
        return;
    }
    complete(time);
}

void FinishEntry::enterCentesimes(const QString& text)
{
    const RaceTime time = RaceTime::parse(boxes_.temps).value();
    if (const auto hundredths = hundredthsIn(text)) {
        boxes_.centesimes = text;
        return complete(time + *hundredths);
    }
    const QString reason = text::hundredthsNotValid.with(text);
    if (correction_) {
        problem_ = reason;
        return;
    }
    const QString refused = std::exchange(stalled_, text);
    if (refused.isEmpty())
        return refuse(boxes_.dorsal.toInt(), reason);
    if (refused.size() > racedata::longestBib || !timeElsewhere.match(text).hasMatch()) {
        drop(boxes_.temps + u' ' + refused);
        return enterNextDorsal(text);
    }
    complete(time);
    enterDorsalAndTime(refused, text);
}

void FinishEntry::endWithoutHundredths()
{
    if (boxes_.focus == FinishBox::centesimes && !correction_)
        enterCentesimes({});
}

void FinishEntry::complete(std::optional<RaceTime> time)
{
    if (correction_)
        correct(time);
    else
        entraArribada(boxes_.dorsal.toInt(), {time, boxes_.voltes.toInt(), false});
}

FinishEntry::Row FinishEntry::neighbourOf(int dorsal) const
{
    if (!inserts())
        return entered_.lastToArrive(dorsal);
    return entersTimes() ? neighbourInFrontOf(book_.raceOf(dorsal), current_) : behindTheGap();
}

QString FinishEntry::proposedTime(int dorsal) const
{
    const Row neighbour = neighbourOf(dorsal);
    return !neighbour || neighbour->temps.isEmpty()
        ? QString()
        : common::storedText(timeBeside(book_.raceOf(dorsal), *checked_.back(), *neighbour));
}

Finish FinishEntry::likeTheLast(int dorsal) const
{
    const Row model = inserts() ? behindTheGap() : entered_.lastToArrive(dorsal);
    const Arrivals& race = book_.raceOf(dorsal);
    const auto time = model ? timeBeside(race, *checked_.back(), *model) : RaceTime();
    // Who is given somebody's time rode with him. Where nobody has a time, that says nothing of the laps, nor does
    // somebody who races against others; in a points race the sprints tell.
    const Row rival = inserts() ? model : race.last();
    const bool rodeTogether = rival && time != RaceTime() && timeBeside(race, *checked_.back(), *rival) == time
        && !rules::byPoints.holdsFor(book_.kind().type);
    return {time, rodeTogether ? rival->voltes : boxes_.voltes.toInt(), entersTies(),
        entersTies() && !inserts() && entered_.isCutOffFromHisRace(dorsal)};
}

bool FinishEntry::entraArribada(int dorsal, const Finish& finish)
{
    // Another computer may have entered him since his bib was accepted.
    const bool isChecked = !checked_.empty() && haveSameResults(checked_, arrivals().crossingWith(dorsal));
    if (!isChecked && !comprobacions(dorsal)) {
        if (!boxes_.temps.isEmpty())
            refuseTyped(dorsal, problem_);
        boxes_ = {};
        return false;
    }
    const int before = inserts() ? current_ : 0;
    const Arrivals& race = book_.raceOf(dorsal);
    const Gap gap = Gap::inFrontOf(race, before, dorsal);
    const auto time = TypedTime::understood(race, *checked_.back(), finish.time, proposedTime(dorsal), gap);
    const platform::Text* const doubt = inserts() ? nullptr : gap.doubtAbout(time.crossed);
    if (doubt && !agreesTo(time, *doubt, text::tempsPossiblementIncorrecte1488)) {
        // The next bib may have answered the question unseen; its time must not land here.
        refuse(dorsal, text::finishNotEntered.with(dorsal, finish.time->text()));
        boxes_.focus = FinishBox::dorsal;
        return false;
    }
    Rows concerned = checked_;
    if (inserts())
        concerned.push_back(book_.arrivalOf(current_));
    Finish crossing = finish;
    crossing.time = time.crossed;
    crossing.losesOffset = time.losesOffset;
    const bool goesBySprints = finish.laps == checked_.back()->voltes && !areLapsCounted(book_.race());
    storeFor(dorsal, concerned, [&](Arrivals& list) {
        if (goesBySprints) // where he may have lost a lap since his bib was accepted
            crossing.laps = list.crossingWith(dorsal).back()->voltes;
        list.posaArribada(dorsal, crossing, before);
    });

    timeOfRefused_.reset();
    for (const Row& rider : arrivals().withDorsal(dorsal))
        if (rider->hasArrived())
            current_ = rider->id;
    remark_ = time.remark;
    remarkIfTooLate(dorsal);
    if (inserts()) {
        // One rider only: the next one goes to the end again.
        mode_ = EntryMode::finishes;
    } else {
        entered_.add(current_, finish.tied);
    }
    boxes_ = {};
    return true;
}

bool FinishEntry::agreesTo(const TypedTime& time, const platform::Text& doubt, const platform::Text& title) const
{
    const QString shown = time.remark.isEmpty() ? QString() : doubt.trimmed() + ".\n\n" + time.remark;
    return official_.agrees({doubt, shown, title});
}

void FinishEntry::remarkIfTooLate(int dorsal)
{
    for (const Row& rider : arrivals().withDorsal(dorsal))
        if (rider->retirat == racedata::Status::outsideLimit) {
            const auto total = book_.totalOf(*rider);
            const bool isStretched = rider->voltes > 0 && total > timeOf(rider);
            const QString late = QString("%1: %2. %3")
                                     .arg(dorsal)
                                     .arg(text::corredorForaDeControl,
                                         isStretched ? text::lateWithLapsLost.with(total->text())
                                                     : QString(text::tempsSuperiorTancamentControl));
            remark_ = (remark_ + u' ' + late).trimmed();
            return;
        }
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
    justRefused_ = {};
    picked_ = dorsal;
    enterDorsal(QString::number(dorsal));
}

void FinishEntry::pickAgain()
{
    // Where the first click was enough, the boxes are empty again.
    if (boxes_.dorsal.toInt() != picked_ || !picked_ || correction_)
        return;
    Finish finish = likeTheLast(picked_);
    if (const auto shown = RaceTime::parse(boxes_.temps))
        finish.time = shown;
    entraArribada(picked_, finish);
}

void FinishEntry::setEntersTies(bool ties)
{
    entersTies_ = ties && arrivals().last();
    entersTimes_ = !entersTies_;
    insertsWithOwnTime_ = false;
    boxes_ = {};
}

void FinishEntry::setEntersTimes(bool times)
{
    entersTimes_ = times;
    if (times)
        entersTies_ = false;
    insertsWithOwnTime_ = false;
    boxes_ = {};
}

}
