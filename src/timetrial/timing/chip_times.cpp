#include "timetrial/timing/chip_times.h"

#include "common/stored_names.h"
#include "racedata/entries/same_club.h"
#include "timetrial/texts.h"
#include "timetrial/timing/corrections.h"

#include <algorithm>
#include <map>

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
    // The program may have ended, or the database been locked, between the list and the rider.
    std::vector<CapturedTime> overdue;
    std::vector<CapturedTime> later;
    std::vector<CapturedTime> leaving;
    std::map<int, std::optional<RaceTime>> times; // of each bib, with these reads
    CapturedTime previous = at_ == trial_.at() ? previous_ : lastInList();
    for (const capture::ChipRead& read : reads) {
        if (read.isTimeOfDay && !timekeeper_.clock().runs())
            break;
        ++result.count;
        const auto reading = readingOf(read, result);
        if (!reading)
            continue;
        const CapturedTime captured{dorsalOf(read), *reading};
        // Of a team each rider has a chip, and the operator may need the time of the fourth.
        const bool isRepeated = !trial_.isOfTeams() && captured.dorsal > 0 && captured.dorsal == previous.dorsal
            && captured.time - previous.time < RaceTime::ofSeconds(60);
        previous = captured;
        const Row starter = onlyBibs_ ? nullptr : trial_.starting(captured.dorsal);
        auto& own
            = times.try_emplace(captured.dorsal, starter ? starter->time(trial_.at()) : std::nullopt).first->second;
        const bool hadTime = own.has_value();
        const auto start = starter ? starter->start(trial_.serieActual()) : std::nullopt;
        const auto time = starter ? racedata::elapsed(start, trial_.cut(*reading)) : std::nullopt;
        const bool isAtFinish = trial_.puntControl() == 0;
        const bool leaves = isAtFinish && start && time && isLeaving(trial_, *time);
        const bool hasWithdrawn = isAtFinish && starter && starter->retirat == racedata::Status::withdrawn;
        const bool mayCount = time && !leaves && !hasWithdrawn;
        const bool givesTime = mayCount && (!own || (mayBeDeparture(*own) && !mayBeDeparture(*time)));
        if (givesTime) {
            own = time;
            std::erase_if(overdue, [&](const CapturedTime& each) { return each.dorsal == captured.dorsal; });
        }
        const bool isListed = isKnown(captured);
        if (!givesTime && (isListed || isRepeated))
            continue;
        const bool isLater = !givesTime && (hadTime || hasWithdrawn);
        (isListed ? overdue : leaves ? leaving : isLater ? later : result.times).push_back(captured);
    }
    timekeeper_.listTimes(leaving, false);
    give(result, std::move(overdue), later);
    result.times.insert(result.times.begin(), leaving.begin(), leaving.end());
    at_ = trial_.at();
    previous_ = previous;
    return result;
}

/// How far it is to an intermediate point nobody has typed.
bool ChipTimes::mayBeDeparture(RaceTime sinceStart) const
{
    return trial_.puntControl() == 0 ? isLateDeparture(trial_, sinceStart) : isDeparture(trial_, sinceStart);
}

CapturedTime ChipTimes::lastInList() const
{
    if (timekeeper_.arrivals().empty())
        return {};
    const racedata::RegistreArribada& last = timekeeper_.arrivals().back();
    return {last.dorsalEntrada, RaceTime::storedOrZero(last.tempsEntrada)};
}

std::optional<RaceTime> ChipTimes::readingOf(const capture::ChipRead& read, Result& result) const
{
    const auto time = read.time && read.isTimeOfDay ? timekeeper_.clock().readingAt(*read.time) : read.time;
    if (!time)
        result.unreadable.append(read.xip);
    else if (time->isNegative())
        ++result.beforeStart;
    return time && !time->isNegative() ? time : std::nullopt;
}

void ChipTimes::give(Result& result, std::vector<CapturedTime> overdue, const std::vector<CapturedTime>& later)
{
    timekeeper_.listTimes(result.times, !onlyBibs_);
    timekeeper_.listTimes(later, false);
    const Taken taken = timekeeper_.give(overdue);
    QStringList remarks;
    if (!taken.unknown.isEmpty())
        remarks.append(text::timeOfUnknownBibStays.with(taken.unknown.join(", ")));
    for (const CapturedTime& captured : later) {
        const Row starter = trial_.starting(captured.dorsal);
        const bool hasNoTime = starter && !starter->time(trial_.at());
        const platform::Text& remark = hasNoTime ? text::withdrawnHasCrossed : text::crossedAgain;
        remarks.append(remark.with(captured.dorsal, trial_.shown(captured.time)));
    }
    if (!taken.remark.isEmpty())
        remarks.append(taken.remark);
    result.remark = remarks.join(u' ');
    if (!onlyBibs_)
        overdue.insert(overdue.end(), result.times.begin(), result.times.end());
    result.times.insert(result.times.end(), later.begin(), later.end());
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

bool ChipTimes::isKnown(const CapturedTime& time) const
{
    const QString text = trial_.cut(time.time).textWithThousandths();
    return std::ranges::any_of(timekeeper_.arrivals(), [&](const RegistreArribada& arrival) {
        return arrival.tempsEntrada == text && (time.dorsal == 0 || arrival.dorsalEntrada == time.dorsal);
    });
}

}
