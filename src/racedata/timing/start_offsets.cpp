#include "racedata/timing/start_offsets.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "racedata/conditions.h"
#include "racedata/entries/registration.h"
#include "racedata/kind_rules.h"
#include "racedata/texts.h"

#include <algorithm>

namespace racedata {

using common::RaceTime;

namespace {

constexpr RaceTime tenHours(10 * 3600 * 1000LL);

RaceTime secondsOf(int seconds)
{
    return RaceTime(seconds * 1000LL);
}

/// One digit for the hours.
QString offsetText(RaceTime offset)
{
    if (offset >= tenHours)
        throw platform::Failure(text::startOffsetTooLong);
    return offset.text().right(7);
}

void posarOrdre(std::vector<Rider>& riders, const StartOffsets& offsets)
{
    const int count = int(riders.size());
    for (int i = 0; i < count; ++i) {
        using Numbers = StartOffsets::Numbers;
        const int place = offsets.numbers == Numbers::downwards ? count - i : i + 1;
        riders[size_t(i)].orden = offsets.numbers == Numbers::none ? 0 : offsets.number + place;
    }
}

/// The clock of a time trial has worked out his time from his own start.
bool isTimedFromStart(const Rider& rider)
{
    return !rider.tempsSortida.isEmpty() && !rider.tempsArribada.isEmpty();
}

}

bool haveOffsets(const platform::Database& event)
{
    return countRows(event, tables::riders, {"difTemps GLOB '*[1-9]*'", {}}) > 0;
}

QString offsetsOf(std::span<const Rider> riders)
{
    if (riders.empty())
        return {};
    const auto [first, last] = std::ranges::minmax(riders, {}, offsetOf<Rider>);
    const QString from = offsetText(offsetOf(first)), to = offsetText(offsetOf(last));
    return from == to ? from : from + " – " + to;
}

QString offsetsByCategory(std::span<const Rider> riders)
{
    const CategoryStarts starts(riders);
    std::map<QString, std::vector<Rider>> categories;
    for (const Rider& rider : riders)
        categories[rider.categoria].push_back(rider);
    QStringList words;
    for (const auto& [category, its] : categories) {
        const auto common = starts.commonOffset(category);
        words.append(category + u' ' + (common ? offsetText(*common) : offsetsOf(its)));
    }
    return words.join("; ");
}

std::span<const Rider> posarTempsSortida(std::vector<Rider>& riders, const StartOffsets& offsets)
{
    const auto isFirst = [&](const Rider& rider) { return !offsets.fromId || rider.id == offsets.fromId; };
    const auto first = std::find_if(riders.begin(), riders.end(), isFirst);
    const bool sameForAll = offsets.kind == StartOffsets::Kind::sameForAll;
    const RaceTime interval = secondsOf(offsets.interval);
    RaceTime next = sameForAll || first != riders.begin() ? interval : offsets.first;
    if (!sameForAll && first != riders.begin())
        next = next + offsetOf(*std::prev(first));
    if (offsets.fromId)
        next = next + secondsOf(offsets.skip * 60);
    for (auto rider = first; rider != riders.end(); ++rider) {
        rider->difTemps = offsetText(next);
        if (!sameForAll)
            next = next + interval;
    }
    if (!sameForAll)
        posarOrdre(riders, offsets);
    return {first, riders.end()};
}

void takeOffsetOff(Rider& rider)
{
    const auto time = timeOfText(rider.temps, rider.centesimes);
    const auto crossed = crossingOf(rider);
    if (!time || !crossed || isTimedFromStart(rider))
        return;
    const RaceTime ridden = *crossed - offsetOf(rider);
    if (ridden.isNegative() || ridden.seconds() == time->seconds())
        return;
    rider.tempsArribada = crossed->textWithThousandths();
    rider.temps = ridden.text();
    if (const auto total = timeOfText(rider.tempsTotal))
        rider.tempsTotal = (*total + ridden - *time).text();
}

void restaDifTemps(std::vector<Rider>& riders)
{
    for (Rider& rider : riders)
        takeOffsetOff(rider);
}

std::vector<int> withOffsetLeft(const std::vector<Rider>& riders)
{
    std::vector<Rider> after = riders;
    restaDifTemps(after);
    std::vector<int> dorsals;
    for (size_t i = 0; i < riders.size(); ++i)
        if (after[i].temps != riders[i].temps)
            dorsals.push_back(riders[i].dorsal);
    std::ranges::sort(dorsals);
    return dorsals;
}

void takeFromFirstLeg(std::vector<Rider>& riders, const EntryRules& event, const Columns<Rider>& columns)
{
    if (!rules::isRelay.holdsFor(event.kind))
        return;
    // Races that are not timed together may have teams with the same bib. Then somebody else rides the same leg.
    std::set<std::pair<int, QString>> legs;
    std::set<int> shared;
    for (const Rider& rider : riders)
        if (!event.areRacesTimedTogether && !rider.copa.isEmpty() && !legs.insert({rider.dorsal, rider.copa}).second)
            shared.insert(rider.dorsal);
    const auto teamOf = [&](const Rider& rider) {
        return std::pair(rider.dorsal, shared.contains(rider.dorsal) ? event.raceOf(rider) : nullptr);
    };
    const std::vector<Rider> before = riders;
    std::map<std::pair<int, const EventRace*>, const Rider*> firstLegs;
    for (const Rider& rider : before)
        if (rider.dorsal > 0 && !rider.copa.isEmpty())
            if (const Rider*& first = firstLegs[teamOf(rider)]; !first || rider.copa < first->copa)
                first = &rider;
    for (Rider& rider : riders)
        if (const auto first = firstLegs.find(teamOf(rider)); first != firstLegs.end())
            for (const auto* column : columns)
                std::visit([&](auto member) { rider.*member = first->second->*member; }, column->member);
}

CategoryStarts::CategoryStarts(std::span<const Rider> riders)
{
    std::map<QString, std::map<RaceTime, int>> categories;
    for (const Rider& rider : riders) {
        ++categories[rider.categoria][offsetOf(rider)];
        ++sizes_[rider.categoria];
    }
    for (const auto& [category, starts] : categories)
        for (const auto& [offset, started] : starts) {
            const bool isCommon = started > 1 && 2 * started > sizes_[category];
            if (isCommon)
                common_[category] = offset;
            if (isCommon || (sizes_[category] == 1 && offset != RaceTime()))
                offsets_.insert(offset);
        }
}

std::optional<RaceTime> CategoryStarts::commonOffset(const QString& category) const
{
    const auto found = common_.find(category);
    return found == common_.end() ? std::nullopt : std::optional(found->second);
}

std::optional<RaceTime> CategoryStarts::likelyOffset(const QString& category) const
{
    const auto size = sizes_.find(category);
    const bool hasMany = size != sizes_.end() && size->second > 2;
    if (common_.contains(category) || hasMany || common_.empty() || areApart())
        return commonOffset(category);
    return common_.begin()->second;
}

bool CategoryStarts::isUnlikely(const Rider& rider) const
{
    if (const auto likely = likelyOffset(rider.categoria))
        return *likely != offsetOf(rider);
    // Alone, and with the gun, though nobody else starts with it.
    const auto size = sizes_.find(rider.categoria);
    return offsetOf(rider) == RaceTime() && size != sizes_.end() && size->second <= 2 && !common_.empty()
        && !offsets_.contains(RaceTime());
}

std::vector<int> withOtherOffset(const std::vector<Rider>& riders, const CategoryStarts& race)
{
    std::vector<int> dorsals;
    for (const Rider& rider : riders)
        if (race.isUnlikely(rider))
            dorsals.push_back(rider.dorsal);
    std::ranges::sort(dorsals);
    return dorsals;
}

}
