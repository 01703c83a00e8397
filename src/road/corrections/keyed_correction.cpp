#include "road/corrections/keyed_correction.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "results/texts.h"
#include "road/keys/laps_lost.h"
#include "road/notices/moved_limit.h"
#include "road/notices/result_remarks.h"
#include "road/texts.h"

#include <algorithm>

namespace road {

using common::RaceTime;
using Next = KeyedCorrection::Outcome::Next;

KeyedCorrection::KeyedCorrection(const Correction& correction, bool goesOn, const ArrivalBook& book,
    const EnteredRiders& entered, const Official& official, EntryNotices& notices)
    : book_(book)
    , entered_(entered)
    , official_(official)
    , notices_(notices)
    , goesOn_(goesOn)
    , correction_(correction)
{
    begin(correction);
}

void KeyedCorrection::begin(const Correction& correction)
{
    correction_ = correction;
    boxes_ = FinishBoxes::of(*correction.rider());
    boxes_.temps = correction.proposedTime();
    boxes_.focus = correction.what() == Correction::Of::laps ? FinishBox::voltes : FinishBox::temps;
}

KeyedCorrection::Outcome KeyedCorrection::enter(FinishBox box, const QString& text, ShownTime shown)
{
    if (box == FinishBox::voltes)
        return enterLaps(text);
    if (box == FinishBox::temps)
        return enterTime(text, shown);
    if (const auto time = boxes_.timeWith(text))
        return correct(time);
    notices_.problem = text::hundredthsNotValid.with(text);
    return {};
}

KeyedCorrection::Outcome KeyedCorrection::enterTime(const QString& text, ShownTime shown)
{
    const bool isBonus = correction_.isOfBonus();
    if (isBonus && shown == ShownTime::kept && text == boxes_.temps) {
        // Behind a bib it may be one Enter too many: his seconds come next, or another bib.
        const bool mayStillGetSeconds = std::exchange(calledBy_, CalledBy::nothing) == CalledBy::bib && text.isEmpty();
        return {mayStillGetSeconds ? Next::keys : Next::list};
    }
    const Key key = Key::readTime(text);
    const bool isNumber = key.kind == Key::Kind::number;
    if (isNumber && key.number() > 0)
        return isBonus && areSeconds(key.number()) ? correctBySeconds(key.number())
                                                   : Outcome{Next::otherBib, QString::number(key.number())};
    const bool withoutTime = text == QStringView(common::noTime) && !isBonus;
    const bool isTakenAway = isBonus && (text.isEmpty() || isNumber);
    const auto time = isTakenAway ? RaceTime() : RaceTime::parse(text);
    if (!withoutTime && !isTakenAway && (!time || text.size() != 8)) {
        refuseTime(text);
        return {};
    }
    if (shown != ShownTime::kept || text != boxes_.temps)
        boxes_.centesimes.clear(); // they are of the time before
    boxes_.temps = text;
    if (!book_.withThousandths() || withoutTime || isBonus)
        return correct(time, shown);
    boxes_.focus = FinishBox::centesimes;
    return {};
}

bool KeyedCorrection::areSeconds(int number) const
{
    if (calledBy_ == CalledBy::click || awaitsSeconds())
        return true;
    return official_.agrees(
        {text::secondsOrBib, text::secondsOrBib.with(number, correction_.rider()->dorsal), nameOfSeconds(), true});
}

const platform::Text& KeyedCorrection::nameOfSeconds() const
{
    return correction_.what() == Correction::Of::bonus ? text::bonificacio : text::penalitzacio;
}

KeyedCorrection::Outcome KeyedCorrection::correctBySeconds(int seconds)
{
    const int dorsal = correction_.rider()->dorsal;
    const Outcome outcome = correct(RaceTime::ofSeconds(seconds));
    notices_.secondsJustGiven = text::secondsGiven.with(nameOfSeconds(), dorsal, seconds);
    notices_.addRemark(notices_.secondsJustGiven);
    return outcome;
}

void KeyedCorrection::nameIfReplaced(RaceTime before, RaceTime now)
{
    const auto replaced = [&](RaceTime time) {
        return text::secondsReplaced.with(nameOfSeconds(), correction_.rider()->dorsal, time.text());
    };
    const auto named = notices_.refusals.sumOf(replaced(before));
    notices_.refusals.takeBack(replaced(before));
    const bool isTotal = named && now.seconds() >= *named;
    if (isTotal || before.seconds() == 0 || now.seconds() == 0)
        return;
    const int sum = named.value_or(int(before.seconds())) + int(now.seconds());
    notices_.refusals.addTaken(replaced(now), sum);
    notices_.refusals.addConsequence(text::secondsAreNotAdded.with(before.text(), RaceTime::ofSeconds(sum).text()));
}

void KeyedCorrection::refuseSeconds()
{
    boxes_.temps.clear();
    calledBy_ = CalledBy::nothing; // the next number may be a bib
    notices_.refuse({0, text::secondsNotGiven.with(correction_.rider()->dorsal)});
}

void KeyedCorrection::refuseTime(const QString& text)
{
    if (correction_.isOfBonus())
        refuseSeconds();
    else
        boxes_.temps.clear();
    if (goesOn_ && !text.isEmpty())
        refuseInChain(text::timeRefusedInChain.with(text, correction_.rider()->dorsal));
    notices_.problem = text::timeNotValid;
}

void KeyedCorrection::refuseInChain(const QString& reason)
{
    correction_.refused.append(reason);
    notices_.refuse({0, reason});
}

KeyedCorrection::Outcome KeyedCorrection::enterLaps(const QString& text)
{
    const int dorsal = correction_.rider()->dorsal;
    if (Key::read(text).kind == Key::Kind::time && book_.isOnTheRoad(correction_.rider()->voltes))
        return {Next::newcomer, text};
    const int laps = text.isEmpty() ? 0 : platform::parseWhole(text).value_or(mostLaps + 1);
    // Whoever is not in the list may be coming in.
    const bool hasArrived
        = std::ranges::any_of(entered_.list().rows(), [&](const auto& row) { return row->dorsal == laps; });
    if (text.size() <= racedata::longestBib && !hasArrived && !areLaps(laps))
        return {Next::otherBib, QString::number(laps)};
    if (laps > mostLaps) {
        notices_.problem = text::tooManyLaps;
        return {};
    }
    if (!mayHaveLost(book_, laps, dorsal)) {
        // The laps ridden, most likely: they would put a finisher behind everybody who was lapped.
        notices_.problem = text::everyLapLost.with(laps);
        boxes_.voltes = text;
        return {};
    }
    const MovedLimit limit(book_);
    correction_.storeLaps(laps);
    notices_.refusals.settle(dorsal);
    notices_.restateContradictions(book_, entered_);
    notices_.addRemark(remarkOnLimit(book_, dorsal));
    notices_.addRemark(limit.remark(dorsal));
    return {Next::list};
}

bool KeyedCorrection::areLaps(int number) const
{
    const int dorsal = correction_.rider()->dorsal;
    if (!mayHaveRidden(book_, number, dorsal))
        return false;
    return number <= fewLapsLost || !book_.isOnTheRoad(number)
        || official_.agrees({text::lapsOrBib, text::lapsOrBib.with(number, dorsal), text::canviarVoltes, true});
}

KeyedCorrection::Outcome KeyedCorrection::correct(std::optional<RaceTime> time, ShownTime shown)
{
    const TypedTime understood = correction_.understood(time, shown);
    const platform::Text* const doubt = correction_.doubtAbout(understood);
    if (doubt && !official_.agreesToTime(*doubt, {understood.remark}))
        return {};
    const auto before = correction_.rider(), nextWithHisTime = entered_.nextWithTimeOf(before);
    const MovedLimit limit(book_);
    try {
        correction_.store(understood);
    } catch (const platform::Failure& failure) {
        if (correction_.isOfBonus())
            refuseSeconds();
        else if (goesOn_)
            refuseInChain(text::timeNotStoredInChain.with(before->dorsal));
        if (correction_.isOfBonus() || goesOn_)
            notices_.problem = notices_.refusals.addConsequence(failure.message());
        throw;
    }
    if (correction_.isOfBonus()) {
        notices_.refusals.takeBack(text::secondsNotGiven.with(before->dorsal));
        const RaceTime given = RaceTime::storedOrZero(correction_.proposedTime());
        notices_.refusals.takeBack(text::secondsGiven.with(nameOfSeconds(), before->dorsal, int(given.seconds())));
        nameIfReplaced(given, time.value_or(RaceTime()));
    } else {
        notices_.refusals.settle(before->dorsal);
        notices_.settleContradiction(book_, before, nextWithHisTime);
    }
    notices_.restateContradictions(book_, entered_);
    notices_.remark = understood.remark;
    notices_.addRemark(remarkOnSecondRun(book_, *before));
    notices_.addRemark(remarkOnLimit(book_, before->dorsal));
    notices_.addRemark(limit.remark(before->dorsal));
    if (!goesOn_) {
        if (nextWithHisTime && std::ranges::count(notices_.refusals.dorsals(), nextWithHisTime->dorsal) == 0)
            notices_.addRemark(remarkOnThoseWithHim(book_, *before, nextWithHisTime));
        return {Next::list};
    }
    if (const auto next = correction_.next(entered_)) {
        begin(*next);
        return {};
    }
    for (const QString& reason : correction_.refused)
        notices_.refusals.takeBack(reason);
    return {Next::finishes};
}

}
