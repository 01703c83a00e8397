#include "road/corrections/correction.h"

#include "platform/failure.h"
#include "road/kind_rules.h"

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

NeighbourTimes Correction::neighbourTimes() const
{
    return NeighbourTimes::inFrontOf(book_->raceOf(*rider_), rider_->id, rider_->dorsal);
}

TypedTime Correction::understood(std::optional<RaceTime> typed, ShownTime shown) const
{
    if (what_ != Of::time || !typed)
        return {typed};
    const Arrivals& race = book_->raceOf(*rider_);
    TypedTime time = TypedTime::understood(race, *rider_, typed, {proposedTime_, shown}, neighbourTimes());
    // Where hundredths are not asked for, whoever keeps his time keeps them too.
    const auto before = race.crossingOf(*rider_);
    if (!book_->withThousandths() && before && time.crossed->text() == before->text())
        time.crossed = before;
    return time;
}

const platform::Text* Correction::doubtAbout(const TypedTime& time) const
{
    if (what_ != Of::time)
        return nullptr;
    NeighbourTimes around = neighbourTimes();
    if (inChain_)
        around.behind.reset(); // he is about to be corrected as well
    const platform::Text* const doubt = around.doubtAbout(time.crossed);
    return doubt ? doubt : time.doubt;
}

void Correction::store(const TypedTime& time)
{
    const int id = rider_->id;
    if (what_ == Of::time)
        return store([&](Arrivals& list) {
            time.losesOffset ? list.correctCrossing(id, *time.crossed) : list.posaTemps(id, time.crossed);
        });
    const QString seconds = time.crossed && time.crossed->seconds() > 0 ? time.crossed->text() : QString();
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

std::optional<Correction> Correction::next(const EnteredRiders& entered) const
{
    const Row done = book_->arrivalOf(rider_->id);
    if (!done)
        return {};
    const Row behind = entered.list().behind(done->id);
    if (!behind)
        return {};
    const Arrivals& race = book_->raceOf(*behind);
    Correction next(*book_, Of::time, behind);
    // The time just entered is proposed to those who came in with him, and each other rider's own.
    const bool areTogether = entered.haveOneClock(done->dorsal, behind->dorsal)
        && crossedTogether(race, *behind, *rider_) && !rules::startsApart.holdsFor(book_->kind())
        && !book_->withThousandths();
    if (areTogether)
        next.proposedTime_ = common::storedText(timeBeside(race, *behind, *done));
    next.inChain_ = true;
    next.refused = refused;
    return next;
}

}
