#include "road/arrivals/arrival_limits.h"

#include "racedata/ranking/classification.h"
#include "setup/ties/tie_breaks.h"

#include <ranges>

namespace road {

using common::RaceTime;

ArrivalLimits::ArrivalLimits(const common::Race& event, bool countsBonuses)
    : event_(event)
    , countsBonuses_(countsBonuses)
{
}

void ArrivalLimits::read(const common::RaceKind& kind)
{
    kind_ = kind;
    percents_ = setup::TimeLimits::of(event_);
}

void ArrivalLimits::set(int race, double percent)
{
    setup::TimeLimits percents = setup::TimeLimits::of(event_);
    const bool isClassifiedApart = racedata::racesToClassify(event_).front().number > 0;
    percents.set(isClassifiedApart ? race : 0, percent);
    percents.store(event_);
    percents_ = setup::TimeLimits::of(event_);
}

std::optional<RaceTime> ArrivalLimits::totalOf(const racedata::Finisher& rider, const Arrivals& race) const
{
    return race.totalOf(rider, totalsOf(race));
}

std::optional<racedata::Finisher> ArrivalLimits::winnerOf(const Arrivals& race) const
{
    using racedata::Finisher;
    const Arrivals::Rows arrived = race.arrived();
    const auto riders = arrived | std::views::transform([](const auto& rider) -> const Finisher& { return *rider; });
    const auto totalOf = [&, rules = totalsOf(race)](const Finisher& rider) {
        const bool isTimed = !racedata::lacksTime(rider, kind_);
        return common::storedText(isTimed ? race.totalOf(rider, rules) : std::nullopt);
    };
    std::vector<QString> totals; // they live as long as they are compared
    const auto* total = racedata::findColumn<Finisher>("tempsTotal");
    const auto valueOf = [&](const Finisher& rider, const racedata::ColumnOf<Finisher>& column) {
        return &column == total ? racedata::ranking::sortValue(totals.emplace_back(totalOf(rider)), column.name)
                                : racedata::ranking::sortValue(rider, column);
    };
    const bool withOffsets = racedata::haveStartedApart(riders);
    const auto order = setup::generalOrdering(event_.record(), setup::Occasion::of(event_), withOffsets);
    const Finisher* first = racedata::firstBy(riders, order, valueOf);
    if (!first)
        return {};
    Finisher winner = *first;
    winner.tempsTotal = totalOf(winner);
    return winner;
}

std::optional<RaceTime> ArrivalLimits::totalOfWinner(const Arrivals& race) const
{
    const auto winner = winnerOf(race);
    return winner ? RaceTime::stored(winner->tempsTotal) : std::nullopt;
}

std::optional<RaceTime> ArrivalLimits::limitOf(const Arrivals& race) const
{
    const auto percent = percents_.ofRace(race.race().number);
    return percent ? racedata::tancamentControl(totalOfWinner(race), *percent) : std::nullopt;
}

void ArrivalLimits::judge(Arrivals& race) const
{
    if (percents_.ofRace(race.race().number))
        race.foraDeControlTemps(limitOf(race), totalsOf(race));
}

racedata::TotalRules ArrivalLimits::totalsOf(const Arrivals& race) const
{
    return racedata::TotalRules::of(event_.record(), kind_, race.race().number, countsBonuses_);
}

}
