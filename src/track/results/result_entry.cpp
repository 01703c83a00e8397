#include "track/results/result_entry.h"

#include "platform/failure.h"
#include "racedata/entries/registration.h"
#include "racedata/track/event_entries.h"
#include "road/texts.h"
#include "timetrial/texts.h"
#include "track/results/arrivals.h"
#include "track/texts.h"

#include <QRegularExpression>

#include <algorithm>

namespace track {

namespace {

QString timeTextOf(const Entrant& rider)
{
    return rider.time() ? rider.temps : QString();
}

void posaTemps(Entrant& rider, const QString& temps)
{
    rider.temps = temps;
    rider.centesimes = 0;
}

/// From the hours on, of which no ride takes ten. The fraction may be left out, but not a part of it.
bool hasAllFigures(const QString& time, qsizetype fraction)
{
    const QStringList parts = time.split(u':');
    const qsizetype typed = parts.value(3).size();
    return time.startsWith(u'0') && parts.value(2).size() == 2 && (typed == 0 || typed == fraction);
}

/// Right or not, in whatever box. A bib, laps and points are shorter, and 0 is a number of laps.
bool looksLikeTime(const QString& typed)
{
    static const QRegularExpression noFigures("[^0-9]");
    const QString figures = QString(typed).remove(noFigures);
    return figures.size() > racedata::longestBib || (figures.startsWith(u'0') && figures.toInt() > 0);
}

/// Of whoever is put there: that of the finisher ahead, whom he came in with. The first one has that of the next.
QString timeAt(int position, const Entrants& finishers)
{
    const size_t neighbour = size_t(std::max(position - 2, 0));
    return neighbour < finishers.size() ? timeTextOf(finishers[neighbour]) : QString();
}

bool isValidTime(const QString& typed)
{
    Entrant somebody;
    posaTemps(somebody, typed);
    return somebody.time().has_value();
}

}

void ResultEntry::begin()
{
    rest();
    unsettled_ = &ofEvents_[book_.meeting().event().clau];
    skipped_.clear();
    if (const Discipline& discipline = book_.meeting().discipline(); discipline.isDecidedByOrder())
        skipped_.insert(discipline.typed.begin(), discipline.typed.end());
    const Entrants finishers = book_.inOrderOfArrival();
    darrerDorsal_ = finishers.empty() ? 0 : finishers.back().dorsal;
    darrerTemps_ = finishers.empty() ? QString() : timeTextOf(finishers.back());
}

const Entrant* ResultEntry::rider() const
{
    const Entrants& all = book_.entrants();
    const auto found = std::find_if(all.begin(), all.end(), [&](const Entrant& each) { return each.id == row_; });
    return found == all.end() ? nullptr : &*found;
}

QString ResultEntry::proposal() const
{
    const Entrant* inWork = rider();
    if (!inWork)
        return {};
    if (box_ == ResultPart::time && !corrects_) // one Enter too many after a refusal must not store another's time
        return valueWasRefused_ ? QString() : tempsDelVei_.value_or(darrerTemps_);
    if (box_ == ResultPart::time)
        return timeTextOf(*inWork);
    return QString::number(box_ == ResultPart::laps ? inWork->voltes : inWork->puntos);
}

bool ResultEntry::asks(ResultPart part) const
{
    const auto& typed = book_.meeting().discipline().typed;
    return !skipped_.contains(part) && std::find(typed.begin(), typed.end(), part) != typed.end();
}

void ResultEntry::ask(ResultPart part, bool on)
{
    if (on)
        skipped_.erase(part);
    else
        skipped_.insert(part);
    rest();
}

void ResultEntry::enter(const QString& typed)
{
    if (box_ == ResultPart::bib)
        return entraDorsal(typed);
    if (box_ == ResultPart::time && !looksLikeTime(typed)) {
        if (valueWasRefused_ && !corrects_) { // unseen: this is for the box behind
            goOn();
            return enter(typed.isEmpty() ? proposal() : typed);
        }
        if (!typed.isEmpty())
            return beginNext(QString(typed).remove(u':'));
    }
    if (row_ == 0)
        return goOn();
    const bool isOffered = typed == proposal();
    try {
        box_ == ResultPart::time ? entraTemps(typed) : entraNombre(typed);
    } catch (const platform::Failure& failure) {
        return refuseValue(failure.message());
    }
    // An Enter alone leads on, but puts nothing right.
    if (const Entrant* inWork = rider(); inWork && (corrects_ || (valueWasRefused_ && !isOffered)))
        unsettled_->refusals.settle(inWork->dorsal);
    goOn();
}

/// Where a time was awaited.
void ResultEntry::beginNext(const QString& bib)
{
    if (const Entrant* inWork = rider()) {
        const QString left
            = corrects_ ? text::riderStaysAsHeWas.with(inWork->dorsal, bib) : text::bibGotNoTime.with(inWork->dorsal);
        unsettled_->refusals.add(inWork->dorsal, left);
    }
    awaitBib(); // and where a refused one was to be put
    entraDorsal(bib);
}

bool ResultEntry::isTypedForHisTime(const Entrant& finisher) const
{
    return asks(ResultPart::time) && !finisher.time() && unsettled_->withoutTime.contains(finisher.id);
}

void ResultEntry::entraDorsal(const QString& typed)
{
    if (looksLikeTime(typed))
        return refuseTime(typed);
    const int dorsal = typed.toInt();
    if (dorsal == 0)
        return;
    darrerDorsal_ = dorsal;

    Entrants all = book_.entrants();
    const Entrant* carrier = racedata::carrierOf(all, dorsal);
    if (!carrier)
        return refuseBib(dorsal, text::corredorNoEstaInscritInscripcioGeneral);
    if (carrier->hasResult() && !isTypedForHisTime(*carrier))
        return refuseBib(dorsal, text::riderHasHisResult);
    if (carrier->retirat == racedata::Status::withdrawn)
        return refuseBib(dorsal, text::elDorsalEstaRetirat);
    if (position_)
        tempsDelVei_ = timeAt(*position_, book_.inOrderOfArrival());
    try {
        if (!carrier->hasResult() || position_)
            book_.change(
                carrier->id, [&](Entrants& riders, Entrant& rider) { posaArribada(riders, rider, position_); });
    } catch (const platform::Failure& failure) {
        return refuseBib(dorsal, failure.message());
    }
    unsettled_->refusals.settle(dorsal);
    unsettled_->withoutTime.insert(carrier->id);
    position_.reset();
    row_ = carrier->id;
    goOn();
}

void ResultEntry::entraTemps(const QString& typed)
{
    if (!typed.isEmpty() && typed != proposal() && !hasAllFigures(typed, fraction_))
        throw platform::Failure(text::trackTimeLacksFigures.with(typed));
    if (!typed.isEmpty() && !isValidTime(typed))
        throw platform::Failure(text::notATrackTime.with(typed));
    book_.change(row_, [&](Entrants&, Entrant& rider) { posaTemps(rider, typed); });
    unsettled_->withoutTime.erase(row_);
    if (!corrects_ && !tempsDelVei_)
        darrerTemps_ = typed;
}

void ResultEntry::entraNombre(const QString& typed)
{
    bool isNumber = true;
    const int number = typed.isEmpty() ? 0 : typed.toInt(&isNumber);
    const bool isTime = looksLikeTime(typed);
    // Lost laps can leave a rider with less than no points.
    if (!isNumber || isTime || (number < 0 && box_ == ResultPart::laps))
        throw platform::Failure(
            (isTime && asks(ResultPart::time) ? text::timeOfNobody : text::notLapsOrPoints).with(typed));
    const Meeting& meeting = book_.meeting();
    book_.change(row_, [&](Entrants& riders, Entrant& rider) {
        const auto sprints
            = racedata::llegeixEsprints(meeting.race().file(racedata::sprintFileOf(meeting.event().clau)));
        if (box_ == ResultPart::points)
            posaPunts(riders, rider, number, sprints);
        else
            posaVoltes(riders, rider, number, book_.rules().points, sprints);
    });
}

void ResultEntry::refuseBib(int dorsal, const QString& reason)
{
    unsettled_->refusals.add(dorsal, text::aboutBib.with(dorsal, reason.trimmed()));
    if (asksForNumbers())
        goOn();
}

/// What comes behind a time is still passed.
void ResultEntry::refuseTime(const QString& typed)
{
    const bool isBehindSomebody = asks(ResultPart::time) && darrerDorsal_ > 0;
    unsettled_->refusals.add(0,
        isBehindSomebody ? text::aboutBib.with(darrerDorsal_, text::timeOfNobody.with(typed))
                         : text::tooLongForBib.with(typed));
    box_ = ResultPart::time;
    goOn();
}

/// The box waits for another try.
void ResultEntry::refuseValue(const QString& reason)
{
    valueWasRefused_ = true;
    const int dorsal = rider() ? rider()->dorsal : 0;
    unsettled_->refusals.add(dorsal, text::aboutBib.with(dorsal, reason));
}

void ResultEntry::goOn()
{
    valueWasRefused_ = false;
    if (!corrects_)
        for (const ResultPart next : {ResultPart::time, ResultPart::laps, ResultPart::points})
            if (next > box_ && asks(next)) {
                box_ = next;
                return;
            }
    awaitBib();
}

/// An insertion waits on behind a refused bib.
void ResultEntry::awaitBib()
{
    box_ = ResultPart::bib;
    row_ = 0;
    corrects_ = valueWasRefused_ = false;
    tempsDelVei_.reset();
}

void ResultEntry::enterAtOnce(int row)
{
    const QString temps = position_ ? timeAt(*position_, book_.inOrderOfArrival()) : darrerTemps_;
    book_.change(row, [&](Entrants& riders, Entrant& rider) {
        posaArribada(riders, rider, position_);
        if (book_.meeting().discipline() != Discipline::Name::madison)
            posaTemps(rider, temps);
        darrerDorsal_ = rider.dorsal;
    });
    unsettled_->refusals.settle(darrerDorsal_);
    rest();
}

void ResultEntry::insertAt(int position)
{
    rest();
    position_ = position;
}

void ResultEntry::correct(int row, ResultPart part)
{
    rest();
    row_ = row;
    box_ = part;
    corrects_ = true;
    if (const Entrant* corrected = rider())
        darrerDorsal_ = corrected->dorsal;
}

void ResultEntry::rest()
{
    awaitBib();
    position_.reset();
}

void ResultEntry::cancel()
{
    rest();
    unsettled_->refusals.clear();
}

}
