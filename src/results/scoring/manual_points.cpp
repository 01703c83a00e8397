#include "results/scoring/manual_points.h"

#include "common/stored_names.h"
#include "racedata/conditions.h"
#include "racedata/entries/team_table.h"
#include "results/run/classification_run.h"

namespace results {

using common::RaceTime;
using racedata::Rider;
using racedata::Team;

namespace {

void add(double& points, int step)
{
    if (step > 0 || points > 0)
        points = std::min(step > 0 ? points + step : std::max(points + step, 0.0), ManualPoints::most);
}

std::optional<RaceTime> timeOf(const Rider& rider)
{
    const auto time = RaceTime::stored(rider.tempsTotal);
    return time > RaceTime() ? time : std::nullopt;
}

void posaPuntsAdicionalsDorsals(platform::Transaction& transaction, const std::vector<Rider>& riders)
{
    transaction.run("UPDATE master SET puntsAdicionals=0");
    for (const Rider& rider : riders)
        if (rider.puntsAdicionals != 0)
            transaction.run("UPDATE master SET puntsAdicionals=? WHERE id=?", {rider.puntsAdicionals, rider.id});
}

/// A team that only the classification would add to the table gets its row now.
void posaPuntsAdicionalsClubs(platform::Transaction& transaction, const std::vector<Team>& teams)
{
    for (const Team& team : teams) {
        const auto club = racedata::Condition::club(team.club);
        platform::Values values = {team.puntsAdicionals};
        values.insert(values.end(), club.values.begin(), club.values.end());
        if (transaction.run("UPDATE equips SET puntsAdicionals=?" + club.where(), values) == 0)
            transaction.run(
                "INSERT INTO equips (puntsAdicionals, club) VALUES (?,?)", {team.puntsAdicionals, team.club});
    }
}

}

ManualPoints ManualPoints::of(common::Race& race)
{
    ClassificationRun run(race);
    platform::Transaction neverCommitted(race.database());
    run.classify(neverCommitted);
    return {racedata::readRows<Rider>(neverCommitted, tables::riders, racedata::allColumns<Rider>(),
                "ORDER BY retirat, clasificacio=0, clasificacio, dorsal"),
        racedata::readRows<Team>(
            neverCommitted, tables::teams, racedata::allColumns<Team>(), "WHERE clasificacio>0 ORDER BY clasificacio")};
}

void ManualPoints::addToRiders(int step, Whom whom)
{
    for (Rider& rider : riders)
        if (whom == Whom::everybody || (rider.retirat == racedata::Status::arrived && rider.clasificacio > 0))
            add(rider.puntsAdicionals, step);
}

void ManualPoints::addToTeams(int step)
{
    for (Team& team : teams)
        add(team.puntsAdicionals, step);
}

void ManualPoints::applyCupRule()
{
    constexpr ptrdiff_t rewarded = 15;
    constexpr RaceTime minute(60'000);
    const auto untimed = std::ranges::find_if(riders, [](const Rider& rider) { return !timeOf(rider); });
    for (auto rider = riders.begin(); rider != riders.end(); ++rider)
        rider->puntsAdicionals = rider < untimed ? 0 : 2;
    if (untimed == riders.begin())
        return;
    const auto measure = riders.begin() + std::min(rewarded, untimed - riders.begin() - 1);
    for (auto rider = riders.begin(); timeOf(*rider) != timeOf(*measure); ++rider)
        rider->puntsAdicionals = *timeOf(*rider) + minute < *timeOf(*measure) ? 2 : 1;
}

void ManualPoints::store(common::Race& race, const RaceScoring& scoring) const
{
    race.store(common::Change::places, [&](platform::Transaction& transaction) {
        posaPuntsAdicionalsDorsals(
            transaction, scoring.ridersByHand == ByHand::nothing ? std::vector<Rider>() : riders);
        if (scoring.teamsByHand == ByHand::nothing)
            transaction.run("UPDATE equips SET puntsAdicionals=0");
        else
            posaPuntsAdicionalsClubs(transaction, teams);
        // From there the teams get them back whenever their table is made anew.
        racedata::desaPuntsAdicionals(transaction, race.file(files::teamPoints));
    });
}

}
