#include "road/keys/typed_time.h"

#include "racedata/timing/start_offsets.h"
#include "road/texts.h"

namespace road {

using common::RaceTime;
using racedata::Arrivals;

namespace {

/// A typed time, taken as that of the clock or as the list shows it.
struct Sense {
    bool fits; ///< between those who crossed before and after him
    RaceTime change; ///< of what the box has shown; most are small
};

bool isMuchNearer(const Sense& one, const Sense& other)
{
    return one.change + one.change + one.change < other.change;
}

/// The clock is read for who comes in now. Where it does not fit, the one before him may have been typed too late: only
/// whoever has kept the beginning of a listed time means another one of these.
bool isListed(const Sense& listed, const Sense& clock, const NeighbourTimes& around, ShownTime shown)
{
    if (around.isNext)
        return shown == ShownTime::changedAtItsEnd && listed.fits && !clock.fits && isMuchNearer(listed, clock);
    // Those around an arrival may be about to be corrected as well: a small change says more than they do, and none at
    // all is not what anybody types.
    const bool isPlain = around.isHisPlace && clock.change > RaceTime()
        && (isMuchNearer(listed, clock) || isMuchNearer(clock, listed));
    return isPlain || listed.fits == clock.fits ? listed.change < clock.change : listed.fits;
}

/// Though it was taken as listed. Where it does not fit, he may have been put a row too low.
bool mayBeClock(const Sense& listed, const Sense& clock)
{
    return clock.fits ? !isMuchNearer(listed, clock) : clock.change < listed.change;
}

}

TypedTime TypedTime::understood(const Arrivals& race, const racedata::Finisher& rider, std::optional<RaceTime> typed,
    const Box& box, const NeighbourTimes& around)
{
    if (!typed || !race.showsRiddenTimes())
        return {typed};
    const RaceTime offset = racedata::offsetOf(rider);
    if (offset == RaceTime())
        return {typed, true};
    const RaceTime asRidden = *typed + offset, ridden = rider.riddenAt(*typed);
    const bool isShown = typed->text() == box.shown, isHis = typed->text() == rider.temps;
    // Nobody types what an Enter would have kept, unless he means the clock.
    const bool isTypedOver = box.became == ShownTime::typedOver;
    const bool isRepeated = isShown && isTypedOver && (around.isNext || isHis);
    if (!isRepeated && (isHis || (isShown && !isTypedOver)))
        return {asRidden, true};
    const RaceTime before = RaceTime::parse(box.shown).value_or(ridden);
    const Sense clock{!around.doubtAbout(typed), (ridden - before).magnitude()};
    const Sense listed{!around.doubtAbout(asRidden), isRepeated ? clock.change : (*typed - before).magnitude()};
    // Whoever keeps the beginning of his own listed time means another one of these, whatever the others have.
    const bool isHisCorrected = around.isHisPlace && box.became == ShownTime::changedAtItsEnd;
    if (isHisCorrected || isListed(listed, clock, around, box.became))
        return {asRidden, true, text::typedAsRidden.with(rider.dorsal, typed->text(), offset.text()),
            !isHisCorrected && mayBeClock(listed, clock) ? &text::timeOfClockOrRidden : nullptr};
    const bool mayBeListed = isRepeated || (around.isHisPlace && listed.change < clock.change);
    // Whoever types what is his already wants another time: his start may be wrong.
    const QString remark = ridden.text() == rider.temps
        ? text::hisTimeByClock.with(rider.dorsal, ridden.text(), typed->text(), offset.text(), asRidden.text())
        : text::typedByClock.with(rider.dorsal, ridden.text(), typed->text(), offset.text());
    return {typed, true, remark, mayBeListed ? &text::timeOfClockOrRidden : nullptr};
}

}
