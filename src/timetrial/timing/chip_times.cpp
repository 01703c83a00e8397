#include "timetrial/timing/chip_times.h"

#include "common/stored_names.h"
#include "racedata/clubs/same_club.h"
#include "riders/texts.h"
#include "timetrial/texts.h"
#include "timetrial/timing/crossings.h"

#include <algorithm>
#include <map>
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
    std::vector<CapturedTime> offered = timesOf(reads, result);
    // A bib that the system names itself does not follow the chips of the rider list.
    const bool areOfChips
        = std::ranges::any_of(reads, [](const capture::ChipRead& read) { return !read.transponder.isEmpty(); });
    const QString ofOthers = areOfChips && !onlyBibs_ ? settleWithOthers(offered) : QString();
    std::vector<CapturedTime> counting;
    CapturedTime previous = at_ == trial_.at() ? previous_ : lastInList();
    for (const CapturedTime& read : offered) {
        const CapturedTime time{read.dorsal, trial_.cut(read.time)};
        const bool isSame = isSameCrossing(std::exchange(previous, time), time);
        const bool isNew = !isListed(time);
        if (isNew && isSame)
            continue;
        if (isNew)
            result.times.push_back(read);
        if (!isCounted(time))
            counting.push_back(time);
    }
    // The riders come first: what is only listed would not count before it is read again.
    const Taken taken = onlyBibs_ ? Taken() : timekeeper_.giveReads(counting);
    timekeeper_.listTimes(result.times, CapturedList::For::theListAlone);
    timekeeper_.give();
    at_ = trial_.at();
    previous_ = previous;
    if (!onlyBibs_)
        tell(result, counting, taken);
    result.remark = oneRemark({ofOthers, result.remark});
    return result;
}

std::vector<CapturedTime> ChipTimes::timesOf(const std::vector<capture::ChipRead>& reads, Result& result) const
{
    std::vector<CapturedTime> times;
    for (const capture::ChipRead& read : reads) {
        if (read.isTimeOfDay && !timekeeper_.clock().runs())
            break;
        ++result.count;
        if (const auto reading = readingOf(read, result))
            times.push_back({dorsalOf(read), *reading});
    }
    return times;
}

QString ChipTimes::settleWithOthers(std::vector<CapturedTime>& offered)
{
    std::vector<ReadOfAnother> ofOthers = takenForOthers(offered);
    if (!ofOthers.empty() && racedata::keepsItsReads(trial_.at().serie, trial_.starters())) {
        leaveOut(offered, ofOthers);
        return text::firstRunKeepsItsReads;
    }
    std::erase_if(ofOthers, [this](const ReadOfAnother& read) { return wasHandedOn(read.now); });
    return ofOthers.empty() ? QString() : timekeeper_.giveToOthers(ofOthers);
}

std::vector<ReadOfAnother> ChipTimes::takenForOthers(const std::vector<CapturedTime>& offered)
{
    for (const CapturedTime& read : offered)
        own_.insert({read.dorsal, trial_.cut(read.time)});
    std::vector<ReadOfAnother> ofOthers;
    for (const CapturedTime& read : offered) {
        const CapturedTime now{read.dorsal, trial_.cut(read.time)};
        const Row starter = trial_.starting(now.dorsal);
        if (now.dorsal == 0 || (starter && starter->hasRead(trial_.at(), now.time)))
            continue;
        for (const Starter& before : trial_.starters())
            if (before.hasRead(trial_.at(), now.time) && !own_.contains({before.dorsal, now.time}))
                ofOthers.push_back({before.dorsal, now});
    }
    return ofOthers;
}

void ChipTimes::leaveOut(std::vector<CapturedTime>& offered, const std::vector<ReadOfAnother>& ofOthers) const
{
    std::map<int, RaceTime> leftOut; // the last one by bib: only the first read of a crossing is known
    std::erase_if(offered, [&](const CapturedTime& read) {
        const CapturedTime now{read.dorsal, trial_.cut(read.time)};
        const auto last = leftOut.find(now.dorsal);
        const bool isLeftOut = (last != leftOut.end() && isStillThere(last->second, now.time))
            || std::ranges::count(ofOthers, now, &ReadOfAnother::now) > 0;
        if (isLeftOut)
            leftOut[now.dorsal] = now.time;
        return isLeftOut;
    });
}

bool ChipTimes::wasHandedOn(const CapturedTime& now) const
{
    const Row starter = trial_.starting(now.dorsal);
    return !starter || crossingAt(trial_, *starter, trial_.at(), now.time) == Crossing::beforeStart;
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
    result.remark = oneRemark(remarks);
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
    const QString carrier
        = "SELECT dorsal,club FROM " + tables::riders + " WHERE nTransponder = ? COLLATE BINARY ORDER BY id";
    const auto bibs = trial_.race().database().read(
        carrier, {read.transponder}, [this](const platform::Row& rider) { return bibOf(rider); });
    std::set<int> starting;
    std::ranges::copy_if(bibs, std::inserter(starting, starting.end()),
        [this](int dorsal) { return trial_.starting(dorsal) != nullptr; });
    // Of several nobody knows who carries it: the official gives the time its bib.
    return starting.size() == 1 ? *starting.begin() : starting.empty() && !bibs.empty() ? bibs.front() : 0;
}

int ChipTimes::bibOf(const platform::Row& rider) const
{
    if (!trial_.isOfTeams())
        return rider.number("dorsal");
    const auto team = std::ranges::find_if(
        trial_.starters(), [&](const Starter& each) { return racedata::sameClub(each.club, rider.text("club")); });
    return team == trial_.starters().end() ? 0 : team->dorsal;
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
    const CapturedList& list = timekeeper_.list();
    return time.dorsal == 0 ? list.has(time.time) : list.capturedFor(time.dorsal, time.time) != nullptr;
}

}
