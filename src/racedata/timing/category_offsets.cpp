#include "racedata/timing/category_offsets.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "racedata/conditions.h"
#include "racedata/texts.h"
#include "racedata/timing/kept_offsets.h"
#include "racedata/timing/start_offsets.h"
#include "racedata/timing/time_text.h"
#include "road/texts.h"

#include <algorithm>
#include <map>

namespace racedata {

using common::RaceTime;

namespace {

std::vector<Rider> ridersNow(platform::Transaction& riders)
{
    return readRows<Rider>(riders.database(), tables::riders,
        columnsNamed<Rider>({"dorsal", "nom", "cognom1", "categoria", "difTemps", "temps", "centesimes", "tempsTotal",
            "tempsSortida", "tempsArribada", "numCursa"}),
        " ORDER BY id");
}

/// The others of his category have another offset. Whoever is alone there has just that of it.
bool startsOnHisOwn(const Rider& rider, const CategoryStarts& starts)
{
    return starts.commonOffset(rider.categoria).value_or(offsetOf(rider)) != offsetOf(rider);
}

/// Typed for him: neither none nor that of the category in which he was until now.
bool hasOwnOffset(const Rider& rider, const Rider* was, const CategoryStarts& earlier)
{
    if (was && offsetOf(rider) != offsetOf(*was))
        return true;
    return offsetOf(rider) != RaceTime() && (!was || startsOnHisOwn(*was, earlier));
}

/// Those of a race who stay in their categories.
struct Settled {
    std::vector<Rider> riders;
    CategoryStarts starts;
};

enum class Start { asBefore, withCategory, onHisOwn, unknown };

/// Where the offsets of the others have been taken off already, his time follows.
Start startWithCategory(Rider& rider, const Rider* was, const std::optional<KeptOffset>& kept, const Settled& others,
    const CategoryStarts& earlier)
{
    const auto hasLostOffset = [](const Rider& other) { return !other.tempsArribada.isEmpty(); };
    const auto common = others.starts.commonOffset(rider.categoria);
    const auto offset
        = kept && (kept->isHisOwn || !common) ? kept->offset : others.starts.likelyOffset(rider.categoria);
    if (!offset)
        return !was && others.starts.areApart() && offsetOf(rider) == RaceTime() ? Start::unknown : Start::asBefore;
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

}

CategoryOffsets::CategoryOffsets(platform::Transaction& riders, const RacesByArrival& event)
    : riders_(riders)
    , races_(event.races)
{
    forgetOffsetsOfDeleted(riders);
    const auto haveOffsets = [&] {
        return countRows(riders.database(), tables::riders, {"difTemps GLOB '*[1-9]*'", {}}) > 0
            || areOffsetsKept(riders.database());
    };
    if (event.startByCategory && haveOffsets())
        before_ = ridersNow(riders);
}

int CategoryOffsets::raceOf(const Rider& rider) const
{
    const auto race = std::ranges::find_if(races_, [&](const auto& each) { return each.riders.has(rider); });
    return race == races_.end() ? 0 : race->riders.number;
}

QString CategoryOffsets::follow()
{
    if (before_.empty())
        return {};
    const auto earlier = [this](const Rider& rider) {
        const auto found = std::ranges::lower_bound(before_, rider.id, {}, &Rider::id);
        return found != before_.end() && found->id == rider.id ? &*found : nullptr;
    };
    std::map<int, Settled> races;
    std::vector<Rider> newcomers;
    for (const Rider& rider : ridersNow(riders_)) {
        const Rider* const was = earlier(rider);
        (was && was->categoria == rider.categoria ? races[raceOf(rider)].riders : newcomers).push_back(rider);
    }
    if (newcomers.empty())
        return {};
    for (auto& [number, race] : races)
        race.starts = CategoryStarts(race.riders);
    const CategoryStarts earlierStarts(before_);
    std::vector<Rider> after = newcomers;
    std::map<Start, QStringList> told;
    for (Rider& rider : after) {
        const Rider* const was = earlier(rider);
        const auto kept = was ? returnOffset(riders_, rider) : std::nullopt;
        if (was && !kept)
            keepOffset(riders_, *was, startsOnHisOwn(*was, earlierStarts));
        const Start start = startWithCategory(rider, was, kept, races[raceOf(rider)], earlierStarts);
        if (was || start == Start::unknown)
            told[start].append(start == Start::withCategory ? named(rider)
                    : rider.dorsal > 0                      ? QString::number(rider.dorsal)
                                                            : common::shownName(rider));
    }
    changeRows(riders_, tables::riders, newcomers, after,
        columnsNamed<Rider>({"difTemps", "temps", "tempsTotal", "tempsArribada"}));
    QStringList remarks;
    for (const auto& [start, remark] : {std::pair(Start::withCategory, text::offsetOfNewCategory),
             std::pair(Start::onHisOwn, text::otherOffsetThanCategory),
             std::pair(Start::unknown, text::startOfCategoryUnknown)})
        if (const QStringList& riders = told[start]; !riders.isEmpty())
            remarks.append(remark.with(riders.join("; ")));
    return remarks.join(u'\n');
}

}
