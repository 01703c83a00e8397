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
constexpr double mostLapsLost = 9; ///< where nobody has counted them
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

/// Where Enter was forgotten, bib and laps stand in front of the time.
bool endsWithTime(QString text)
{
    static const QRegularExpression form(R"(0\d{5}$)");
    return form.match(text.remove(u':')).hasMatch();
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

void FinishEntry::refuse(int dorsal, const QString& reason, const QString& keyed)
{
    refusals_.add(dorsal, reason);
    problem_ = keyed.isEmpty() ? reason : refusals_.addKeyed(keyed);
    loose_.clear();
}

void FinishEntry::leaveOut(const QString& keyed)
{
    if (const int dorsal = keyed.toInt(); isOnTheRoad(dorsal))
        refuse(dorsal, text::finishNotEntered.with(dorsal));
    else if (!keyed.isEmpty())
        problem_ = refusals_.addKeyed(keyed);
}

void FinishEntry::awaitRestOf(const QString& text)
{
    const bool isWhole = endsWithTime(text) && !withThousandths();
    loose_ = isWhole ? QStringList() : QStringList(text);
}

/// The bib in front of a time may have passed for the hundredths of the finish before.
void FinishEntry::refuseAsBib(const QString& text)
{
    const Row before = entered_.latest();
    const bool isBehindFinish = before && !showsWithdrawn_ && timeElsewhere.match(text).hasMatch();
    const int hundredths = before && withThousandths() && before->centesimes % 10 == 0 ? before->centesimes / 10 : 0;
    if (hundredths > 0)
        refuse(before->dorsal, text::bibAmongHundredths.with(text, hundredths, before->dorsal));
    else if (isBehindFinish && (before->temps != withColons(text) || isOnTheRoad(before->voltes)))
        refuse(before->dorsal, text::timeBehindFinish.with(text, before->dorsal, before->temps));
    else
        refuse(0, text::tooLongForBib.with(text));
    if (isBehindFinish && isOnTheRoad(before->voltes))
        leaveOut(QString::number(before->voltes)); // his laps may have been the bib that the time belongs to
    awaitRestOf(text);
}

void FinishEntry::refuseTyped(int dorsal, const QString& reason)
{
    refuse(dorsal, QString("%1 %2: %3").arg(dorsal).arg(boxes_.temps, reason).replace(" :", ":"));
}

void FinishEntry::drop(const QString& typed)
{
    const int dorsal = boxes_.dorsal.toInt();
    refuse(dorsal, text::finishNotEntered.with(dorsal), typed);
    boxes_ = {};
}

QString FinishEntry::typedLaps() const
{
    const QString proposed = QString::number(lapsBehind(*checked_.back(), book_.race()));
    return boxes_.voltes == proposed ? "0" : boxes_.voltes;
}

void FinishEntry::dropFor(const QString& text)
{
    const QString dorsal = boxes_.dorsal;
    const bool hasLaps = book_.kind().circuit && boxes_.focus == FinishBox::temps;
    const QString laps = hasLaps ? typedLaps() : QString();
    drop(hasLaps ? laps + " · " + text : text);
    if (isOnTheRoad(laps.toInt()))
        leaveOut(laps); // it may have been a bib
    loose_ = hasLaps ? QStringList{dorsal, laps} : QStringList(dorsal);
    enterNextDorsal(text);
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
    refuse(0, text::typedUnderQuestion.with(text));
    awaitRestOf(text);
}

/// Behind a refused bib come his laps, his time and its hundredths, and they are nobody's bib.
void FinishEntry::enterNextDorsal(const QString& text)
{
    const QStringList before = std::exchange(loose_, {});
    const bool isTime = entersTimes() && timeElsewhere.match(text).hasMatch();
    if (isTime)
        timeOfRefused_ = withColons(text);
    if (before.isEmpty() || !entersTimes() || showsWithdrawn_)
        return enterDorsal(text);
    if (endsWithTime(before.first()))
        return enterBehindTime(before, text);
    if (isTime) {
        leaveOut(text);
        return awaitRestOf(text);
    }
    const bool areLaps = text != before.last() && areLapsOf(before.last().toInt(), text);
    if (areLaps && before.size() == 1) {
        leaveOut(text);
        loose_ = before + QStringList(text);
    } else if (areLaps && isOnTheRoad(before.last().toInt())) {
        // What passed for laps has laps of its own.
        enterBehind(before, before.last());
        if (boxes_.focus == FinishBox::voltes)
            enterVoltes(text);
    } else {
        enterBehind(before, text);
    }
}

void FinishEntry::enterBehind(const QStringList& before, const QString& dorsal)
{
    // Enter may have been struck in the middle of one bib.
    const bool isNextToIt = before.size() == 1 || before.last() == dorsal;
    if (isNextToIt && isOnTheRoad((before.first() + dorsal).toInt())) {
        refuse(dorsal.toInt(), text::finishNotEntered.with(dorsal));
        loose_ = QStringList(before.first() + u' ' + dorsal);
        return;
    }
    enterDorsal(dorsal);
    if (boxes_.focus == FinishBox::voltes && !correction_)
        loose_ = before;
}

/// Hundredths, unless a time of its own follows.
void FinishEntry::enterBehindTime(const QStringList& before, const QString& text)
{
    if (before.size() == 1 && !text.trimmed().isEmpty() && hundredthsIn(text)) {
        problem_ = refusals_.addKeyed(text);
        loose_ = before + QStringList(text);
    } else if (before.size() > 1 && timeElsewhere.match(text).hasMatch()) {
        enterDorsalAndTime(before.last(), text);
    } else {
        enterDorsal(text);
    }
}

bool FinishEntry::isOnTheRoad(int dorsal) const
{
    return book_.isInRace(dorsal)
        && std::ranges::any_of(arrivals().withDorsal(dorsal), [](const Row& rider) { return rider->isOnTheRoad(); });
}

bool FinishEntry::areLapsOf(int dorsal, const QString& text) const
{
    const int laps = text.toInt();
    if (!book_.kind().circuit || text.size() > longestLaps || !book_.mayRide(laps, dorsal))
        return false;
    const double all = book_.lapsOf(dorsal);
    const double most = all > 1 ? std::max(all / 4, 2.0) : mostLapsLost;
    return laps <= most || laps == all || !isOnTheRoad(laps);
}

bool FinishEntry::mayBeLapsOfTheDropped() const
{
    if (!book_.kind().circuit || loose_.isEmpty() || loose_.contains(boxes_.dorsal)
        || loose_.first().size() > racedata::longestBib) // a time, which no laps follow
        return false;
    const int dropped = loose_.first().toInt();
    // Behind laps it would be their correction.
    return loose_.size() > 1 ? areLapsOf(dropped, boxes_.dorsal) : book_.mayLose(boxes_.dorsal.toInt(), dropped);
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
        refuse(dorsal, text::finishNotEntered.with(dorsal), text::dorsalJaEntrat.trimmed());
        awaitRestOf(QString::number(dorsal));
        return false;
    }
    if (showsWithdrawn_ && fault == &text::estaRetirat)
        problem_ = aboutBib(dorsal, *fault); // as he is to be: nothing is left to be put right
    else if (!fault)
        checked_ = riders;
    else {
        refuse(dorsal, isInRace ? aboutBib(dorsal, *fault) : whyAbsent(book_, dorsal));
        awaitRestOf(QString::number(dorsal));
    }
    return !fault;
}

