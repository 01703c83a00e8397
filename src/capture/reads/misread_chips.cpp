#include "capture/reads/misread_chips.h"

#include "capture/texts.h"

#include <algorithm>

namespace capture {

using common::RaceTime;
using racedata::Rider;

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

/// Nobody where the bib that was read is that of a carrier.
const Rider* otherCarrier(const std::vector<Rider>& riders, const ChipRead& read)
{
    const QString code = chipIn(read.xip);
    const Rider* other = nullptr;
    for (const Rider& rider : riders)
        if (rider.dorsal > 0 && !code.isEmpty() && rider.nTransponder == code) {
            if (rider.dorsal == read.dorsal)
                return nullptr;
            other = &rider;
        }
    return other;
}

}

std::optional<MisreadChips> misreadChips(std::span<const ChipRead> reads, const Connection& connection,
    const std::vector<Rider>& riders, const common::RaceClock& clock)
{
    const TimingSystem& system = timingSystem(connection.system);
    if (connection.areRulesSure)
        return {};
    ReadingRules meant = connection.rules;
    QStringList signs, options;
    if (system.hasCodings() && meant.coding != ChipCoding::none && mostHaveTransponders(riders))
        for (const ChipRead& read : reads)
            if (const Rider* carrier = otherCarrier(riders, read)) {
                meant.coding = ChipCoding::none;
                options << text::senseCodificacio;
                signs << text::codeIsTransponder.with(chipIn(read.xip), carrier->dorsal, read.dorsal);
                break;
            }
    // At the start it only matters who has come, but what is chosen for CRONOTEC holds at both lines.
    if (system.isExport() && (system.hasCodings() || connection.line == CourseLine::finish)) {
        const auto ofDay = std::ranges::find_if(reads,
            [&](const ChipRead& read) { return !read.isTimeOfDay && read.time && isHourOfDay(clock, *read.time); });
        if (ofDay != reads.end()) {
            signs << text::readIsHourOfDay.with(ofDay->time->text());
            if (!system.hasCodings())
                return MisreadChips{{}, signs.join(u'\n') + "\n\n" + text::exportNeedsRaceTimes};
            meant.isRaceTime = false;
            options << text::clockTimes;
        }
    }
    if (signs.isEmpty())
        return {};
    return MisreadChips{meant, signs.join(u'\n') + "\n\n" + text::readsAreMeantOtherwise.with(options.join("», «"))};
}

}
