#include "mtb/passes/misread_chips.h"

#include "capture/texts.h"
#include "mtb/texts.h"

#include <algorithm>

namespace mtb {

using capture::ChipCoding;
using capture::ChipRead;
using common::RaceTime;

namespace {

/// Since shortly before the start, while the race has not lasted that long.
bool isHourOfDay(const common::RaceClock& clock, RaceTime time)
{
    constexpr RaceTime hour = RaceTime::ofSeconds(3600), aMoment = RaceTime::ofSeconds(300);
    const RaceTime now = clock.timeOfDay();
    const RaceTime start = clock.isRunning() ? clock.started()->zeroHour() : now;
    return time >= start - hour && time <= now + aMoment && time >= clock.reading().value_or(RaceTime()) + hour;
}

/// Else somebody has a spare chip, and the others would be nobody's.
bool mostHaveTransponders(const std::vector<Rider>& riders)
{
    const auto without = std::ranges::count_if(riders, [](const Rider& rider) { return rider.nTransponder.isEmpty(); });
    return 2 * size_t(without) < riders.size();
}

}

std::optional<MisreadChips> misreadChips(
    const LapRace& race, std::span<const ChipRead> reads, capture::System system, const capture::ReadingRules& rules)
{
    const capture::TimingSystem& timing = capture::timingSystem(system);
    if (!timing.hasCodings())
        return {};
    MisreadChips misread{rules, {}, {}};
    if (rules.coding != ChipCoding::none && mostHaveTransponders(race.field().riders())) {
        const auto bibOf = [&](const ChipRead& read) { return race.field().bibOfChip(capture::chipIn(read.xip)); };
        const auto ofAnother = std::ranges::find_if(
            reads, [&](const ChipRead& read) { return bibOf(read) > 0 && bibOf(read) != read.dorsal; });
        if (ofAnother != reads.end()) {
            misread.meant.coding = ChipCoding::none;
            misread.options << text::senseCodificacio;
            misread.signs << text::codeIsTransponder.with(
                capture::chipIn(ofAnother->xip), bibOf(*ofAnother), ofAnother->dorsal);
        }
    }
    if (rules.isRaceTime && timing.isExport()) {
        const auto ofDay = std::ranges::find_if(
            reads, [&](const ChipRead& read) { return read.time && isHourOfDay(race.clock(), *read.time); });
        if (ofDay != reads.end()) {
            misread.meant.isRaceTime = false;
            misread.options << text::clockTimes;
            misread.signs << text::readIsHourOfDay.with(ofDay->time->text());
        }
    }
    return misread.signs.isEmpty() ? std::nullopt : std::optional(misread);
}

}
