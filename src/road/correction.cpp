#include "road/correction.h"

#include "platform/failure.h"
#include "road/kind_rules.h"
#include "road/neighbour_times.h"

namespace road {

using common::RaceTime;
using racedata::Arrivals;

Correction::Correction(ArrivalBook& book, Of what, Row rider)
    : book_(&book)
    , what_(what)
    , rider_(std::move(rider))
    , proposedTime_(what == Of::bonus ? rider_->bonifManual
              : what == Of::penalty   ? rider_->penalTemps
                                      : rider_->temps)
{
}

const platform::Text* Correction::doubtAbout(std::optional<RaceTime> time) const
{
    if (what_ != Of::time || !time || rules::startsApart.holdsFor(book_->kind()))
        return nullptr;
    // In a chain the next one is about to be corrected as well.
    const Neighbours compared = inChain_ ? Neighbours::ahead : Neighbours::both;
    return doubtOnCorrection(book_->raceOf(rider_->dorsal), rider_->id, *time, compared);
}

void Correction::store(std::optional<RaceTime> time)
{
    const int id = rider_->id;
    if (what_ == Of::time) {
        // Where hundredths are not asked for, whoever keeps his time keeps them too.
        if (time && !rules::asksForThousandths.holdsFor(book_->kind().type) && time->text() == rider_->temps)
            time = RaceTime::stored(rider_->temps, rider_->centesimes);
        return store([&](Arrivals& list) { list.posaTemps(id, time); });
    }
    const QString seconds = time && time->seconds() > 0 ? time->text() : QString();
    if (what_ == Of::bonus)
        store([&](Arrivals& list) { list.posaBonifManual(id, seconds); });
    else
        store([&](Arrivals& list) { list.posaPenalTemps(id, seconds); });
}

void Correction::storeLaps(int laps)
{
    store([&](Arrivals& list) { list.posaVoltes(rider_->id, laps); });
}

void Correction::store(const ArrivalBook::Edit& edit)
{
    try {
        book_->store({book_->arrivalOf(rider_->id) ? rider_ : nullptr}, edit);
    } catch (const platform::Failure&) {
        // The official has been told; a second Enter is about the rider as he is now.
        if (const Row now = book_->arrivalOf(rider_->id))
            rider_ = now;
        throw;
    }
}

std::optional<Correction> Correction::next() const
{
    const Row done = book_->arrivalOf(rider_->id);
    const Row behind = done ? arrivalBehind(book_->raceOf(done->dorsal), done->id) : nullptr;
    if (!behind)
        return {};
    Correction next(*book_, Of::time, behind);
    // Riders often come in groups: the time just entered is proposed. Where each rides alone his own is.
    if (!rules::startsApart.holdsFor(book_->kind()) && !rules::asksForThousandths.holdsFor(book_->kind().type))
        next.proposedTime_ = done->temps;
    next.inChain_ = true;
    return next;
}

}