void FinishEntry::enterTimeForLaps(const QString& time)
{
    if (!stalled_.isEmpty() || mayBeLapsOfTheDropped()) {
        drop(time);
        timeOfRefused_ = time;
        return awaitRestOf(time);
    }
    boxes_.focus = FinishBox::temps; // the laps are those that were proposed
    enterTemps(time);
}

void FinishEntry::enterVoltes(const QString& text)
{
    const int dorsal = boxes_.dorsal.toInt();
    const int laps = platform::parseWhole(text).value_or(0);
    if (!correction_ && timeElsewhere.match(text).hasMatch())
        return enterTimeForLaps(withColons(text));
    const bool isNew = !correction_ && text != boxes_.voltes; // else they were proposed
    if (isNew && !loose_.isEmpty() && loose_.first() == text) {
        // Whoever looks up types the one who has just been named.
        drop({});
        return enterDorsal(text);
    }
    if (isNew && !areLapsOf(dorsal, text)) {
        // Whoever means unlikely laps types them once more.
        const bool areMeant = std::exchange(unlikelyLaps_, {dorsal, laps}) == std::pair(dorsal, laps);
        if (!areMeant || !book_.mayLose(laps, dorsal))
            return dropFor(text);
    }
    if (text.size() > longestLaps) {
        problem_ = text::tooManyLaps;
        return;
    }
    if (!book_.mayLose(laps, dorsal)) {
        // The laps ridden, most likely: they would put a finisher behind everybody who was lapped.
        if (!correction_ && isOnTheRoad(laps))
            leaveOut(text);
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
    const bool isNoLap = !correction_ && book_.kind().circuit && platform::parseWhole(text) == 0;
    if (isNoLap && !isOnTheRoad(typedLaps().toInt())) {
        boxes_.voltes = "0";
        return;
    }
    if (isNoLap || (!correction_ && looksLikeBib(text))) {
        // Behind a refusal that went unseen it is the next rider; otherwise only what comes next can tell.
        if (stalled_.isEmpty())
            return dropFor(QString(text).remove(u':'));
        const QString refused = stalled_;
        const int dorsal = boxes_.dorsal.toInt();
        drop(refused);
        if (refused != withoutText) {
            refuse(dorsal, problem_ + ". " + text::lookAtThoseWithHim);
            if (endsWithTime(refused))
                awaitRestOf(refused);
        }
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
    const TypedTime::Box box{proposedTime(dorsal), isTypedOver_};
    const auto time = TypedTime::understood(race, *checked_.back(), finish.time, box, gap);
    const platform::Text* const doubt = inserts() ? time.doubt : gap.doubtAbout(time.crossed);
    if (doubt && !agreesTo(time, *doubt, text::tempsPossiblementIncorrecte1488)) {
        // The next bib may have answered the question unseen; its time must not land here.
        refuse(dorsal, text::finishNotEntered.with(dorsal), finish.time->text());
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

    loose_.clear();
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
    loose_.clear();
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
