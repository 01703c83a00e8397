#include "track/results/result_entry.h"

#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/entries/registration.h"
#include "racedata/track/event_entries.h"
#include "road/texts.h"
#include "track/results/arrivals.h"
#include "track/texts.h"

#include <algorithm>

namespace track {

namespace {

constexpr int mostLapsOrPoints = 9999;

QString timeTextOf(const Entrant& rider)
{
    return rider.time() ? rider.temps : QString();
}

void posaTemps(Entrant& rider, const QString& temps)
{
    rider.temps = temps;
    rider.centesimes = 0;
}

bool hasAllFigures(const QString& time)
{
    const QStringList parts = time.split(u':');
    return parts.value(2).size() == 2 && parts.value(3).size() != 1;
}

/// Of whoever is put there: that of the finisher ahead, whom he came in with. The first one has that of the next.
QString timeAt(int position, const Entrants& finishers)
{
    const size_t neighbour = size_t(std::max(position - 2, 0));
    return neighbour < finishers.size() ? timeTextOf(finishers[neighbour]) : QString();
}

bool isTime(const QString& typed)
{
    Entrant somebody;
    posaTemps(somebody, typed);
    return somebody.time().has_value();
}

}

void ResultEntry::begin()
{
    rest();
    refusals_.clear();
    skipped_.clear();
    if (const Discipline& discipline = book_.meeting().discipline(); discipline.isDecidedByOrder())
        skipped_.insert(discipline.typed.begin(), discipline.typed.end());
    const Entrants finishers = book_.inOrderOfArrival();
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
    if (row_ == 0) {
        // Behind a refused bib the right one may come at once. A time is longer.
        const QString figures = QString(typed).remove(u':');
        if (box_ != ResultPart::time || figures.isEmpty() || figures.startsWith(u'0')
            || figures.size() > racedata::longestBib)
            return goOn();
        box_ = ResultPart::bib; // and where the refused one was to be put
        return entraDorsal(figures);
    }
    try {
        box_ == ResultPart::time ? entraTemps(typed) : entraNombre(typed);
    } catch (const platform::Failure& failure) {
        return refuseValue(failure.message());
    }
    // An empty box leads on, but puts nothing right.
    if (const Entrant* inWork = rider(); inWork && (corrects_ || (valueWasRefused_ && !typed.isEmpty())))
        refusals_.settle(inWork->dorsal);
    goOn();
}

void ResultEntry::entraDorsal(const QString& typed)
{
    const std::optional<int> dorsal = platform::parseWhole(typed);
    if (typed.isEmpty() || dorsal == 0)
        return;
    if (!dorsal || *dorsal > racedata::highestEventBib)
        return refusals_.add(0, text::tooLongForBib.with(typed));

    Entrants all = book_.entrants();
    const Entrant* carrier = racedata::carrierOf(all, *dorsal);
    if (!carrier)
        return refuseBib(*dorsal, text::corredorNoEstaInscritInscripcioGeneral);
    if (carrier->hasResult())
        return refuseBib(*dorsal, text::riderHasHisResult);
    if (carrier->retirat == racedata::Status::withdrawn)
        return refuseBib(*dorsal, text::elDorsalEstaRetirat);
    if (position_)
        tempsDelVei_ = timeAt(*position_, book_.inOrderOfArrival());
    try {
        book_.change(carrier->id, [&](Entrants& riders, Entrant& rider) { posaArribada(riders, rider, position_); });
    } catch (const platform::Failure& failure) {
        return refuseBib(*dorsal, failure.message());
    }
    refusals_.settle(*dorsal);
    position_.reset();
    row_ = carrier->id;
    goOn();
}

void ResultEntry::entraTemps(const QString& typed)
{
    if (!typed.isEmpty() && !hasAllFigures(typed))
        throw platform::Failure(text::trackTimeLacksFigures.with(typed));
    if (!typed.isEmpty() && !isTime(typed))
        throw platform::Failure(text::notATrackTime.with(typed));
    book_.change(row_, [&](Entrants&, Entrant& rider) { posaTemps(rider, typed); });
    if (!corrects_ && !tempsDelVei_)
        darrerTemps_ = typed;
}

void ResultEntry::entraNombre(const QString& typed)
{
    bool isNumber = true;
    const int number = typed.isEmpty() ? 0 : typed.toInt(&isNumber);
    // Lost laps can leave a rider with less than no points.
    const int least = box_ == ResultPart::points ? -mostLapsOrPoints : 0;
    if (!isNumber || number < least || number > mostLapsOrPoints)
        throw platform::Failure(text::notLapsOrPoints.with(typed));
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
    refusals_.add(dorsal, text::aboutBib.with(dorsal, reason.trimmed()));
    if (asksForNumbers())
        goOn();
}

/// The box waits for one more try. A second refusal shows that the keys are already about the next rider.
void ResultEntry::refuseValue(const QString& reason)
{
    if (std::exchange(valueWasRefused_, true) && !corrects_)
        return rest();
    const int dorsal = rider() ? rider()->dorsal : 0;
    refusals_.add(dorsal, text::aboutBib.with(dorsal, reason));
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
    const auto stillPending = position_;
    rest();
    position_ = stillPending;
}

void ResultEntry::enterAtOnce(int row)
{
    int dorsal = 0;
    const QString temps = position_ ? timeAt(*position_, book_.inOrderOfArrival()) : darrerTemps_;
    book_.change(row, [&](Entrants& riders, Entrant& rider) {
        posaArribada(riders, rider, position_);
        if (book_.meeting().discipline() != Discipline::Name::madison)
            posaTemps(rider, temps);
        dorsal = rider.dorsal;
    });
    refusals_.settle(dorsal);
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
}

void ResultEntry::rest()
{
    box_ = ResultPart::bib;
    row_ = 0;
    corrects_ = valueWasRefused_ = false;
    position_.reset();
    tempsDelVei_.reset();
}

void ResultEntry::cancel()
{
    rest();
    refusals_.clear();
}

}
