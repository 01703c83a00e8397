#include "timetrial/timing/chip_times.h"

#include "common/stored_names.h"
#include "racedata/entries/same_club.h"
#include "timetrial/texts.h"

#include <algorithm>

namespace timetrial {

ChipTimes::ChipTimes(Trial& trial, Timekeeper& timekeeper, bool onlyBibs)
    : trial_(trial)
    , timekeeper_(timekeeper)
    , onlyBibs_(onlyBibs)
{
}

ChipTimes::Result ChipTimes::take(const std::vector<capture::ChipRead>& reads)
{
    Result result;
    std::vector<CapturedTime> overdue;
    std::optional<int> previous = previous_;
    if (at_ != trial_.at())
        previous = timekeeper_.arrivals().empty() ? std::nullopt
                                                  : std::optional(timekeeper_.arrivals().back().dorsalEntrada);
    for (const capture::ChipRead& read : reads) {
        if (read.isTimeOfDay && !timekeeper_.clock().runs())
            break;
        ++result.count;
        const auto time = read.time && read.isTimeOfDay ? timekeeper_.clock().readingAt(*read.time) : read.time;
        if (!time) {
            result.unreadable.append(read.xip);
            continue;
        }
        if (time->isNegative()) {
            ++result.beforeStart;
            continue;
        }
        const CapturedTime captured{dorsalOf(read), *time};
        const bool isRepeated = captured.dorsal > 0 && captured.dorsal == previous;
        previous = captured.dorsal;
        if (isKnown(captured)) {
            if (!onlyBibs_ && lacksTime(captured.dorsal))
                overdue.push_back(captured);
        } else if (!isRepeated) {
            result.times.push_back(captured);
        }
    }
    give(result, std::move(overdue));
    at_ = trial_.at();
    previous_ = previous;
    return result;
}

void ChipTimes::give(Result& result, std::vector<CapturedTime> overdue)
{
    timekeeper_.listTimes(result.times, !onlyBibs_);
    const Taken taken = timekeeper_.give(overdue);
    result.remark = taken.remark;
    if (!taken.unknown.isEmpty())
        result.remark = (text::timeOfUnknownBibStays.with(taken.unknown.join(", ")) + u' ' + taken.remark).trimmed();
    if (onlyBibs_)
        return;
    overdue.insert(overdue.end(), result.times.begin(), result.times.end());
    for (const CapturedTime& captured : overdue)
        if (const Row starter = trial_.starting(captured.dorsal))
            result.starters.push_back(starter);
    if (std::ranges::count(overdue, timekeeper_.dorsal(), &CapturedTime::dorsal) > 0)
        timekeeper_.awaitDorsal(0);
}

int ChipTimes::dorsalOf(const capture::ChipRead& read) const
{
    if (read.transponder.isEmpty())
        return read.dorsal;
    // The chip is that of a rider; in a trial of teams the bib is that of his team.
    const auto bib = [this](const platform::Row& rider) {
        if (!trial_.isOfTeams())
            return rider.number("dorsal");
        const auto team = std::ranges::find_if(
            trial_.starters(), [&](const Starter& each) { return racedata::sameClub(each.club, rider.text("club")); });
        return team == trial_.starters().end() ? 0 : team->dorsal;
    };
    const QString carrier
        = "SELECT dorsal,club FROM " + tables::riders + " WHERE nTransponder = ? COLLATE BINARY ORDER BY id";
    return trial_.race().database().readOne(carrier, {read.transponder}, bib).value_or(0);
}

/// The program may have ended, or the database been locked, between the list and the rider.
bool ChipTimes::lacksTime(int dorsal) const
{
    const Row starter = trial_.starting(dorsal);
    return starter && !starter->arrival(trial_.at());
}

bool ChipTimes::isKnown(const CapturedTime& time) const
{
    const QString text = trial_.cut(time.time).textWithThousandths();
    return std::ranges::any_of(timekeeper_.arrivals(), [&](const RegistreArribada& arrival) {
        return arrival.tempsEntrada == text && (time.dorsal == 0 || arrival.dorsalEntrada == time.dorsal);
    });
}

}
