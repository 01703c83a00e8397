#include "track/tournament/round_remarks.h"

#include "common/values/names.h"
#include "platform/text/listed.h"
#include "track/texts.h"

#include <algorithm>

namespace track {

using racedata::Status;

namespace {

/// Everybody rides the first round of a keirin.
std::vector<int> ridersWithoutHeat(const Tournament& tournament)
{
    const Round& round = tournament.round();
    if (!tournament.isKeirin() || round.plan.code.number != 1 || !round.hasRiders())
        return {};
    std::vector<int> left;
    for (const Entrant& rider : tournament.riders())
        if (rider.retirat != Status::withdrawn && std::ranges::count(round.bibs(), rider.dorsal) == 0)
            left.push_back(rider.dorsal);
    return left;
}

/// Whoever is none of them, though he was as fast in the qualifying as the slowest.
std::vector<int> levelWithTheLastOf(const std::vector<int>& riding, const Entrants& riders)
{
    std::optional<common::RaceTime> slowest;
    for (const Entrant& rider : riders)
        if (std::ranges::count(riding, rider.dorsal))
            slowest = std::max(slowest, rider.time());
    std::vector<int> level;
    for (const Entrant& rider : riders)
        if (slowest && rider.time() == slowest && !std::ranges::count(riding, rider.dorsal))
            level.push_back(rider.dorsal);
    return level;
}

/// Where the qualifying has drawn the round, and equal times in it decide who rides, or who rides for the third place.
QString remarkOnEqualTimes(const Tournament& tournament)
{
    const Round& round = tournament.round();
    if (tournament.isKeirin() || tournament.isQualifying() || tournament.state().codiRonda.number != 1
        || round.hasResults())
        return {};
    const QString others = tournament.isPursuit() ? text::correctPursuitTimes.with(text::restartTournament)
                                                  : text::correctFlyingTimes.with(text::entryOfResults);
    if (const auto level = levelWithTheLastOf(round.bibs(), tournament.riders()); !level.empty())
        return text::levelWithTheLastSeed.with(platform::listed(level), others);
    if (round.plan.code.kind != RoundCode::Kind::finals)
        return {};
    const auto& [first, second] = round.matches.front().riders;
    const auto level = levelWithTheLastOf({first.dorsal, second.dorsal}, tournament.riders());
    return level.empty() ? QString() : text::levelWithFinalist.with(platform::listed(level), others);
}

}

QString remarkOnRiders(const Tournament& tournament)
{
    const Entrants& riders = tournament.riders();
    if (riders.empty())
        return tournament.isKeirin() || tournament.isPursuit() ? text::roundWithoutRiders : text::noFlyingTimes;
    if (const auto unnumbered = std::ranges::find(riders, 0, &Entrant::dorsal); unnumbered != riders.end())
        return text::ridesWithoutBib.with(common::fullName(*unnumbered));
    if (const QString level = remarkOnEqualTimes(tournament); !level.isEmpty())
        return level;
    const std::vector<int> left = ridersWithoutHeat(tournament);
    return left.empty() ? QString()
                        : text::ridersWithoutHeat.with(platform::textsOf(left).join(", "), text::keirinCompose);
}

std::vector<int> withoutPlace(const Tournament& tournament)
{
    if (!tournament.isKeirin() || tournament.stage() != Tournament::Stage::over)
        return {};
    std::vector<int> bibs;
    for (const Entrant& rider : tournament.riders())
        if (rider.retirat == Status::notArrived && !hasSuccess(rider.VictoriesVelo))
            bibs.push_back(rider.dorsal);
    return bibs;
}

std::vector<int> lostWithoutTime(const Tournament& tournament)
{
    const bool isClosed
        = tournament.stage() == Tournament::Stage::over || tournament.stage() == Tournament::Stage::choosingPhases;
    if (!tournament.isPursuit() || tournament.isQualifying() || !isClosed)
        return {};
    std::vector<int> bibs;
    for (const Match& match : tournament.round().matches)
        for (const Side side : {0u, 1u})
            if (match.riders[side].dorsal && !match.times[side] && match.times[1 - side])
                bibs.push_back(match.riders[side].dorsal);
    return bibs;
}

}
