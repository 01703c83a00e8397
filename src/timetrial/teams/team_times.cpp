#include "timetrial/teams/team_times.h"

#include "common/stored_names.h"
#include "racedata/clubs/same_club.h"
#include "racedata/ranking/resets.h"
#include "racedata/timing/timed_results.h"

#include <algorithm>

namespace timetrial {

using common::RaceTime;
using racedata::Starter;
using racedata::TeamTime;
using racedata::teamTimeOf;

namespace {

RaceTime startOf(const Starter& starter)
{
    return starter.start(0).value_or(RaceTime());
}

/// The riders may have been left without the fraction of a time.
bool isStoredAs(RaceTime stored, RaceTime time)
{
    return stored == time.cutTo(hundredths) || stored == time.cutTo(1000);
}

/// What counts for a rider who was dropped: no less than his team has, and no more than the longest delay.
RaceTime counted(RaceTime own, RaceTime team, std::optional<RaceTime> longestDelay)
{
    const RaceTime time = std::max(own, team);
    return longestDelay ? std::min(time, team + *longestDelay) : time;
}

/// What a rider who was dropped has ridden himself. He keeps it as his arrival while another time counts for him.
/// While his team has no time he keeps when he came in: its start may be put right before it has one again. Nothing for
/// those who came in with their team.
std::optional<RaceTime> ownTimeOf(
    const Starter& rider, std::optional<RaceTime> team, std::optional<RaceTime> longestDelay)
{
    const auto stored = rider.time({});
    const auto own = riddenHimself(rider);
    if (own && (!stored || (team && isStoredAs(*stored, counted(*own, team->cutTo(hundredths), longestDelay)))))
        return own;
    return stored && team && isStoredAs(*stored, *team) ? std::nullopt : stored;
}

/// From when that counts: the team's start, or midnight for who has no time.
RaceTime beginOfOwnTime(const Starter& rider, const Starter& team)
{
    return rider.time({}) ? startOf(team) : RaceTime();
}

}

bool ridesFor(const Starter& rider, const QString& club)
{
    return racedata::sameClub(rider.club, club) && rider.retirat != racedata::Status::withdrawn;
}

std::optional<RaceTime> delayCounted(const common::RegistreCursa& record)
{
    return teamTimeOf(record) == TeamTime::withLongestDelay
        ? std::optional(RaceTime::ofSeconds(60LL * record.retardMaximCRE))
        : std::nullopt;
}

std::optional<RaceTime> riddenHimself(const Starter& rider)
{
    const auto arrival = rider.arrival({});
    return arrival ? std::optional(*arrival - startOf(rider)) : std::nullopt;
}

void giveTime(Starter& rider, RaceTime time, std::optional<RaceTime> own)
{
    rider.setTime({}, time);
    rider.setTotal(time);
    rider.setArrival({}, own && own != time ? std::optional(startOf(rider) + *own) : std::nullopt);
}

QStringList giveTeamTime(
    platform::Transaction& transaction, const common::RegistreCursa& record, const Starter& former, const Starter& team)
{
    const auto formerTime = former.time({});
    const RaceTime teamTime = team.time({})->cutTo(hundredths);
    const auto longestDelay = delayCounted(record);
    QStringList changed;
    const racedata::Starters before = racedata::readStarters(transaction, tables::riders);
    racedata::Starters riders = before;
    for (Starter& rider : riders) {
        const auto stored = rider.time({});
        const auto ownTime = ownTimeOf(rider, formerTime, longestDelay);
        if (!ridesFor(rider, team.club) || (stored && !formerTime))
            continue;
        rider.retirat = racedata::Status::arrived;
        if (teamTimeOf(record) == TeamTime::onlyForTheTeam)
            continue;
        RaceTime time = teamTime;
        std::optional<RaceTime> own;
        if (ownTime) {
            own = *ownTime + beginOfOwnTime(rider, former) - startOf(team);
            // An official may have put him beyond the longest delay. While his team has no time, or one past his,
            // nothing tells.
            const bool isToldByHisTime = stored && *ownTime >= *formerTime;
            const bool isCapped = longestDelay
                && (isToldByHisTime ? *stored <= *formerTime + *longestDelay : *longestDelay > RaceTime());
            time = counted(*own, teamTime, isCapped ? longestDelay : std::nullopt);
            if (time != stored)
                changed.append(QString::number(rider.dorsal));
        }
        giveTime(rider, time, own);
    }
    racedata::storeStarters(transaction, tables::riders, before, riders);
    return changed;
}

void countOwnTimesAgain(platform::Transaction& transaction, const common::RegistreCursa& former,
    const common::RegistreCursa& record, const racedata::Starters& teams)
{
    if (teamTimeOf(record) == TeamTime::onlyForTheTeam)
        return;
    const racedata::Starters before = racedata::readStarters(transaction, tables::riders);
    racedata::Starters riders = before;
    for (Starter& rider : riders)
        for (const Starter& team : teams) {
            const auto teamTime = team.time({});
            if (!teamTime || !ridesFor(rider, team.club))
                continue;
            const auto own = ownTimeOf(rider, teamTime, delayCounted(former));
            if (own && *own > *teamTime)
                giveTime(rider, counted(*own, teamTime->cutTo(hundredths), delayCounted(record)), own);
        }
    racedata::storeStarters(transaction, tables::riders, before, riders);
}

void takeTeamTime(platform::Transaction& transaction, const common::RegistreCursa& record, const Starter& former)
{
    const racedata::Starters before = racedata::readStarters(transaction, tables::riders);
    racedata::Starters riders = before;
    for (Starter& rider : riders)
        if (ridesFor(rider, former.club)) {
            const auto own = ownTimeOf(rider, former.time({}), delayCounted(record));
            rider.setArrival(
                {}, own ? std::optional(startOf(rider) + beginOfOwnTime(rider, former) + *own) : std::nullopt);
        }
    racedata::storeStarters(transaction, tables::riders, before, riders);
    racedata::esborraTemps(transaction, tables::riders, former.club);
    const racedata::Starters cleared = racedata::readStarters(transaction, tables::riders);
    racedata::Starters inOrder = cleared;
    for (size_t i = 0; i < inOrder.size(); ++i)
        inOrder[i].orden = before[i].orden;
    racedata::storeStarters(transaction, tables::riders, cleared, inOrder);
}

}
