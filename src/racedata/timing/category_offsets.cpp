#include "racedata/timing/category_offsets.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "racedata/conditions.h"
#include "racedata/texts.h"
#include "racedata/timing/kept_offsets.h"
#include "racedata/timing/start_offsets.h"
#include "racedata/timing/time_text.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

/// All members of a relay team have the category of its first leg here, as they start with it.
std::vector<Rider> readRiders(const platform::Database& database, const EventPlan& event)
{
    std::vector<Rider> riders = readRows<Rider>(database, tables::riders,
        columnsNamed<Rider>({"copa", "dorsal", "nom", "cognom1", "categoria", "difTemps", "temps", "centesimes",
            "tempsTotal", "tempsSortida", "tempsArribada", "numCursa", "voltesG"}),
        " ORDER BY id");
    takeFromFirstLeg(riders, event.entries);
    return riders;
}

/// When the categories of a race start: as their groups are set up, else as these riders do.
struct Starts {
    const GroupStarts* groups;
    std::vector<Rider> riders = {};
    CategoryStarts ofRiders = CategoryStarts(riders);

    std::optional<RaceTime> commonOffset(const Rider& rider) const
    {
        const auto setUp = groups->offsetOf(rider);
        return setUp ? setUp : ofRiders.commonOffset(rider.categoria);
    }
    std::optional<RaceTime> likelyOffset(const Rider& rider) const
    {
        const auto common = commonOffset(rider);
        return common ? common : ofRiders.likelyOffset(rider.categoria);
    }
    /// The others of his category have another offset. Whoever is alone there has just that of it.
    bool areNotHis(const Rider& rider) const
    {
        return commonOffset(rider).value_or(offsetOf(rider)) != offsetOf(rider);
    }
};

/// Typed for him: neither none nor that of the category in which he was until now.
bool hasOwnOffset(const Rider& rider, const Rider* was, const Starts& earlier)
{
    if (was && offsetOf(rider) != offsetOf(*was))
        return true;
    return offsetOf(rider) != RaceTime() && (!was || earlier.areNotHis(*was));
}

enum class Start { asBefore, withCategory, onHisOwn, unknown };

/// Where the offsets of the others have been taken off already, his time follows. A category that only got another code
/// starts as before, unless that one has a start.
Start startWithCategory(Rider& rider, const Rider* was, const std::optional<KeptOffset>& kept, const Starts& others,
    const Starts& earlier, bool isRenamed)
{
    const auto hasLostOffset = [](const Rider& other) { return !other.tempsArribada.isEmpty(); };
    const auto common = others.commonOffset(rider);
    const auto withOthers = isRenamed ? common : others.likelyOffset(rider);
    const auto offset = kept && (kept->isHisOwn || !common) ? kept->offset : withOthers;
    if (!offset)
        return !was && others.ofRiders.areApart() && offsetOf(rider) == RaceTime() ? Start::unknown : Start::asBefore;
    const bool changes = offsetOf(rider) != *offset && !hasOwnOffset(rider, was, earlier);
    if (changes) {
        rider.difTemps = offset->text().right(7);
        if (hasLostOffset(rider) || std::ranges::any_of(others.riders, hasLostOffset))
            takeOffsetOff(rider);
    }
    if (offsetOf(rider) != common.value_or(*offset))
        return Start::onHisOwn;
    return changes ? Start::withCategory : Start::asBefore;
}

/// "7 Vidal, Oriol: 0:05:00 (01:28:45)"
QString named(const Rider& rider)
{
    const QString start = common::bibAndName(rider) + ": " + rider.difTemps;
    const auto time = timeOfText(rider.temps);
    return time ? start + " (" + time->text() + u')' : start;
}

/// Where groups are set up, their starts count, and no offset that a single rider has.
QString remarksOn(std::map<Start, QStringList> riders, bool areGroupsSetUp)
{
    QStringList remarks;
    for (const auto& [start, remark] :
        {std::pair(Start::withCategory, areGroupsSetUp ? text::offsetOfNewGroup : text::offsetOfNewCategory),
            std::pair(Start::onHisOwn, text::otherOffsetThanCategory),
            std::pair(Start::unknown, text::startOfCategoryUnknown)})
        if (!riders[start].isEmpty())
            remarks.append(remark.with(riders[start].join("; ")));
    return remarks.join(u'\n');
}

}

CategoryOffsets::CategoryOffsets(platform::Transaction& riders, const EventPlan& event)
    : riders_(riders)
    , event_(event)
{
    follows_ = event.startByCategory
        && (event.groupStarts.areSetUp() || haveOffsets(riders.database()) || areOffsetsKept(riders.database()));
    if (follows_)
        before_ = readRiders(riders, event);
}

int CategoryOffsets::raceOf(const Rider& rider) const
{
    const auto race = std::ranges::find_if(event_.races, [&](const auto& each) { return each.riders.has(rider); });
    return race == event_.races.end() ? 0 : race->riders.number;
}

bool CategoryOffsets::staysWithOthers(const Rider& rider, const Rider& was) const
{
    if (!event_.groupStarts.areSetUp())
        return rider.categoria == was.categoria;
    // Whoever has laps gets his start, and the time that goes with it, when these are counted again.
    return rider.voltesG > 0 || (rider.categoria == was.categoria && rider.numCursa == was.numCursa);
}

const Rider* CategoryOffsets::before(const Rider& rider) const
{
    const auto found = std::ranges::lower_bound(before_, rider.id, {}, &Rider::id);
    return found != before_.end() && found->id == rider.id ? &*found : nullptr;
}

CategoryOffsets::Riders CategoryOffsets::ridersNow() const
{
    Riders now;
    for (const Rider& rider : readRiders(riders_, event_)) {
        const Rider* const was = before(rider);
        (was && staysWithOthers(rider, *was) ? now.settled[raceOf(rider)] : now.newcomers).push_back(rider);
    }
    return now;
}

QString CategoryOffsets::follow()
{
    if (!follows_)
        return {};
    auto [settled, newcomers] = ridersNow();
    if (newcomers.empty())
        return {};
    const Starts earlier{&event_.groupStarts, before_};
    std::map<int, Starts> races;
    for (const Rider& rider : newcomers)
        if (const int race = raceOf(rider); !races.contains(race))
            races.emplace(race, Starts{&event_.groupStarts, settled[race]});
    std::vector<Rider> after = newcomers;
    std::map<Start, QStringList> told;
    for (Rider& rider : after) {
        const Rider* const was = before(rider);
        const auto kept = was ? returnOffset(riders_, rider) : std::nullopt;
        if (was)
            keepOffset(riders_, *was, earlier.areNotHis(*was));
        const Starts& others = races.at(raceOf(rider));
        const bool isRenamed = was && raceOf(*was) == raceOf(rider)
            && std::ranges::count(others.riders, was->categoria, &Rider::categoria) == 0;
        const Start start = startWithCategory(rider, was, kept, others, earlier, isRenamed);
        if (was || start == Start::unknown)
            told[start].append(start == Start::withCategory ? named(rider)
                    : rider.dorsal > 0                      ? QString::number(rider.dorsal)
                                                            : common::shownName(rider));
    }
    changeRows(riders_, tables::riders, newcomers, after,
        columnsNamed<Rider>({"difTemps", "temps", "tempsTotal", "tempsArribada"}));
    return remarksOn(told, event_.groupStarts.areSetUp());
}

}
