#include "track/results/result_entry.h"

#include "common/values/with_colons.h"
#include "platform/failure.h"
#include "racedata/rider.h"
#include "racedata/track/event_ranking.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "road/texts.h"
#include "setup/texts.h"
#include "timetrial/texts.h"
#include "track/results/arrivals.h"
#include "track/texts.h"
#include "track/typed_time.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

#include <algorithm>

namespace track {

namespace {

constexpr int oftenLost = 2; ///< laps

QString timeTextOf(const Entrant& rider)
{
    return rider.time() ? rider.temps : QString();
}

void posaTemps(Entrant& rider, const QString& temps)
{
    rider.temps = temps;
    rider.centesimes = 0;
}

/// Who is marked may have ridden after all: in a pursuit whoever has no time is withdrawn when the qualifying is
/// closed. Races for points do not list him among those who can still be entered.
QString reasonOfWithdrawn(const Discipline& discipline)
{
    return discipline.isRiddenForPoints()
        ? QString(text::elDorsalEstaRetirat)
        : text::withdrawnHasRidden.with(text::elDorsalEstaRetirat, text::notArrivedYet);
}

/// All that has to be typed for it again.
QString resultOf(const Entrant& rider, const racedata::PointsRules& rules)
{
    QStringList parts = {QString("%1 %2").arg(QString::number(rider.dorsal), nameOf(rider))};
    const auto add = [&](const platform::Text& caption, int number) {
        if (number != 0)
            parts.append(QString("%1 %2").arg(caption.trimmed()).arg(number));
    };
    add(text::arribada, rider.arribada);
    if (rider.time())
        parts.append(rider.temps);
    add(text::lapsBehindLeader, rider.voltes);
    add(text::punts, wonPoints(rider, rules));
    if (!rider.exequoArr.isEmpty())
        parts.append(text::exaequo);
    return parts.join(" · ");
}

/// That of the nearest finisher ahead, whom he may have come in with. When nobody ahead has one, that of the next.
QString timeBeside(const Entrant& rider, Entrants entrants)
{
    std::vector<Entrant*> finishers = racedata::finishersOf(entrants);
    std::reverse(finishers.begin(), std::ranges::find(finishers, rider.id, &Entrant::id));
    const auto beside = std::ranges::find_if(
        finishers, [&](const Entrant* each) { return each->id != rider.id && each->time().has_value(); });
    return beside == finishers.end() ? QString() : (*beside)->temps;
}

}

void ResultEntry::begin()
{
    rest();
    removed_.clear();
    remarks_.chooseEvent(book_.meeting().event().clau);
    asked_.begin();
    const Entrants finishers = book_.inOrderOfArrival();
    darrerDorsal_ = finishers.empty() ? 0 : finishers.back().dorsal;
}

const Entrant* ResultEntry::rider() const
{
    const Entrants& all = book_.entrants();
    const auto found = std::ranges::find(all, next_.riderId, &Entrant::id);
    return found == all.end() ? nullptr : &*found;
}

QString ResultEntry::proposal() const
{
    const Entrant* inWork = rider();
    if (!inWork)
        return {};
    if (next_.box == ResultPart::laps)
        return QString::number(inWork->voltes);
    if (next_.box == ResultPart::points)
        return QString::number(wonPoints(*inWork, book_.rules().points));
    // Nobody gets another's time by a correction, nor by one Enter too many after a refusal.
    if (inWork->time() || next_.corrects || next_.timeWasRefused)
        return timeTextOf(*inWork);
    return timeBeside(*inWork, book_.entrants());
}

QString ResultEntry::hint() const
{
    if (next_.box == ResultPart::bib && book_.meeting().discipline() == Discipline::Name::madison)
        return text::pairIsTypedOnce;
    const Entrant* inWork = rider();
    if (inWork && next_.box == ResultPart::laps)
        return hasLostLapOfMost(*inWork) ? QString() : text::minusForGainedLap;
    const bool isWithoutLaps
        = inWork && next_.box == ResultPart::points && proposal() != QString::number(inWork->puntos);
    return isWithoutLaps ? QString(text::pointsWithoutLaps) : QString();
}

void ResultEntry::ask(ResultPart part, bool on)
{
    asked_.tick(part, on);
    const QScopedValueRollback insertion(behindNext_); // its rider is still to come
    rest();
}

/// At the sprints a lap that some have gained is lost by all others. Then a 0 gives it to him too.
bool ResultEntry::hasLostLapOfMost(const Entrant& rider) const
{
    const Entrants& all = book_.entrants();
    const auto hasLostIt = [&](const Entrant& each) { return each.voltesP >= rider.voltesP; };
    return rider.voltesP > 0 && 2 * std::ranges::count_if(all, hasLostIt) > std::ssize(all);
}

/// A rider of the event who has no result yet.
bool ResultEntry::isAwaited(int dorsal) const
{
    return dorsal > 0 && std::ranges::any_of(book_.entrants(), [&](const Entrant& each) {
        return each.dorsal == dorsal && each.retirat == racedata::Status::notArrived;
    });
}

/// Where times are asked for too, laps that were ridden may have been typed behind them.
bool ResultEntry::isBibInPlaceOfNumber(int number) const
{
    if (next_.corrects || asks(ResultPart::time))
        return false;
    return (next_.box == ResultPart::laps && isBibInPlaceOfLaps(number))
        || (next_.box == ResultPart::points && isBibInPlaceOfPoints(number));
}

/// Points may have been typed there too, until the bibs are seen to come in a row.
bool ResultEntry::isBibInPlaceOfLaps(int number) const
{
    constexpr int mostLost = 9;
    const bool isOfRider = isAwaited(number) || number == darrerDorsal_;
    if (asks(ResultPart::points) && !areBibsInRow_)
        return number > mostLost && isOfRider;
    return number > mostLost || (number > oftenLost && isOfRider);
}

/// Any number may be points, but hardly behind laps that are a bib themselves.
bool ResultEntry::isBibInPlaceOfPoints(int number) const
{
    const int laps = rider() ? rider()->voltes : 0;
    return isAwaited(number) && isAwaited(laps) && laps > (areBibsInRow_ ? 0 : oftenLost);
}

/// Right or not, in whatever box. 0 is a number of laps, and where no time is due a bib may have a 0 in front.
bool ResultEntry::looksLikeTime(const QString& typed) const
{
    static const QRegularExpression noFigures("[^0-9]");
    const QString figures = QString(typed).remove(noFigures);
    const int number = figures.toInt();
    const bool isBib = (next_.box != ResultPart::time || next_.timeWasRefused) && isAwaited(number);
    return figures.size() > racedata::longestBib || (figures.startsWith(u'0') && number > 0 && !isBib);
}

void ResultEntry::enter(const QString& typed, qsizetype fraction)
{
    refusedBox_.reset();
    const bool isTime = looksLikeTime(typed);
    QString text = isTime ? typed : QString(typed).remove(u':');
    goToBoxOf(text, isTime);

    if (next_.box == ResultPart::bib)
        isTime ? refuseTime(text) : entraDorsal(text);
    else if (next_.box == ResultPart::time && !isTime && text.toInt() > 0)
        beginNext(text);
    else if (next_.riderId == 0)
        goOn();
    else
        entraValor(text, fraction);
}

void ResultEntry::enterUnseen(const QString& typed)
{
    if (next_.box != ResultPart::time)
        awaitBib();
    enter(typed);
}

/// Whoever types without looking up may be at another box than the one that waits.
void ResultEntry::goToBoxOf(QString& text, bool isTime)
{
    const int notAskedForTime = std::exchange(notAskedForTime_, 0);
    // He has not seen that the time was refused, and is at the box behind it.
    if (next_.box == ResultPart::time && next_.timeWasRefused && !next_.corrects && !isTime) {
        goOn();
        if (text.isEmpty())
            text = proposal();
    }
    const bool isNextBib = !isTime && isBibInPlaceOfNumber(text.toInt());
    if (isNextBib) {
        tellBibsAmongLaps();
        awaitBib();
    }
    if (next_.box == ResultPart::bib)
        areBibsInRow_ = isNextBib;
    settleDoubt(text);
    // A time that was not asked for is that of the bib ahead of it.
    if (notAskedForTime > 0 && text.size() > racedata::longestBib) {
        next_ = {ResultPart::time, notAskedForTime};
        text = common::withColons(text.remove(u':'));
    }
}

void ResultEntry::endTime(const QString& time, qsizetype fraction)
{
    const bool isOfSomebody = next_.riderId > 0;
    enter(time, fraction);
    if (isOfSomebody && !next_.timeWasRefused)
        doubt_ = {darrerDorsal_, ResultPart::time, text::figureBehindTime.with(time), time.right(1)};
}

/// Whether the text behind a whole time begins with a figure of the time that was struck twice. Else it is a bib that
/// is awaited, or his laps.
bool ResultEntry::isSurplus(const QString& typed, const QString& endOfTime) const
{
    if (next_.box != ResultPart::bib)
        return typed == endOfTime && typed != proposal();
    return typed.startsWith(u'0') || (typed.size() == 1 && (typed == endOfTime || !isAwaited(typed.toInt())));
}

void ResultEntry::settleDoubt(QString& typed)
{
    if (!doubt_)
        return;
    if (const QString endOfTime = std::exchange(doubt_->endOfTime, {}); !endOfTime.isEmpty()) {
        if (!isSurplus(typed, endOfTime))
            return; // the next text tells
        tellDoubt();
        if (typed.size() == 1)
            typed = proposal();
    } else if (next_.box == ResultPart::bib) {
        typed.isEmpty() ? tellDoubt() : doubt_.reset();
    }
}

/// Where a time was awaited.
void ResultEntry::beginNext(const QString& bib)
{
    const Entrant* inWork = rider();
    if (inWork && inWork->dorsal == bib.toInt())
        return; // typed twice
    tellDoubt();
    if (inWork) {
        const QString left = next_.corrects || inWork->time() ? text::riderStaysAsHeWas.with(inWork->dorsal, bib)
                                                              : text::bibGotNoTime.with(inWork->dorsal);
        remarks_.add(inWork->dorsal, left, ResultPart::time);
    }
    awaitBib(); // and where a refused one was to be put
    entraDorsal(bib);
}

bool ResultEntry::isTypedForHisTime(const Entrant& rider) const
{
    // What came behind a refused bib is somebody else's.
    const bool wasHisTimeRefused
        = remarks_.has(rider.dorsal, ResultPart::time) && !remarks_.has(rider.dorsal, ResultPart::bib);
    return rider.hasResult() && asks(ResultPart::time)
        && (lacksTime(rider, book_.meeting().discipline()) || wasHisTimeRefused);
}

void ResultEntry::entraDorsal(const QString& typed)
{
    if (typed.isEmpty())
        return;
    asked_.follow();
    if (typed.toInt() == 0 && darrerDorsal_ > 0 && asked_.haveNumbers() && !asks(ResultPart::time)) {
        refusedBox_ = ResultPart::bib;
        return remarks_.add(0, text::numberTooManyOrTooFew.with(darrerDorsal_));
    }
    const int dorsal = darrerDorsal_ = typed.toInt();
    Entrants all = book_.entrants();
    const Entrant* carrier = dorsal > 0 ? racedata::carrierOf(all, dorsal) : nullptr;
    try {
        if (!carrier)
            throw platform::Failure(book_.isRegistered(dorsal) ? text::entersAnotherEvent.with(text::trackEntries)
                                                               : QString(text::corredorNoEstaInscritInscripcioGeneral));
        takeArrival(carrier->id);
    } catch (const platform::Failure& failure) {
        return refuseBib(dorsal, failure.message());
    }
    if (carrier->hasResult())
        remarks_.settle(dorsal, ResultPart::bib);
    else
        remarks_.settleNewcomer(dorsal, asks(ResultPart::laps));
    next_.riderId = carrier->id;
    goOn();
    if (next_.box == ResultPart::bib && isAmong(ResultPart::time, book_.meeting().discipline().typed))
        notAskedForTime_ = carrier->id;
}

/// A Failure when he has a result already, unless only his time is still to come. Another computer may have entered him
/// a moment ago.
void ResultEntry::takeArrival(int id)
{
    changeNewcomer(id, [&](Entrants& riders, Entrant& rider) {
        const bool standsThere = isTypedForHisTime(rider);
        if (rider.hasResult() && !standsThere)
            throw platform::Failure(text::riderHasHisResult);
        if (rider.retirat == racedata::Status::withdrawn)
            throw platform::Failure(reasonOfWithdrawn(book_.meeting().discipline()));
        if (!standsThere || isInserting())
            posaArribada(riders, rider, positionOfNext(riders));
    });
}

/// An insertion has its rider before anybody is told of the change, and waits on when he is refused.
void ResultEntry::changeNewcomer(int id, const std::function<void(Entrants&, Entrant&)>& work)
{
    QScopedValueRollback insertion(behindNext_);
    book_.change(id, [&](Entrants& riders, Entrant& rider) {
        work(riders, rider);
        behindNext_.clear();
    });
    insertion.commit();
}

/// What his box asks for.
void ResultEntry::entraValor(const QString& typed, qsizetype fraction)
{
    const int dorsal = rider() ? rider()->dorsal : 0;
    const bool isOffered = typed == proposal();
    const bool isNumber = next_.box != ResultPart::time;
    if (isNumber && asks(ResultPart::time) && looksLikeTime(typed))
        return refuse(dorsal, ResultPart::time, text::timeOfNobody.with(typed));
    try {
        isNumber ? entraNombre(typed) : entraTemps(typed, fraction);
    } catch (const platform::Failure& failure) {
        refuse(dorsal, next_.box, failure.message());
        if (isNumber && !next_.corrects)
            return goOn(); // what is typed unseen is for the box behind
        next_.timeWasRefused = !isNumber;
        return;
    }
    if (!isOffered) // an Enter alone leads on, but puts nothing right
        remarks_.settle(dorsal, next_.box);
    if (isNumber && !isOffered && !doubt_ && (isAwaited(typed.toInt()) || typed.toInt() == dorsal))
        doubt_ = {dorsal, next_.box, text::bibAmongNumbers.with(typed)};
    if (isNumber && areBibsInRow_)
        tellDoubt();
    goOn();
}

void ResultEntry::entraTemps(const QString& typed, qsizetype fraction)
{
    const bool isNew = !typed.isEmpty() && typed != proposal();
    if (const QString fault = isNew ? faultOfTime(typed, fraction) : QString(); !fault.isEmpty())
        throw platform::Failure(fault);
    book_.change(next_.riderId, [&](Entrants&, Entrant& rider) { posaTemps(rider, typed); });
    doubt_.reset();
}

void ResultEntry::entraNombre(const QString& typed)
{
    bool isNumber = true;
    const int number = typed.isEmpty() ? 0 : typed.toInt(&isNumber);
    if (!isNumber || looksLikeTime(typed))
        throw platform::Failure(text::notLapsOrPoints.with(typed));
    book_.change(next_.riderId, [&](Entrants&, Entrant& rider) {
        const auto put = next_.box == ResultPart::points ? posaPunts : posaVoltes;
        put(rider, number, book_.rules().points);
    });
}

void ResultEntry::refuse(int dorsal, ResultPart part, const QString& reason)
{
    refusedBox_ = next_.box;
    remarks_.tell(dorsal, part, reason);
}

/// His laps or points are still passed.
void ResultEntry::refuseBib(int dorsal, const QString& reason)
{
    refuse(dorsal, ResultPart::bib, reason);
    if (asked_.haveNumbers())
        goOn();
}

/// What comes behind a time is still passed.
void ResultEntry::refuseTime(const QString& typed)
{
    if (asks(ResultPart::time) && darrerDorsal_ > 0)
        refuse(darrerDorsal_, ResultPart::time, text::timeOfNobody.with(typed));
    else
        remarks_.add(0, text::tooLongForBib.with(typed));
    refusedBox_ = ResultPart::bib;
    next_.box = ResultPart::time;
    goOn();
}

/// What was typed behind it was out of step: an Enter found the bib box empty, or a bib came where a time was due.
void ResultEntry::tellDoubt()
{
    if (doubt_)
        remarks_.tell(doubt_->dorsal, doubt_->part, doubt_->reason);
    doubt_.reset();
}

/// Who types bibs in a row has had the low ones taken for laps, and those behind them for points.
void ResultEntry::tellBibsAmongLaps()
{
    for (const Entrant& each : book_.entrants()) {
        if (!each.hasResult() || !isAwaited(each.voltes))
            continue;
        remarks_.tell(each.dorsal, ResultPart::laps, text::bibAmongNumbers.with(each.voltes));
        if (const int points = wonPoints(each, book_.rules().points); isAwaited(points))
            remarks_.tell(each.dorsal, ResultPart::points, text::bibAmongNumbers.with(points));
    }
}

void ResultEntry::goOn()
{
    next_.timeWasRefused = false;
    if (!next_.corrects)
        for (const ResultPart box : {ResultPart::time, ResultPart::laps, ResultPart::points})
            if (box > next_.box && asks(box)) {
                next_.box = box;
                return;
            }
    awaitBib();
}

/// An insertion waits on behind a refused bib.
void ResultEntry::awaitBib()
{
    next_ = {};
}

void ResultEntry::enterAtOnce(int id)
{
    const Discipline& discipline = book_.meeting().discipline();
    const bool hasOwnTime = discipline.isDecidedByTimes();
    changeNewcomer(id, [&](Entrants& riders, Entrant& rider) {
        posaArribada(riders, rider, positionOfNext(riders));
        if (!hasOwnTime && discipline != Discipline::Name::madison)
            posaTemps(rider, timeBeside(rider, riders));
        darrerDorsal_ = rider.dorsal;
    });
    remarks_.settleNewcomer(darrerDorsal_, false);
    rest();
    if (hasOwnTime) {
        next_.riderId = id;
        goOn();
    }
}

/// Nobody knows whether his laps were typed for a misread bib or given at the sprints.
void ResultEntry::remove(int id)
{
    int dorsal = 0;
    QString result;
    QString lapsInDoubt;
    book_.change(id, [&](Entrants& riders, Entrant& rider) {
        const int laps = rider.voltes;
        const bool areOfMost = hasLostLapOfMost(rider);
        result = resultOf(rider, book_.rules().points);
        esborraResultat(riders, rider, book_.rules().points, book_.sprints());
        dorsal = rider.dorsal;
        if (laps != 0 && rider.voltes == 0)
            lapsInDoubt = text::lapsWentWithResult.with(laps, text::canviarVoltes);
        else if (laps != 0 && !areOfMost)
            lapsInDoubt = text::lapsStayWithBib.with(laps, text::canviarVoltes);
    });
    if (!lapsInDoubt.isEmpty())
        remarks_.tell(dorsal, ResultPart::laps, lapsInDoubt);
    remarks_.noteRemoved(dorsal);
    removed_[id] = result;
    rest();
}

QStringList ResultEntry::removed() const
{
    QStringList results;
    for (const Entrant& each : book_.entrants())
        if (const auto removed = removed_.find(each.id); removed != removed_.end() && !each.hasResult())
            results.append(removed->second);
    return results;
}

void ResultEntry::insertBefore(int id)
{
    rest();
    const Entrants finishers = book_.inOrderOfArrival();
    for (auto each = std::ranges::find(finishers, id, &Entrant::id); each != finishers.end(); ++each)
        behindNext_.insert(each->id);
}

std::optional<int> ResultEntry::positionOfNext(Entrants& entrants) const
{
    const std::vector<Entrant*> finishers = racedata::finishersOf(entrants);
    const auto behind = std::ranges::find_first_of(finishers, behindNext_, {}, &Entrant::id);
    return behind == finishers.end() ? std::nullopt : std::optional(int(behind - finishers.begin()) + 1);
}

void ResultEntry::correct(int id, ResultPart part)
{
    rest();
    next_ = {part, id, true};
    if (const Entrant* corrected = rider())
        darrerDorsal_ = corrected->dorsal;
}

void ResultEntry::choose(int id, const QString& typed)
{
    if (isInserting())
        return insertBefore(id);
    if (!next_.corrects || next_.riderId == id)
        return;
    if (const Entrant* before = rider(); before && !typed.isEmpty())
        remarks_.tell(before->dorsal, next_.box, text::lackedEnterAtOtherRow.with(typed));
    correct(id, next_.box);
}

int ResultEntry::chosen() const
{
    if (next_.corrects)
        return next_.riderId;
    Entrants all = book_.entrants();
    const auto place = positionOfNext(all);
    return place ? racedata::finishersOf(all)[size_t(*place - 1)]->id : 0;
}

std::optional<int> ResultEntry::placeOfNext() const
{
    if (!isInserting())
        return {};
    Entrants all = book_.entrants();
    // Another computer may have taken away all who were behind him.
    return positionOfNext(all).value_or(int(racedata::finishersOf(all).size()) + 1);
}

void ResultEntry::rest()
{
    if (next_.box == ResultPart::time) // none has followed
        tellDoubt();
    doubt_.reset();
    refusedBox_.reset();
    notAskedForTime_ = 0;
    awaitBib();
    behindNext_.clear();
}

void ResultEntry::cancel()
{
    rest();
    removed_.clear();
    remarks_.clear();
}

}
