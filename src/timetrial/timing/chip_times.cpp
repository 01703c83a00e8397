#include "timetrial/timing/chip_times.h"

#include "common/stored_names.h"

#include <algorithm>

namespace timetrial {

ChipTimes::ChipTimes(Trial& trial, Timekeeper& timekeeper, bool onlyBibs)
    : trial_(trial)
    , timekeeper_(timekeeper)
    , onlyBibs_(onlyBibs)
{
    if (!timekeeper.arrivals().empty())
        previous_ = timekeeper.arrivals().back().dorsalEntrada;
}

ChipTimes::Result ChipTimes::take(const std::vector<capture::ChipRead>& reads)
{
    Result result;
    auto previous = previous_;
    for (const capture::ChipRead& read : reads) {
        if (read.isTimeOfDay && !timekeeper_.clock().runs())
            break;
        ++result.count;
        const auto time = read.time && read.isTimeOfDay ? timekeeper_.clock().readingAt(*read.time) : read.time;
        if (!time || time->isNegative()) {
            ++result.left;
            continue;
        }
        const int dorsal = dorsalOf(read);
        const bool isRepeated = dorsal > 0 && dorsal == previous;
        previous = dorsal;
        if (const CapturedTime captured{dorsal, *time}; !isRepeated && !isKnown(captured))
            result.times.push_back(captured);
    }
    if (!result.times.empty()) {
        const int awaited = timekeeper_.dorsal();
        if (onlyBibs_)
            timekeeper_.listTimes(result.times);
        else
            result.last = timekeeper_.registraTemps(result.times);
        if (std::ranges::count(result.times, awaited, &CapturedTime::dorsal) == 0)
            timekeeper_.awaitDorsal(awaited);
    }
    previous_ = previous;
    return result;
}

int ChipTimes::dorsalOf(const capture::ChipRead& read) const
{
    if (read.transponder.isEmpty())
        return read.dorsal;
    return trial_.race().database().number(
        "SELECT dorsal FROM " + tables::riders + " WHERE nTransponder = ? COLLATE BINARY ORDER BY id",
        {read.transponder});
}

bool ChipTimes::isKnown(const CapturedTime& time) const
{
    const QString text = trial_.cut(time.time).textWithThousandths();
    return std::ranges::any_of(timekeeper_.arrivals(), [&](const RegistreArribada& arrival) {
        return arrival.tempsEntrada == text && (time.dorsal == 0 || arrival.dorsalEntrada == time.dorsal);
    });
}

}
