#include "timetrial/timing/chip_times.h"

#include "common/stored_names.h"
#include "racedata/entries/same_club.h"
#include "timetrial/texts.h"
#include "timetrial/timing/crossings.h"

#include <algorithm>
#include <set>

namespace timetrial {

namespace {

/// A chip is read as long as it is near the line.
bool isStillThere(RaceTime read, RaceTime next)
{
    return read <= next && next - read < RaceTime::ofSeconds(10);
}

}

ChipTimes::ChipTimes(Trial& trial, Timekeeper& timekeeper, bool onlyBibs)
    : trial_(trial)
    , timekeeper_(timekeeper)
    , onlyBibs_(onlyBibs)
{
}

ChipTimes::Result ChipTimes::take(const std::vector<capture::ChipRead>& reads)
{
    Result result;
    std::vector<CapturedTime> counting;
    CapturedTime previous = at_ == trial_.at() ? previous_ : lastInList();
    for (const capture::ChipRead& read : reads) {
        if (read.isTimeOfDay && !timekeeper_.clock().runs())
            break;
        ++result.count;
        const auto reading = readingOf(read, result);
        if (!reading)
            continue;
        const CapturedTime time{dorsalOf(read), trial_.cut(*reading)};
        const bool isSame = isSameCrossing(std::exchange(previous, time), time);
        const bool isNew = !isListed(time);
        if (isNew && !isSame)
            result.times.push_back({time.dorsal, *reading});
        if (!(isNew && isSame) && !isCounted(time))
            counting.push_back(time);
    }
    // The riders come first: what is only listed would not count before it is read again.
    const Taken taken = onlyBibs_ ? Taken() : timekeeper_.giveReads(counting);
    timekeeper_.listTimes(result.times, false);
    timekeeper_.give();
    at_ = trial_.at();
    previous_ = previous;
    if (!onlyBibs_)
        tell(result, counting, taken);
    return result;
}

void ChipTimes::tell(Result& result, const std::vector<CapturedTime>& counting, const Taken& taken)
{
    QStringList remarks;
    if (!taken.unknown.isEmpty())
        remarks.append(text::timeOfUnknownBibStays.with(taken.unknown.join(", ")));
    for (const auto& [dorsal, time] : counting)
        if (const Row starter = trial_.starting(dorsal)) {
            if (starter->arrival(trial_.at()) == time)
                result.starters.push_back(starter);
            else if (const platform::Text* remark = remarkOn(*starter, time))
                remarks.append(remark->with(dorsal, trial_.shown(time)));
        }
    remarks.append(taken.remark);
    const bool needsKilometres = trial_.puntControl() == 0 && !trial_.track() && !trial_.isDownhill();
    if (needsKilometres && trial_.km() == 0 && !counting.empty() && !std::exchange(hasAskedForKilometres_, true))
        remarks.append(text::chipsNeedKilometres);
    result.remark = remarks.join(u' ').trimmed();
    if (std::ranges::count(result.starters, timekeeper_.dorsal(), &Starter::dorsal) > 0)
        timekeeper_.awaitDorsal(0);
}

bool ChipTimes::isSameCrossing(const CapturedTime& previous, const CapturedTime& time) const
{
    // Of a team each rider has a chip, and the operator may need the time of the fourth.
    return !trial_.isOfTeams() && time.dorsal > 0 && time.dorsal == previous.dorsal
        && isStillThere(previous.time, time.time);
}

CapturedTime ChipTimes::lastInList() const
{
    if (timekeeper_.arrivals().empty())
        return {};
    const racedata::RegistreArribada& last = timekeeper_.arrivals().back();
    const RaceTime time = RaceTime::storedOrZero(last.tempsEntrada);
    const Row starter = trial_.starting(last.dorsalEntrada);
    const bool isKeyed = !onlyBibs_ && starter && !starter->hasRead(trial_.at(), time); // by mistake perhaps
    return isKeyed ? CapturedTime() : CapturedTime{last.dorsalEntrada, time};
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

const platform::Text* ChipTimes::remarkOn(const Starter& starter, RaceTime read) const
{
    const Crossing crossing = crossingAt(trial_, starter, trial_.at(), read);
    const auto isJustBefore = [&](RaceTime other) { return other < read && read - other < RaceTime::ofSeconds(60); };
    if (crossing == Crossing::departure || read < starter.arrival(trial_.at())
        || std::ranges::any_of(starter.chipReads.at(trial_.at()).times, isJustBefore))
        return nullptr;
    if (trial_.puntControl() == 0 && starter.retirat == racedata::Status::withdrawn)
        return &text::withdrawnHasCrossed;
    if (starter.time(trial_.at()))
        return &text::crossedAgain;
    return crossing == Crossing::tooEarly ? &text::crossedTooEarly : nullptr;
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
    const auto bibs = trial_.race().database().read(carrier, {read.transponder}, bib);
    std::set<int> starting;
    std::ranges::copy_if(bibs, std::inserter(starting, starting.end()),
        [this](int dorsal) { return trial_.starting(dorsal) != nullptr; });
    // Of several nobody knows who carries it: the official gives the time its bib.
    return starting.size() == 1 ? *starting.begin() : starting.empty() && !bibs.empty() ? bibs.front() : 0;
}

bool ChipTimes::isCounted(const CapturedTime& time) const
{
    const Row starter = trial_.starting(time.dorsal);
    if (!starter)
        return isListed(time);
    const auto reads = starter->chipReads.find(trial_.at());
    return reads != starter->chipReads.end()
        && std::ranges::any_of(reads->second.times, [&](RaceTime read) { return isStillThere(read, time.time); });
}

bool ChipTimes::isListed(const CapturedTime& time) const
{
    const QString text = time.time.textWithThousandths();
    return std::ranges::any_of(timekeeper_.arrivals(), [&](const RegistreArribada& arrival) {
        return arrival.tempsEntrada == text && (time.dorsal == 0 || arrival.dorsalEntrada == time.dorsal);
    });
}

}
