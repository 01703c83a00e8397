#include "racedata/timing/category_offsets.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "racedata/conditions.h"
#include "racedata/texts.h"
#include "racedata/timing/start_offsets.h"
#include "racedata/timing/time_text.h"
#include "road/texts.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

std::vector<Rider> ridersNow(platform::Transaction& riders)
{
    return readRows<Rider>(riders.database(), tables::riders,
        columnsNamed<Rider>({"dorsal", "nom", "cognom1", "categoria", "difTemps", "temps", "centesimes", "tempsTotal",
            "tempsSortida", "tempsArribada"}),
        " ORDER BY id");
}

/// Typed for him: neither none nor that of the category in which he was until now.
bool hasOwnOffset(const Rider& rider, const Rider* was, const std::map<QString, RaceTime>& earlierOffsets)
{
    const RaceTime offset = offsetOf(rider);
    if (was && offset != offsetOf(*was))
        return true;
    const auto earlier = was ? earlierOffsets.find(was->categoria) : earlierOffsets.end();
    return offset != RaceTime() && (earlier == earlierOffsets.end() || offset != earlier->second);
}

/// Where the offsets of the others have been taken off already, his time follows.
void startWithCategory(Rider& rider, RaceTime offset, const std::vector<Rider>& others)
{
    rider.difTemps = offset.text().right(7);
    const auto hasLostOffset
        = [&](const Rider& other) { return other.categoria == rider.categoria && !other.tempsArribada.isEmpty(); };
    if (!rider.tempsArribada.isEmpty() || std::ranges::any_of(others, hasLostOffset))
        takeOffsetOff(rider);
}

/// "7 Vidal, Oriol: 0:05:00 (01:28:45)"
QString named(const Rider& rider)
{
    const QString start = QString("%1 %2: %3").arg(rider.dorsal).arg(common::shownName(rider), rider.difTemps);
    const auto time = timeOfText(rider.temps);
    return time ? start + " (" + time->text() + u')' : start;
}

}

CategoryOffsets::CategoryOffsets(platform::Transaction& riders, bool startByCategory)
    : riders_(riders)
{
    if (startByCategory && countRows(riders.database(), tables::riders, {"difTemps GLOB '*[1-9]*'", {}}) > 0)
        before_ = ridersNow(riders);
}

QString CategoryOffsets::follow()
{
    if (before_.empty())
        return {};
    const auto earlier = [this](const Rider& rider) {
        const auto found = std::ranges::lower_bound(before_, rider.id, {}, &Rider::id);
        return found != before_.end() && found->id == rider.id ? &*found : nullptr;
    };
    std::vector<Rider> settled, newcomers;
    for (const Rider& rider : ridersNow(riders_)) {
        const Rider* const was = earlier(rider);
        (was && was->categoria == rider.categoria ? settled : newcomers).push_back(rider);
    }
    if (newcomers.empty())
        return {};
    const auto offsets = commonOffsets(settled), earlierOffsets = commonOffsets(before_);
    std::vector<Rider> after = newcomers;
    QStringList started, others;
    for (Rider& rider : after) {
        const auto common = offsets.find(rider.categoria);
        if (common == offsets.end() || offsetOf(rider) == common->second)
            continue;
        const Rider* const was = earlier(rider);
        if (hasOwnOffset(rider, was, earlierOffsets)) {
            if (was)
                others.append(QString::number(rider.dorsal));
            continue;
        }
        startWithCategory(rider, common->second, settled);
        if (was)
            started.append(named(rider));
    }
    changeRows(riders_, tables::riders, newcomers, after,
        columnsNamed<Rider>({"difTemps", "temps", "tempsTotal", "tempsArribada"}));
    QStringList remarks;
    if (!started.isEmpty())
        remarks.append(text::offsetOfNewCategory.with(started.join("; ")));
    if (!others.isEmpty())
        remarks.append(text::otherOffsetThanCategory.with(others.join(", ")));
    return remarks.join(u'\n');
}

}
