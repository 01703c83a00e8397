#include "road/newcomers/newcomer.h"

#include "road/kind_rules.h"
#include "road/texts.h"

#include <algorithm>

namespace road {

using common::RaceTime;
using racedata::Finish;

Newcomer::Newcomer(const ArrivalBook& book, const EnteredRiders& entered, const Entry& entry, int dorsal)
    : book_(book)
    , entered_(entered)
    , entry_(entry)
    , dorsal_(dorsal)
    , lastToArrive_(entry.before == 0 ? entered.lastToArrive() : nullptr)
{
    const Arrivals::Rows riders = book.arrivals().crossingWith(dorsal);
    if (!riders.empty())
        rider_ = riders.back();
}

bool Newcomer::needsOwnTime() const
{
    return isInserted() ? book_.hasTimes() && !neighbour() : entered_.mayHaveOtherClock(dorsal_);
}

bool Newcomer::isAlone() const
{
    return rules::ridesAlone.holdsFor(book_.kind().type) || needsOwnTime()
        || (!isInserted() && !race().last() && !entered_.areInABunch());
}

Newcomer::Arrivals::Rows Newcomer::behindHim() const
{
    return isInserted() ? entered_.list().behindPlace(entry_.before, race()) : Arrivals::Rows();
}

NeighbourTimes Newcomer::neighbourTimes() const
{
    const Arrivals::Rows behind = behindHim();
    return NeighbourTimes::inFrontOf(race(), behind.empty() || !behind.front() ? 0 : behind.front()->id, dorsal_);
}

Newcomer::Row Newcomer::neighbour() const
{
    const Row deleted = entered_.deletedInFrontOf(entry_.before);
    const bool hadTimeOfLast = deleted && lastToArrive_ && timeOf(deleted) == timeOf(lastToArrive_);
    if (deleted && !hadTimeOfLast && !entry_.isTied && (entry_.hasTime || !isInserted()))
        return deleted;
    if (!isInserted())
        return lastToArrive_;
    const Row ahead = entered_.list().ahead(entry_.before), behind = book_.arrivalOf(entry_.before);
    const Row his = entry_.hasTime && ahead ? ahead : behind;
    return his && isOnHisClock(his) ? his : nullptr;
}

Newcomer::Row Newcomer::secondNeighbour() const
{
    const Row his = neighbour();
    if (isInserted()) {
        const Row ahead = entered_.list().ahead(entry_.before), behind = book_.arrivalOf(entry_.before);
        const Row other = his == ahead ? behind : his == behind ? ahead : nullptr;
        return other && isOnHisClock(other) ? other : nullptr;
    }
    if (!his || his != lastToArrive_)
        return nullptr;
    const Row entered = entered_.lastLeft(), last = (entered ? book_.raceOf(*entered) : race()).last();
    return his == last ? latestOf(entered_.crossingsByClockOf(his)) : last;
}

Newcomer::Row Newcomer::otherNeighbour() const
{
    const Row his = neighbour(), other = secondNeighbour();
    const bool isPlain = !other || isHimself(his) || isHimself(other)
        || common::storedText(timeWith(his)) == common::storedText(timeWith(other));
    return isPlain ? nullptr : other;
}

std::optional<common::Refusals::Contradiction> Newcomer::contradiction() const
{
    const Row his = neighbour(), other = otherNeighbour();
    if (!other || isInserted())
        return {};
    const bool isLater = timeWith(his) > timeWith(other);
    if (isLater && !mayLatestBeWrong(entered_.crossingsByClockOf(his)))
        return {};
    return common::Refusals::Contradiction{dorsal_, other->dorsal, isLater};
}

QString Newcomer::proposedTime() const
{
    const Row his = neighbour();
    return !his || his->temps.isEmpty() ? QString() : common::storedText(timeWith(his));
}

Finish Newcomer::likeTheLast(int laps) const
{
    const Row his = neighbour();
    const bool isCutOff = entry_.isTied && !isInserted() && entered_.isCutOffFromHisRace(dorsal_);
    const auto tie = isCutOff ? Finish::Tie::first : entry_.isTied ? Finish::Tie::withPrevious : Finish::Tie::none;
    return {his ? timeWith(his) : RaceTime(), laps, tie};
}

TypedTime Newcomer::understood(std::optional<RaceTime> typed, ShownTime shown) const
{
    return TypedTime::understood(race(), *rider_, typed, {proposedTime(), shown}, neighbourTimes());
}

const platform::Text* Newcomer::doubtAbout(const TypedTime& time) const
{
    const platform::Text* const doubt = neighbourTimes().doubtAbout(time.crossed);
    return doubt || !isInserted() ? doubt : time.doubt;
}

QString Newcomer::remarkOnPlace(const TypedTime& time) const
{
    if (isInserted())
        return {};
    if (book_.ranksByArrival(race()))
        return text::standsBehindEverybody.with(dorsal_);
    const auto cameWithHim
        = [&](const Row& row) { return row->dorsal != dorsal_ && race().crossingOf(*row) == time.crossed; };
    return std::ranges::any_of(race().arrived(), cameWithHim) ? text::standsBehindHisGroup.with(dorsal_) : QString();
}

QString Newcomer::remarkOnGivenTime(int laps) const
{
    return remarkOnNeighbours() + u' ' + remarkOnLaps(laps);
}

QString Newcomer::remarkOnNeighbours() const
{
    const Row his = neighbour(), other = otherNeighbour();
    return other ? text::timeOfOneNeighbour.with(dorsal_, his->dorsal, common::storedText(timeWith(his)), other->dorsal,
               common::storedText(timeWith(other)))
                 : QString();
}

QString Newcomer::remarkOnLaps(int laps) const
{
    const Row his = neighbour();
    const auto crossed = his ? race().crossingOf(*his) : std::nullopt;
    if (crossed <= RaceTime() || !book_.areLapsTyped())
        return {};
    Arrivals::Rows bunch = race().arrived();
    bunch.push_back(his); // he may have been deleted
    const auto lapped = std::find_if(bunch.rbegin(), bunch.rend(), [&](const Row& other) {
        return !isHimself(other) && other->voltes > laps && race().crossingOf(*other) == crossed;
    });
    return lapped == bunch.rend() ? QString() : text::lapsLostAtSameTime.with((*lapped)->dorsal, (*lapped)->voltes);
}

}
