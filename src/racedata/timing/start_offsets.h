#pragma once
#include "common/values/times.h"
#include "racedata/rider.h"
#include "racedata/timing/time_text.h"

#include <map>
#include <optional>
#include <set>
#include <span>

/// Who starts behind the gun has an offset in `difTemps`, which his time is reduced by.
namespace racedata {

struct EntryRules;

/// How a list of riders gets its offsets.
struct StartOffsets {
    enum class Kind {
        sameForAll, ///< `interval` for everybody
        oneByOne, ///< `first`, then `interval` more for each rider
    };
    enum class Numbers { none, upwards, downwards };

    Kind kind = Kind::sameForAll;
    int interval = 30; ///< seconds
    common::RaceTime first;
    int fromId = 0; ///< only this rider and those behind him, `skip` minutes later; 0 everybody
    int skip = 0;
    Numbers numbers = Numbers::none; ///< one by one: start orders behind `number`
    int number = 0;
};

/// In the order of the list. Gives those who have got one. Throws a Failure when an offset would reach ten hours, which
/// the column cannot hold.
std::span<const Rider> posarTempsSortida(std::vector<Rider>& riders, const StartOffsets& offsets);

/// Takes the offsets off `temps` and `tempsTotal`. `tempsArribada` keeps when each has crossed the line, so that later
/// calls take nothing off twice, and follow offsets that have been put right. Riders without a time, or with an offset
/// larger than it, stay as they are.
void restaDifTemps(std::vector<Rider>& riders);
/// From one of them.
void takeOffsetOff(Rider& rider);

/// Of a `Rider` or a `Finisher`.
template <class R>
common::RaceTime offsetOf(const R& rider)
{
    return common::RaceTime::storedOrZero(rider.difTemps);
}
/// When he crossed the line, by the clock that all share.
template <class R>
std::optional<common::RaceTime> crossingOf(const R& rider)
{
    return rider.tempsArribada.isEmpty() ? timeOfText(rider.temps, rider.centesimes)
                                         : common::RaceTime::stored(rider.tempsArribada);
}

/// A relay team starts when its first leg does, and in its group, whatever the categories of the others: in these
/// columns they get what that one has. Nothing changes in other events.
void takeFromFirstLeg(std::vector<Rider>& riders, const EntryRules& event,
    const Columns<Rider>& columns = columnsNamed<Rider>({"categoria", "numCursa"}));

/// Then the first to arrive need not be the fastest.
template <class Riders>
bool haveStartedApart(const Riders& riders)
{
    return std::ranges::any_of(riders, [&](const auto& rider) {
        return rider.difTemps != riders.front().difTemps && offsetOf(rider) != offsetOf(riders.front());
    });
}
/// Whether any rider of the event has an offset.
bool haveOffsets(const platform::Database& event);
/// "0:05:00"; of riders with several ones the first and the last, "0:00:30 – 0:12:00".
QString offsetsOf(std::span<const Rider> riders);
/// "CADET 0:00:00; JUNIO 0:05:00": those that the categories have in common.
QString offsetsByCategory(std::span<const Rider> riders);

/// When the categories of a race start.
class CategoryStarts {
public:
    explicit CategoryStarts(std::span<const Rider> riders = {});

    /// That of most of its riders. None where they start one by one, or somebody rides alone.
    std::optional<common::RaceTime> commonOffset(const QString& category) const;
    /// Where at most two ride in a category, the others tell, if they all start together.
    std::optional<common::RaceTime> likelyOffset(const QString& category) const;
    bool areApart() const { return offsets_.size() > 1; }
    /// Not that of most riders of his category; nor, where at most two ride in it, one that the others allow.
    bool isUnlikely(const Rider& rider) const;

private:
    std::map<QString, int> sizes_; ///< of the categories
    std::map<QString, common::RaceTime> common_; ///< by category
    std::set<common::RaceTime> offsets_; ///< of all categories, also of those who ride alone and were given one
};

/// The bibs of those whose time this would change.
std::vector<int> withOffsetLeft(const std::vector<Rider>& riders);

/// The bibs of those whose offset is unlikely in their race: they were entered, or came into their category, after the
/// offsets had been given.
std::vector<int> withOtherOffset(const std::vector<Rider>& riders, const CategoryStarts& race);

}
