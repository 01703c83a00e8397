#include "road/newcomers/keyed_newcomers.h"

#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/rider.h"
#include "road/keys/laps_lost.h"
#include "road/kind_rules.h"
#include "road/notices/moved_limit.h"
#include "road/notices/result_remarks.h"
#include "road/texts.h"

namespace road {

using common::RaceTime;
using racedata::Finish;

namespace {

/// The first where nobody can tell.
QString laterOf(const QString& one, const QString& other)
{
    return RaceTime::parse(one) < RaceTime::parse(other) ? other : one;
}

}

KeyedNewcomers::KeyedNewcomers(ArrivalBook& book, EnteredRiders& entered, ListInWork& list, const Official& official,
    EntryNotices& notices, CorrectsBib correctsBib)
    : book_(book)
    , entered_(entered)
    , list_(list)
    , official_(official)
    , notices_(notices)
    , correctsBib_(std::move(correctsBib))
    , entersTimes_(book.hasTimes())
    , accepted_(book, entered, list, official, notices)
    , keys_(book)
    , leftOut_(book, entered, list, notices)
{
}

void KeyedNewcomers::enter(FinishBox box, const QString& text, ShownTime shown)
{
    if (box == FinishBox::dorsal && isHalfEntered()) {
        if (looksLikeTime(text))
            box = boxes_.focus = FinishBox::temps;
        else
            keys_.forget();
    }
    if (box == FinishBox::dorsal)
        enterDorsal(text);
    else if (box == FinishBox::centesimes)
        enterCentesimes(text);
    else
        enterKey(keyOf(box, text), shown);
}

void KeyedNewcomers::enterDorsal(const QString& text)
{
    const int dorsal = platform::parseWhole(text).value_or(0);
    if ((entersTimes() || list_.corrects() || newcomerWith(dorsal).needsOwnTime()) && !list_.showsWithdrawn)
        return enterKey(Key::read(text));
    boxes_ = {};
    if (text.isEmpty())
        return;
    const auto objection = looksLikeTime(text) && notices_.refusals.lastAwaitsTime()
        ? std::nullopt
        : accepted_.comprobacions(Key::read(text));
    notices_.isLastBibRefused = true; // until it has been stored
    if (looksLikeTime(text) || objection)
        return refuseBibAlone(text, objection);
    if (!accepted_.riders().empty()) { // else nothing is to be done
        standAt(dorsal);
        list_.showsWithdrawn ? withdraw(dorsal) : enterBibAlone(dorsal);
    }
    notices_.isLastBibRefused = false;
}

void KeyedNewcomers::enterBibAlone(int dorsal)
{
    const Row before = entered_.latest();
    const Finish finish = newcomerWith(dorsal).likeTheLast(boxes_.voltes.toInt());
    if (entraArribada(dorsal, finish) && before && mayBeLapsLost(dorsal))
        notices_.refusals.add(before->dorsal, text::lapsOrNextFinisher.with(dorsal, before->dorsal));
}

void KeyedNewcomers::refuseBibAlone(const QString& text, const std::optional<Objection>& objection)
{
    if (objection)
        notices_.refuse(*objection);
    else
        notices_.problem = notices_.refusals.addKeyed(text);
    if (list_.showsWithdrawn)
        return;
    if (looksLikeTime(text)) {
        notices_.remark = text::timesAreOff;
        nameLapsThatCameIn();
    } else if (const Row before = entered_.latest(); before && mayBeLapsLost(objection->dorsal))
        notices_.problem = notices_.refusals.addConsequence(text::lapsOfTheOneBefore.with(before->dorsal));
}

void KeyedNewcomers::nameLapsThatCameIn()
{
    const Row latest = entered_.latest(), before = entered_.beforeLatest();
    if (!latest || !before || latest->dorsal == picked_ || !book_.areLapsTyped())
        return;
    constexpr int laps = 1; // his time may be wrong as well
    if (areLikelyLost(book_, latest->dorsal, before->dorsal))
        notices_.refusals.add(before->dorsal, text::lapsOrNextFinisher.with(latest->dorsal, before->dorsal), laps);
}

bool KeyedNewcomers::mayBeLapsLost(int dorsal) const
{
    return dorsal > 0 && dorsal <= fewLapsLost && dorsal != picked_ && book_.areLapsTyped();
}

bool KeyedNewcomers::isHalfEntered() const
{
    return !boxes_.dorsal.isEmpty() && !keys_.empty();
}

void KeyedNewcomers::awaitTimeAgain()
{
    boxes_.focus = FinishBox::temps; // in the box for hundredths the next bib would pass for them
    Key bib = Key::read(boxes_.dorsal);
    bib.isChecked = true;
    keys_.startWith(bib);
    if (book_.kind().circuit)
        keys_.add(keyOf(FinishBox::voltes, boxes_.voltes));
    keys_.add({Key::Kind::unreadable, boxes_.temps});
}

void KeyedNewcomers::leave()
{
    const bool isLeft = isHalfEntered() && boxes_.focus != FinishBox::dorsal;
    if (isLeft && accepted_.isStillSo(boxes_.dorsal.toInt()))
        leftOut_.name(keys_.readToTheEnd(), keys_);
    keys_.forget();
    boxes_ = {};
}

void KeyedNewcomers::completeWithoutHundredths()
{
    if (boxes_.focus == FinishBox::centesimes)
        complete(boxes_.timeWith({}));
}

void KeyedNewcomers::stepBack()
{
    if (boxes_.focus == FinishBox::centesimes)
        awaitTimeAgain();
    boxes_.focus = FinishBox::dorsal;
}

void KeyedNewcomers::refuseKey(const QString& text, const Objection& objection)
{
    keys_.forget();
    notices_.confirmRefusals();
    notices_.refuse(objection);
    Key key = Key::read(text);
    key.isChecked = true;
    key.objection = objection;
    keys_.startWith(key);
}

Key KeyedNewcomers::keyOf(FinishBox box, const QString& text) const
{
    const bool isTime = box == FinishBox::temps;
    Key key = isTime ? Key::readTime(text) : Key::read(text);
    if (text == (isTime ? boxes_.temps : proposedLaps()))
        key.kind = Key::Kind::enter;
    key.acceptsTime = !boxes_.temps.isEmpty() && (!isTime || text == boxes_.temps);
    return key;
}

void KeyedNewcomers::enterKey(const Key& key, ShownTime shown)
{
    for (Key each : keys_.apart(key)) {
        each.shown = shown;
        readOn(each);
    }
}

void KeyedNewcomers::readOn(const Key& key)
{
    if (keys_.empty()) {
        if (key.kind == Key::Kind::enter)
            return;
        if (key.kind == Key::Kind::time)
            nameBibAmongLaps(key.text);
        notices_.confirmRefusals();
    }
    follow(keys_.readOn(key, [this](const Key& bib) { return accepted_.comprobacions(bib); }));
}

void KeyedNewcomers::nameBibAmongLaps(const QString& time)
{
    const Row before = accepted_.finishBefore();
    if (before && before->temps != withColons(time) && book_.isOnTheRoad(before->voltes))
        notices_.refuse({before->voltes, text::finishNotEntered.with(before->voltes)});
}

void KeyedNewcomers::follow(const Reading& reading)
{
    const KeyedFinish& last = reading.last;
    notices_.returnToConfirmed();
    leftOut_.name(reading, keys_);
    if (reading.isCertain || reading.isOpen) {
        if (list_.corrects()) {
            const QString next = keys_[last.bib].text;
            keys_.forget();
            return correctsBib_(next);
        }
        const int dorsal = keys_[last.bib].number();
        if (boxes_.dorsal.toInt() != dorsal || boxes_.focus == FinishBox::dorsal)
            standAt(dorsal);
        if (last.laps)
            boxes_.voltes = keys_[*last.laps].kind == Key::Kind::enter ? proposedLaps() : keys_[*last.laps].text;
        return reading.isCertain ? enterKeyed(last) : awaitRestOf(last);
    }
    if (!list_.corrects())
        boxes_ = {};
    if (last.next == KeyedFinish::Next::bib)
        keys_.forget();
}

void KeyedNewcomers::awaitRestOf(const KeyedFinish& finish)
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

void KeyedNewcomers::enterKeyed(const KeyedFinish& finish)
{
    boxes_.focus = FinishBox::temps;
    const Key keyed = keys_[*finish.time];
    if (keyed.kind == Key::Kind::time)
        boxes_.temps = withColons(keyed.text);
    // Whatever stands in front of it is named.
    keys_.startAt(finish.bib);
    notices_.confirmRefusals();
    const auto time = RaceTime::parse(boxes_.temps);
    if (book_.withThousandths() && time)
        boxes_.focus = FinishBox::centesimes;
    else
        complete(time, keyed.shown);
}

void KeyedNewcomers::standAt(int dorsal)
{
    accepted_.accept(dorsal);
    boxes_ = {};
    boxes_.dorsal = QString::number(dorsal);
    boxes_.voltes = proposedLaps();
    if (!entersTimes() || list_.showsWithdrawn)
        return;
    const Newcomer newcomer = newcomerWith(dorsal);
    if (!newcomer.isAlone())
        boxes_.temps
            = list_.inserts() ? newcomer.proposedTime() : laterOf(newcomer.proposedTime(), notices_.timeOfRefused);
    if (!list_.inserts())
        return;
    QStringList his;
    if (!book_.withThousandths()) // which would be lost
        his.append(accepted_.riders().back()->temps); // in the place that he leaves
    for (const QString& refused : notices_.refusals.keyedFor(dorsal))
        his.append(withColons(refused));
    for (const QString& each : his) {
        const auto time = RaceTime::parse(each);
        if (time && !newcomer.doubtAbout(newcomer.understood(time, ShownTime::typedOver)))
            boxes_.temps = each; // it fits here
    }
}

QString KeyedNewcomers::proposedLaps() const
{
    return QString::number(lapsBehind(book_, *accepted_.riders().back()));
}

void KeyedNewcomers::enterCentesimes(const QString& text)
{
    const Key before = keys_.last();
    if (before.kind == Key::Kind::unreadable)
        return enterBehindRefused(before.text, text);
    const bool isHisTime = before.kind == Key::Kind::enter || withColons(text) == boxes_.temps;
    if (looksLikeTime(text) && isHisTime) {
        keys_.takeBackLast(); // Enter was struck once too often in front of it
        return enterKey(Key::read(text));
    }
    if (const auto time = boxes_.timeWith(text))
        return complete(time);
    keys_.add({Key::Kind::unreadable, text});
    notices_.refuse({boxes_.dorsal.toInt(), text::hundredthsNotValid.with(text)});
}

void KeyedNewcomers::enterBehindRefused(const QString& refused, const QString& text)
{
    const bool mayHaveOtherTime = looksLikeTime(refused);
    if (const auto time = mayHaveOtherTime ? std::nullopt : boxes_.timeWith(text))
        return complete(time);
    if (refused.size() <= racedata::longestBib && looksLikeTime(text)) {
        // Whoever keys bib, time, bib, time has no hundredths: what passed for them is the next rider.
        complete(boxes_.timeWith({}));
        enterDorsal(refused);
    } else {
        const int dorsal = boxes_.dorsal.toInt();
        notices_.refuse({dorsal, text::finishNotEntered.with(dorsal)}, {boxes_.temps + u' ' + refused});
        keys_.forget();
        boxes_ = {};
    }
    notices_.quiet();
    enter(boxes_.focus, text);
}

void KeyedNewcomers::complete(std::optional<RaceTime> time, ShownTime shown)
{
    const int dorsal = boxes_.dorsal.toInt(), laps = boxes_.voltes.toInt();
    const bool mayBeBibAgain = laps == dorsal && laps > fewLapsLost && book_.areLapsTyped() && !book_.areLapsCounted();
    if (entraArribada(dorsal, {time, laps}, shown) && mayBeBibAgain)
        notices_.refusals.add(dorsal, text::lapsOrBibAgain.with(dorsal));
}

bool KeyedNewcomers::entraArribada(int dorsal, const Finish& finish, ShownTime shown)
{
    const auto objection
        = accepted_.isStillSo(dorsal) ? std::nullopt : accepted_.comprobacions(Key::read(QString::number(dorsal)));
    if (objection) {
        boxes_.temps.isEmpty() ? notices_.refuse(*objection)
                               : notices_.refuseTyped(dorsal, boxes_.temps, objection->reason);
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
    const auto contradiction = isTimeGiven ? newcomer.contradiction() : std::nullopt;
    const Row before = accepted_.riders().back();
    const MovedLimit limit(book_);
    storeFinish(dorsal, finish, time);
    endFinish(dorsal, finish.tie != Finish::Tie::none);
    notices_.remark = (time.remark + u' ' + remark).trimmed();
    if (contradiction)
        notices_.keepRemarkInSight(*contradiction, book_);
    notices_.addRemark(remarkOnSecondRun(book_, *before));
    notices_.addRemark(remarkOnLimit(book_, dorsal));
    notices_.addRemark(limit.remark(dorsal));
    return true;
}

Newcomer KeyedNewcomers::newcomerWith(int dorsal) const
{
    return {book_, entered_, {list_.before(), entersTimes(), entersTies()}, dorsal};
}

bool KeyedNewcomers::isBelieved(const Newcomer& newcomer, const TypedTime& time) const
{
    const platform::Text* const doubt = newcomer.doubtAbout(time);
    return !doubt
        || official_.agreesToTime(*doubt, {remarkOnMissingType(book_), time.remark, newcomer.remarkOnPlace(time)});
}

void KeyedNewcomers::refuseTime(int dorsal, const QString& time)
{
    // The next bib may have answered the question unseen; its time must not land here.
    notices_.refuse({dorsal, text::finishNotEntered.with(dorsal)}, {time});
    if (!list_.inserts())
        notices_.askForThoseWithHim(book_);
    awaitTimeAgain();
    boxes_.focus = FinishBox::dorsal;
}

void KeyedNewcomers::storeFinish(int dorsal, const Finish& finish, const TypedTime& time)
{
    Rows concerned = accepted_.riders();
    const Rows behind = newcomerWith(dorsal).behindHim();
    concerned.insert(concerned.end(), behind.begin(), behind.end());
    Finish crossing = finish;
    crossing.time = time.crossed;
    crossing.losesOffset = time.losesOffset;
    const bool goesBySprints = finish.laps == accepted_.riders().back()->voltes && !book_.areLapsCounted();
    const auto enter = [&](Arrivals& list) {
        if (goesBySprints) // where he may have lost a lap since his bib was accepted
            crossing.laps = list.crossingWith(dorsal).back()->voltes;
        list.posaArribada(dorsal, crossing, entered_.behindPlaceNow(list_.before(), behind, list));
    };
    storeFor(dorsal, concerned, enter, [&](auto& event) { entered_.storePlace(event, dorsal, list_.before()); });
}

void KeyedNewcomers::storeFor(
    int dorsal, const Rows& concerned, const ArrivalBook::Edit& edit, const ArrivalBook::Beside& beside)
{
    const Row before = accepted_.riders().back(), next = entered_.nextWithTimeOf(before);
    try {
        book_.store(concerned, edit, beside);
    } catch (const platform::Failure& failure) {
        notices_.refuseTyped(dorsal, boxes_.temps, failure.message());
        if (boxes_.focus != FinishBox::dorsal)
            awaitTimeAgain();
        throw;
    }
    notices_.refusals.settle(dorsal);
    notices_.settleContradiction(book_, before, next);
}

void KeyedNewcomers::endFinish(int dorsal, bool tied)
{
    keys_.forget();
    boxes_ = {};
    notices_.timeOfRefused.clear();
    const int behind = list_.before();
    for (const Row& rider : arrivals().withDorsal(dorsal))
        if (rider->hasArrived())
            list_.current = rider->id;
    entered_.add(list_.current, tied, behind);
    notices_.restateContradictions(book_, entered_);
    if (list_.inserts())
        list_.mode = EntryMode::finishes; // one rider only
}

void KeyedNewcomers::withdraw(int dorsal)
{
    const Rows riders = accepted_.riders();
    const MovedLimit limit(book_);
    const int stage = book_.race().record().numEtapa;
    storeFor(dorsal, riders, [&](Arrivals& list) { list.retiraCorredor(dorsal, stage); });
    notices_.restateContradictions(book_, entered_);
    notices_.addRemark(limit.remark(dorsal));
    list_.current = riders.back()->id;
    boxes_ = {};
}

void KeyedNewcomers::pick(int dorsal)
{
    if (boxes_.dorsal.toInt() == dorsal)
        boxes_ = {}; // he is awaited already
    picked_ = dorsal;
}

void KeyedNewcomers::pickAgain()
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

void KeyedNewcomers::setEntersTies(bool ties)
{
    entersTies_ = ties && arrivals().last();
    entersTimes_ = !entersTies_;
    insertsWithOwnTime_ = false;
}

void KeyedNewcomers::setEntersTimes(bool times)
{
    entersTimes_ = times;
    if (times)
        entersTies_ = false;
    insertsWithOwnTime_ = false;
}

}
