#include "road/finish_entry.h"

#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/entries/registration.h"
#include "racedata/texts.h"
#include "road/bib_check.h"
#include "road/kind_rules.h"
#include "road/laps_lost.h"
#include "road/result_remarks.h"
#include "road/texts.h"

#include <algorithm>

namespace road {

using common::RaceTime;
using racedata::Finish;

namespace {

/// Whether one can read it or not: "010070" too.
bool isTimeElsewhere(const QString& text)
{
    return withColons(text) != text;
}

/// The first where nobody can tell.
QString laterOf(const QString& one, const QString& other)
{
    return RaceTime::parse(one) < RaceTime::parse(other) ? other : one;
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
    , entersTimes_(book_.hasTimes())
    , keys_(book_)
    , entered_(book_, clock)
{
}

void FinishEntry::goOnBehind(const FinishEntry& earlier)
{
    notices_.refusals = earlier.notices_.refusals;
    entered_.goOnBehind(earlier.entered_);
    if (earlier.showsWithdrawn_)
        press(EntryMode::withdrawn);
}

void FinishEntry::refresh()
{
    book_.refresh();
}

bool FinishEntry::withThousandths() const
{
    return rules::asksForThousandths.holdsFor(book_.kind().type);
}

void FinishEntry::quiet()
{
    notices_.quiet();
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
    restateBarred();
}

void FinishEntry::restateBarred()
{
    for (const auto& [dorsal, reason] : notices_.refusals.barred()) {
        if (!book_.isInRace(dorsal))
            continue;
        const platform::Text* fault = faultOfFinish(arrivals(), dorsal);
        if (!fault && !book_.isOnTheRoad(dorsal))
            fault = &text::jaHaArribat;
        notices_.refusals.restate(reason, fault ? aboutBib(dorsal, *fault) : text::stillToBeEntered.with(dorsal));
    }
}

void FinishEntry::refuseTyped(int dorsal, const QString& reason)
{
    notices_.refuse({dorsal, QString("%1 %2: %3").arg(dorsal).arg(boxes().temps, reason).replace(" :", ":")});
}

void FinishEntry::storeFor(
    int dorsal, const Rows& concerned, const ArrivalBook::Edit& edit, const ArrivalBook::Beside& beside)
{
    try {
        book_.store(concerned, edit, beside);
    } catch (const platform::Failure& failure) {
        refuseTyped(dorsal, failure.message());
        if (boxes_.focus != FinishBox::dorsal)
            awaitTimeAgain();
        throw;
    }
    notices_.refusals.settle(dorsal);
}

void FinishEntry::enter(FinishBox box, const QString& text, ShownTime shown)
{
    quiet();
    if (box == FinishBox::list)
        return choose(currentRow());
    if (box == FinishBox::dorsal && isHalfEntered()) {
        if (isTimeElsewhere(text))
            box = boxes_.focus = FinishBox::temps;
        else
            keys_.forget();
    }
    if (box == FinishBox::dorsal)
        enterDorsal(text);
    else if (correction_)
        enterCorrection(box, text, shown);
    else if (box == FinishBox::centesimes)
        enterCentesimes(text);
    else
        enterKey(keyOf(box, text), shown);
}

void FinishEntry::enterTyped(const QString& time, const QString& before)
{
    const bool areTwo = mode_ == EntryMode::time && RaceTime::parse(before);
    enter(FinishBox::temps, areTwo ? before + u' ' + time : time, ShownTime::typedOver);
}

void FinishEntry::enterUnseen(const QString& text)
{
    if (boxes().focus == FinishBox::dorsal || isHalfEntered())
        return enter(boxes().focus, text);
    if (correction_) {
        const int dorsal = corrected()->dorsal;
        const bool isBib = text.size() <= racedata::longestBib;
        if (correction_->correction().isOfBonus())
            notices_.refuse({0, text::secondsNotGiven.with(dorsal)});
        else if (isBib)
            refuseTyped(dorsal, text::tempsPossiblementIncorrecte);
        else
            notices_.refuse({dorsal, text::timeNotChanged.with(dorsal)});
        if (isBib)
            return correctInstead(text.toInt());
        leaveBoxes(); // what comes next would be taken for his
    }
    const int bib = Key::read(text).kind == Key::Kind::number ? text.toInt() : 0;
    refuseKey(text, {bib, text::typedUnderQuestion.with(text)});
}

void FinishEntry::enterDorsal(const QString& text)
{
    const int dorsal = platform::parseWhole(text).value_or(0);
    if (corrects() && keys_.empty()) {
        if (text.isEmpty())
            return;
        if (const int row = rowOf(dorsal); row >= 0)
            return choose(row);
        if (!isTimeElsewhere(text)) // one time after the other may still be typed
            backToFinishes();
    }
    if (!corrects() && boxes_.focus == FinishBox::list)
        boxes_ = {}; // they are for whoever comes in
    if ((entersTimes() || corrects() || newcomerWith(dorsal).needsOwnTime()) && !showsWithdrawn_)
        return enterKey(Key::read(text));
    boxes_ = {};
    if (text.isEmpty())
        return;
    const Objection objection
        = isTimeElsewhere(text) && notices_.refusals.lastAwaitsTime() ? Objection() : comprobacions(Key::read(text));
    if (isTimeElsewhere(text) || !objection.reason.isEmpty())
        return refuseBibAlone(text, objection);
    if (checked_.empty())
        return; // nothing is to be done
    standAt(dorsal);
    showsWithdrawn_ ? withdraw(dorsal) : enterBibAlone(dorsal);
}

void FinishEntry::enterBibAlone(int dorsal)
{
    const Row before = entered_.latest();
    const Finish finish = newcomerWith(dorsal).likeTheLast(boxes_.voltes.toInt());
    if (entraArribada(dorsal, finish) && before && mayBeLapsLost(dorsal))
        notices_.refusals.add(before->dorsal, text::lapsOrNextFinisher.with(dorsal, before->dorsal));
}

void FinishEntry::refuseBibAlone(const QString& text, const Objection& objection)
{
    if (objection.reason.isEmpty())
        notices_.problem = notices_.refusals.addKeyed(text);
    else
        notices_.refuse(objection);
    if (showsWithdrawn_)
        return;
    if (isTimeElsewhere(text)) {
        notices_.remark = text::timesAreOff;
        nameLapsThatCameIn();
    } else if (const Row before = entered_.latest(); before && mayBeLapsLost(objection.dorsal))
        notices_.problem = notices_.refusals.addConsequence(text::lapsOfTheOneBefore.with(before->dorsal));
}

void FinishEntry::nameLapsThatCameIn()
{
    const Row latest = entered_.latest(), before = entered_.beforeLatest();
    if (!latest || !before || latest->dorsal == picked_ || !book_.areLapsTyped())
        return;
    constexpr int laps = 1; // his time may be wrong as well
    if (mayHaveLost(book_, latest->dorsal, before->dorsal))
        notices_.refusals.add(before->dorsal, text::lapsOrNextFinisher.with(latest->dorsal, before->dorsal), laps);
}

bool FinishEntry::mayBeLapsLost(int dorsal) const
{
    return dorsal > 0 && dorsal <= fewLapsLost && dorsal != picked_ && book_.areLapsTyped();
}

bool FinishEntry::isHalfEntered() const
{
    return boxes_.focus != FinishBox::list && !boxes_.dorsal.isEmpty() && !keys_.empty();
}

void FinishEntry::awaitTimeAgain()
{
    boxes_.focus = FinishBox::temps; // in the box for hundredths the next bib would pass for them
    Key bib = Key::read(boxes_.dorsal);
    bib.objection = Objection();
    keys_.startWith(bib);
    if (book_.kind().circuit)
        keys_.add(keyOf(FinishBox::voltes, boxes_.voltes));
    keys_.add({Key::Kind::unreadable, boxes_.temps});
}

void FinishEntry::leaveBoxes()
{
    const bool isLeft = isHalfEntered() && boxes_.focus != FinishBox::dorsal;
    if (isLeft && isAsChecked(boxes_.dorsal.toInt()))
        nameMissing(keys_.readToTheEnd());
    keys_.forget();
    correction_.reset();
    boxes_ = {};
}

void FinishEntry::refuseKey(const QString& text, const Objection& objection)
{
    keys_.forget();
    notices_.confirmRefusals();
    notices_.refuse(objection);
    Key key = Key::read(text);
    key.objection = objection;
    keys_.startWith(key);
}

Key FinishEntry::keyOf(FinishBox box, const QString& text) const
{
    const bool isTime = box == FinishBox::temps;
    Key key = isTime ? Key::readTime(text) : Key::read(text);
    if (text == (isTime ? boxes_.temps : proposedLaps()))
        key.kind = Key::Kind::enter;
    key.acceptsTime = !boxes_.temps.isEmpty() && (!isTime || text == boxes_.temps);
    return key;
}

void FinishEntry::enterKey(const Key& key, ShownTime shown)
{
    for (Key each : keys_.apart(key)) {
        each.shown = shown;
        readOn(each);
    }
}

void FinishEntry::readOn(const Key& key)
{
    if (keys_.empty()) {
        if (key.kind == Key::Kind::enter)
            return;
        if (key.kind == Key::Kind::time)
            nameBibAmongLaps(key.text);
        notices_.confirmRefusals();
    }
    follow(keys_.readOn(key, [this](const Key& bib) { return comprobacions(bib); }));
}

void FinishEntry::nameBibAmongLaps(const QString& time)
{
    const Row before = finishBefore();
    if (before && before->temps != withColons(time) && book_.isOnTheRoad(before->voltes))
        notices_.refuse({before->voltes, text::finishNotEntered.with(before->voltes)});
}

void FinishEntry::follow(const Reading& reading)
{
    const KeyedFinish& last = reading.last;
    notices_.returnToConfirmed();
    nameMissing(reading);
    if (reading.isCertain || reading.isOpen) {
        if (corrects()) {
            const QString next = keys_[last.bib].text;
            keys_.forget();
            return enterDorsal(next);
        }
        const int dorsal = keys_[last.bib].number();
        if (boxes_.dorsal.toInt() != dorsal || boxes_.focus == FinishBox::dorsal)
            standAt(dorsal);
        if (last.laps)
            boxes_.voltes = keys_[*last.laps].kind == Key::Kind::enter ? proposedLaps() : keys_[*last.laps].text;
        return reading.isCertain ? enterKeyed(last) : awaitRestOf(last);
    }
    if (!corrects())
        boxes_ = {};
    if (last.next == KeyedFinish::Next::bib)
        keys_.forget();
}

void FinishEntry::nameMissing(const Reading& reading)
{
    const bool hasLaps = book_.kind().circuit && (reading.isCertain || reading.isOpen);
    for (const LeftOut& each : reading.leftOut)
        name(each, hasLaps && each.bib > reading.last.bib);
    for (const SplitBib& each : reading.splitBibs)
        notices_.refuse({each.dorsal, text::finishNotEntered.with(each.dorsal)}, each.time);
}

void FinishEntry::nameWhoseHundredths(const LeftOut& bib)
{
    const Row before = entered_.latest();
    const QString& text = keys_[bib.bib].text;
    const bool isBehindHim = bib.bib == 0 && bib.time.isEmpty() && before && !corrects();
    if (withThousandths() && isBehindHim && before->centesimes == 0 && hundredthsIn(text))
        notices_.refuse({before->dorsal, text::hundredthsBehindFinish.with(before->dorsal, text, before->temps)});
}

void FinishEntry::name(const LeftOut& rider, bool isLaps)
{
    nameWhoseHundredths(rider);
    const Key& bib = keys_[rider.bib];
    const platform::Text& missing = isLaps ? text::lapsMayBeBib : text::finishNotEntered;
    notices_.refuse(
        bib.isNobodys() ? *bib.objection : Objection(bib.number(), missing.with(bib.number())), rider.keyed);
    if (corrects())
        return; // it is of somebody who has come in already
    if (!rider.time.isEmpty())
        timeOfRefused_ = rider.time;
    if (rider.isTimeDoubtful)
        askForThoseWithHim();
}

void FinishEntry::askForThoseWithHim()
{
    if (rules::arrivesInBunches.holdsFor(book_.kind().type))
        notices_.problem = notices_.refusals.addConsequence(text::lookAtThoseWithHim);
}

void FinishEntry::awaitRestOf(const KeyedFinish& finish)
{
    const Key& key = keys_.last();
    const bool isLast = finish.bib + 1 == keys_.size();
    if (finish.next == KeyedFinish::Next::laps) {
        boxes_.focus = FinishBox::voltes;
        if (!isLast)
            notices_.problem = key.number() > mostLaps ? text::tooManyLaps : text::everyLapLost.with(key.number());
        return;
    }
    boxes_.focus = FinishBox::temps;
    const bool isTimeRefused = !isLast && finish.laps != keys_.size() - 1 && key.text != "0";
    if (isTimeRefused) {
        boxes_.temps.clear();
        notices_.problem = text::timeNotValid;
    }
    if (!entersTimes_) // the others need only their bibs
        notices_.remark = text::insertedNeedsTime.with(boxes_.dorsal);
}

void FinishEntry::enterKeyed(const KeyedFinish& finish)
{
    boxes_.focus = FinishBox::temps;
    const Key keyed = keys_[*finish.time];
    if (keyed.kind == Key::Kind::time)
        boxes_.temps = withColons(keyed.text);
    // Whatever stands in front of it is named.
    keys_.startAt(finish.bib);
    notices_.confirmRefusals();
    const auto time = RaceTime::parse(boxes_.temps);
    if (withThousandths() && time)
        boxes_.focus = FinishBox::centesimes;
    else
        complete(time, keyed.shown);
}

void FinishEntry::standAt(int dorsal)
{
    checked_ = arrivals().crossingWith(dorsal);
    boxes_ = {};
    boxes_.dorsal = QString::number(dorsal);
    boxes_.voltes = proposedLaps();
    if (!entersTimes() || showsWithdrawn_)
        return;
    const Newcomer newcomer = newcomerWith(dorsal);
    if (!newcomer.isAlone())
        boxes_.temps = inserts() ? newcomer.proposedTime() : laterOf(newcomer.proposedTime(), timeOfRefused_);
}

QString FinishEntry::proposedLaps() const
{
    return QString::number(lapsBehind(book_, *checked_.back()));
}

Objection FinishEntry::comprobacions(const Key& key)
{
    if (key.kind != Key::Kind::number)
        return objectionToText(key.text);
    const int dorsal = key.number();
    if (!book_.isInRace(dorsal))
        book_.catchUp(); // he may just have been registered
    const Rows riders = arrivals().crossingWith(dorsal);
    if (corrects() && rowOf(dorsal) >= 0) { // he does not arrive once more
        checked_ = riders;
        return {};
    }
    const bool isInRace = book_.isInRace(dorsal);
    const platform::Text* fault = !isInRace ? &text::noEstaInscrit
        : showsWithdrawn_                   ? faultOfBib(riders)
                                            : faultOfFinish(arrivals(), dorsal);
    if (showsWithdrawn_ && fault == &text::estaRetirat) {
        notices_.problem = aboutBib(dorsal, *fault); // as he is to be: nothing is left to be put right
        checked_.clear();
        return {};
    }
    if (fault)
        return {dorsal, isInRace ? aboutBib(dorsal, *fault) : whyAbsent(book_, dorsal), true};
    const bool hasArrived
        = std::ranges::any_of(riders, [](const Row& rider) { return rider->retirat == racedata::Status::arrived; });
    if (hasArrived
        && !official_.agrees({text::jaHaArribat, whatBecomesOfArrival(*riders.back()), text::dorsalJaEntrat})) {
        if (showsWithdrawn_ && !official_.typesOn()) {
            checked_.clear(); // he has come in, and stays so
            return {};
        }
        return {dorsal, text::finishNotEntered.with(dorsal).chopped(1) + " (" + text::dorsalJaEntrat.trimmed() + ")"};
    }
    checked_ = riders;
    return {};
}

QString FinishEntry::whatBecomesOfArrival(const racedata::Finisher& rider) const
{
    QStringList told = {aboutBib(rider.dorsal, text::jaHaArribat)};
    if (showsWithdrawn_)
        told += text::losesHisArrival;
    else if (!inserts())
        told += text::arrivesOnceMore;
    if (!showsWithdrawn_ && lapsBehind(book_, rider) < rider.voltes)
        told += text::losesItsLaps.with(rider.voltes);
    return told.join("\n\n");
}

/// In the other modes that correct, a time behind it is nobody's.
FinishEntry::Row FinishEntry::finishBefore() const
{
    if (corrects() && mode_ != EntryMode::laps)
        return nullptr;
    const Row shown = arrivals().find(current_);
    return shown && shown->hasArrived() ? shown : entered_.latest();
}

/// The bib in front of a time may have passed for the hundredths of the finish before.
Objection FinishEntry::objectionToText(const QString& text) const
{
    const Row withdrawn = showsWithdrawn_ ? arrivals().find(current_) : nullptr;
    if (withdrawn && !withdrawn->hasArrived() && isTimeElsewhere(text))
        return {withdrawn->dorsal, text::timeBehindWithdrawal.with(text, withdrawn->dorsal)};
    const Row before = finishBefore();
    const bool hasOtherTime = before && notices_.refusals.has(before->dorsal); // which must stay named
    const bool isBehindFinish = before && !showsWithdrawn_ && !hasOtherTime && isTimeElsewhere(text);
    const int hundredths = before && withThousandths() && before->centesimes % 10 == 0 ? before->centesimes / 10 : 0;
    if (hundredths > 0)
        return {before->dorsal, text::bibAmongHundredths.with(text, hundredths, before->dorsal)};
    if (isBehindFinish && before->temps != withColons(text))
        return {before->dorsal, text::timeBehindFinish.with(text, before->dorsal, before->temps)};
    return {0, text::tooLongForBib.with(text)};
}

void FinishEntry::enterCentesimes(const QString& text)
{
    const Key before = keys_.last();
    if (before.kind == Key::Kind::unreadable)
        return enterBehindRefused(before.text, text);
    const bool isHisTime = before.kind == Key::Kind::enter || withColons(text) == boxes_.temps;
    if (isTimeElsewhere(text) && isHisTime) {
        keys_.takeBackLast(); // Enter was struck once too often in front of it
        return enterKey(Key::read(text));
    }
    if (const auto time = boxes_.timeWith(text))
        return complete(time);
    keys_.add({Key::Kind::unreadable, text});
    notices_.refuse({boxes_.dorsal.toInt(), text::hundredthsNotValid.with(text)});
}

void FinishEntry::enterBehindRefused(const QString& refused, const QString& text)
{
    const bool mayHaveOtherTime = isTimeElsewhere(refused);
    if (const auto time = mayHaveOtherTime ? std::nullopt : boxes_.timeWith(text))
        return complete(time);
    if (refused.size() <= racedata::longestBib && isTimeElsewhere(text)) {
        // Whoever keys bib, time, bib, time has no hundredths: what passed for them is the next rider.
        complete(boxes_.timeWith({}));
        enterDorsal(refused);
    } else {
        const int dorsal = boxes_.dorsal.toInt();
        notices_.refuse({dorsal, text::finishNotEntered.with(dorsal)}, {boxes_.temps + u' ' + refused});
        keys_.forget();
        boxes_ = {};
    }
    enter(boxes_.focus, text);
}

void FinishEntry::end()
{
    if (boxes_.focus == FinishBox::centesimes)
        complete(boxes_.timeWith({}));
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

void FinishEntry::complete(std::optional<RaceTime> time, ShownTime shown)
{
    const int dorsal = boxes_.dorsal.toInt(), laps = boxes_.voltes.toInt();
    const bool mayBeBibAgain
        = laps == dorsal && laps > fewLapsLost && book_.areLapsTyped() && !areLapsCounted(book_.race());
    if (entraArribada(dorsal, {time, laps, false}, shown) && mayBeBibAgain)
        notices_.refusals.add(dorsal, text::lapsOrBibAgain.with(dorsal));
}

/// Another computer may have entered him since his bib was accepted.
bool FinishEntry::isAsChecked(int dorsal) const
{
    return !checked_.empty() && haveSameResults(checked_, arrivals().crossingWith(dorsal));
}

bool FinishEntry::entraArribada(int dorsal, const Finish& finish, ShownTime shown)
{
    const Objection objection = isAsChecked(dorsal) ? Objection() : comprobacions(Key::read(QString::number(dorsal)));
    if (!objection.reason.isEmpty()) {
        boxes_.temps.isEmpty() ? notices_.refuse(objection) : refuseTyped(dorsal, objection.reason);
        keys_.forget();
        boxes_ = {};
        return false;
    }
    const Newcomer newcomer = newcomerWith(dorsal);
    const TypedTime time = newcomer.understood(finish.time, shown);
    if (!isBelieved(newcomer, time)) {
        refuseTime(dorsal, finish.time->text());
        return false;
    }
    const bool isTimeGiven
        = finish.time && shown != ShownTime::typedOver && finish.time->text() == newcomer.proposedTime();
    const QString remark = isTimeGiven ? newcomer.remarkOnGivenTime(finish.laps) : QString();
    const Row before = checked_.back(), laterAhead = isTimeGiven ? newcomer.laterAhead() : nullptr;
    storeFinish(dorsal, finish, time);
    endFinish(dorsal, finish.tied);
    notices_.remark = (time.remark + u' ' + remark).trimmed();
    if (laterAhead)
        keepInSight(dorsal, laterAhead->dorsal);
    notices_.addRemark(remarkOnSecondRun(book_, *before));
    notices_.addRemark(remarkOnLimit(book_, dorsal));
    return true;
}

void FinishEntry::keepInSight(int dorsal, int other)
{
    notices_.problem = std::exchange(notices_.remark, {});
    notices_.refusals.addContradiction(dorsal, other, notices_.problem);
    askForThoseWithHim();
}

Newcomer FinishEntry::newcomerWith(int dorsal) const
{
    return {book_, entered_, {before(), entersTimes(), entersTies()}, dorsal};
}

bool FinishEntry::isBelieved(const Newcomer& newcomer, const TypedTime& time) const
{
    const platform::Text* const doubt = newcomer.doubtAbout(time);
    return !doubt || official_.agreesToTime(*doubt, {time.remark, newcomer.remarkOnPlace(time)});
}

void FinishEntry::refuseTime(int dorsal, const QString& time)
{
    // The next bib may have answered the question unseen; its time must not land here.
    notices_.refuse({dorsal, text::finishNotEntered.with(dorsal)}, {time});
    if (!inserts())
        askForThoseWithHim();
    awaitTimeAgain();
    boxes_.focus = FinishBox::dorsal;
}

void FinishEntry::storeFinish(int dorsal, const Finish& finish, const TypedTime& time)
{
    Rows concerned = checked_;
    const Rows behind = newcomerWith(dorsal).behindHim();
    concerned.insert(concerned.end(), behind.begin(), behind.end());
    Finish crossing = finish;
    crossing.time = time.crossed;
    crossing.losesOffset = time.losesOffset;
    const bool goesBySprints = finish.laps == checked_.back()->voltes && !areLapsCounted(book_.race());
    const auto enter = [&](Arrivals& list) {
        if (goesBySprints) // where he may have lost a lap since his bib was accepted
            crossing.laps = list.crossingWith(dorsal).back()->voltes;
        list.posaArribada(dorsal, crossing, behind.empty() ? 0 : behind.front()->id);
    };
    storeFor(dorsal, concerned, enter, [&](auto& event) { entered_.storePlace(event, dorsal, before()); });
}

void FinishEntry::endFinish(int dorsal, bool tied)
{
    keys_.forget();
    boxes_ = {};
    timeOfRefused_.clear();
    const int behind = before();
    for (const Row& rider : arrivals().withDorsal(dorsal))
        if (rider->hasArrived())
            current_ = rider->id;
    entered_.add(current_, tied, behind);
    if (inserts())
        mode_ = EntryMode::finishes; // one rider only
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
    if (boxes_.dorsal.toInt() == dorsal)
        boxes_ = {}; // he is awaited already
    endCorrection();
    picked_ = dorsal;
    enterDorsal(QString::number(dorsal));
}

void FinishEntry::pickAgain()
{
    const Newcomer newcomer = newcomerWith(picked_);
    // Where the first click was enough, the boxes are empty again.
    const bool awaitsOwnTime = boxes_.temps.isEmpty()
        && (newcomer.needsOwnTime() || (entersTimes() && rules::ridesAlone.holdsFor(book_.kind().type)));
    if (boxes_.dorsal.toInt() != picked_ || !picked_ || awaitsOwnTime)
        return;
    Finish finish = newcomer.likeTheLast(boxes_.voltes.toInt());
    if (const auto shown = RaceTime::parse(boxes_.temps))
        finish.time = shown;
    entraArribada(picked_, finish);
}

void FinishEntry::setEntersTies(bool ties)
{
    entersTies_ = ties && arrivals().last();
    entersTimes_ = !entersTies_;
    insertsWithOwnTime_ = false;
    leaveBoxes();
}

void FinishEntry::setEntersTimes(bool times)
{
    entersTimes_ = times;
    if (times)
        entersTies_ = false;
    insertsWithOwnTime_ = false;
    leaveBoxes();
}

}
