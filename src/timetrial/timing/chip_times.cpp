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
    std::vector<Crossed> crossed;
    // The program may have ended, or the database been locked, between the list and the rider.
    std::vector<CapturedTime> overdue;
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
        const auto time
            = starter ? racedata::elapsed(starter->start(trial_.serieActual()), trial_.cut(*reading)) : std::nullopt;
        const Meaning meaning = starter ? meaningOf(*starter, time, own) : Meaning::other;
        if (meaning == Meaning::finish) {
            own = time;
            std::erase_if(overdue, [&](const CapturedTime& each) { return each.dorsal == captured.dorsal; });
        }
        const bool isListed = isKnown(captured);
        if (isListed && meaning == Meaning::finish)
            overdue.push_back(captured);
        else if (!isListed && (meaning == Meaning::finish || !isRepeated))
            crossed.push_back({captured, meaning});
    }
    give(result, crossed, overdue);
    at_ = trial_.at();
    previous_ = previous;
    return result;
}

ChipTimes::Meaning ChipTimes::meaningOf(
    const Starter& starter, std::optional<RaceTime> time, std::optional<RaceTime> own) const
{
    const bool isAtFinish = trial_.puntControl() == 0;
    const bool mayLeave = isAtFinish && time && starter.start(trial_.serieActual());
    const Crossing crossing = mayLeave ? crossingAfter(trial_, starter, *time) : Crossing::finish;
    if (crossing == Crossing::departure)
        return Meaning::passing;
    if (isAtFinish && starter.retirat == racedata::Status::withdrawn)
        return Meaning::withdrawn;
    const auto mayGiveWay = [&](RaceTime sinceStart) {
        const Crossing meant = crossingAfter(trial_, starter, sinceStart);
        return meant == Crossing::departure || meant == Crossing::unclear;
    };
    if (own && !(time && mayGiveWay(*own) && !mayGiveWay(*time))) {
        const bool isWithTeam = trial_.isOfTeams() && time && *time - *own < RaceTime::ofSeconds(60);
        return isWithTeam ? Meaning::passing : Meaning::again;
    }
    if (crossing == Crossing::tooEarly)
        return Meaning::tooEarly;
    return time ? Meaning::finish : Meaning::other;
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

void ChipTimes::give(Result& result, const std::vector<Crossed>& crossed, const std::vector<CapturedTime>& overdue)
{
    noteEarly(crossed);
    std::vector<CapturedTime> given = overdue;
    for (const auto& [captured, meaning] : crossed) {
        const bool isForRider = !onlyBibs_ && (meaning == Meaning::finish || meaning == Meaning::other);
        timekeeper_.listTimes({&captured, 1}, isForRider);
        result.times.push_back(captured);
        if (isForRider)
            given.push_back(captured);
    }
    const Taken taken = timekeeper_.give(overdue);

    QStringList remarks;
    if (!taken.unknown.isEmpty())
        remarks.append(text::timeOfUnknownBibStays.with(taken.unknown.join(", ")));
    for (const Crossed& each : crossed)
        if (const platform::Text* remark = remarkOn(each))
            remarks.append(remark->with(each.captured.dorsal, trial_.shown(each.captured.time)));
    if (!taken.remark.isEmpty())
        remarks.append(taken.remark);
    result.remark = remarks.join(u' ');

    for (const CapturedTime& captured : given)
        if (const Row starter = trial_.starting(captured.dorsal))
            result.starters.push_back(starter);
    if (std::ranges::count(given, timekeeper_.dorsal(), &CapturedTime::dorsal) > 0)
        timekeeper_.awaitDorsal(0);
}

const platform::Text* ChipTimes::remarkOn(const Crossed& crossed) const
{
    if (crossed.meaning == Meaning::again)
        return &text::crossedAgain;
    if (crossed.meaning == Meaning::withdrawn)
        return &text::withdrawnHasCrossed;
    const Row starter = trial_.starting(crossed.captured.dorsal);
    if (crossed.meaning != Meaning::tooEarly || !starter || starter->time(trial_.at()))
        return nullptr; // he may have come back with the same reads
    const auto isBehind = [&](const std::pair<const int, RaceTime>& departure) {
        const RaceTime gap = trial_.cut(crossed.captured.time) - departure.second;
        return gap > RaceTime() && gap < RaceTime::ofSeconds(60);
    };
    return std::ranges::any_of(starter->departures, isBehind) ? nullptr : &text::crossedTooEarly;
}

void ChipTimes::noteEarly(const std::vector<Crossed>& crossed)
{
    std::map<int, RaceTime> early; // the first of each bib
    for (const auto& [captured, meaning] : crossed)
        if (meaning == Meaning::tooEarly)
            early.emplace(captured.dorsal, trial_.cut(captured.time));
    if (early.empty())
        return;
    trial_.change([&](Starters& starters, platform::Transaction&) {
        for (const auto& [dorsal, time] : early)
            for (Starter* starter : trial_.carrying(starters, dorsal)) {
                RaceTime& departure = starter->departures[trial_.serieActual()];
                if (!isKnown({dorsal, departure})) // else he has crossed even earlier
                    departure = time;
            }
    });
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
