#include "results/scoring/manual_points.h"

#include "common/stored_names.h"
#include "common/values/names.h"
#include "racedata/clubs/team_table.h"
#include "racedata/conditions.h"
#include "results/run/classification_run.h"

#include <QDataStream>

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

constexpr int untimedByCupRule = 2;

/// The riders of one race, those with a time first.
void rewardByCupRule(const std::vector<Rider*>& riders)
{
    constexpr ptrdiff_t rewarded = 15;
    constexpr RaceTime minute(60'000);
    const auto untimed = std::ranges::find_if(riders, [](const Rider* rider) { return !timeOf(*rider); });
    if (untimed == riders.begin())
        return;
    const auto measure = timeOf(*riders[size_t(std::min(rewarded, untimed - riders.begin() - 1))]);
    for (auto rider = riders.begin(); rider != untimed; ++rider)
        (*rider)->puntsAdicionals = 0;
    for (auto rider = riders.begin(); timeOf(**rider) != measure; ++rider)
        (*rider)->puntsAdicionals = *timeOf(**rider) + minute < *measure ? 2 : 1;
}

const QString column = "puntsAdicionals";

void posaPuntsAdicionalsDorsals(platform::Transaction& transaction, const std::vector<Rider>& riders)
{
    for (const Rider& rider : riders)
        racedata::posaCamp(
            transaction, tables::riders, column, rider.puntsAdicionals, racedata::Condition::rider(rider.id));
}

/// A team that only the classification would add to the table gets its row now.
void posaPuntsAdicionalsClubs(platform::Transaction& transaction, const std::vector<Team>& teams)
{
    for (const Team& team : teams)
        if (racedata::posaCamp(
                transaction, tables::teams, column, team.puntsAdicionals, racedata::Condition::club(team.club))
            == 0)
            transaction.run(
                "INSERT INTO equips (puntsAdicionals, club) VALUES (?,?)", {team.puntsAdicionals, team.club});
}

template <class Entry>
std::vector<Entry> withOtherPoints(const std::vector<Entry>& now, const std::vector<Entry>& before)
{
    std::vector<Entry> changed;
    for (size_t line = 0; line < now.size(); ++line)
        if (now[line].puntsAdicionals != before.at(line).puntsAdicionals)
            changed.push_back(now[line]);
    return changed;
}

}

ManualPoints ManualPoints::of(common::Race& race)
{
    ClassificationRun run(race);
    platform::Transaction neverCommitted(race.database());
    run.classify(neverCommitted);
    return {racedata::readRows<Rider>(neverCommitted, tables::riders, racedata::allColumns<Rider>(),
                "ORDER BY retirat, clasificacio=0, clasificacio, dorsal"),
        racedata::readRows<Team>(neverCommitted, tables::teams, racedata::allColumns<Team>(),
            "WHERE clasificacio>0 OR puntsAdicionals<>0 ORDER BY clasificacio=0, clasificacio"),
        racedata::racesToClassify(race)};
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
    for (Rider& rider : riders)
        rider.puntsAdicionals = untimedByCupRule;
    for (const racedata::EventRace& race : races) {
        std::vector<Rider*> racing;
        for (Rider& rider : riders)
            if (race.has(rider))
                racing.push_back(&rider);
        rewardByCupRule(racing);
    }
}

ManualPoints ManualPoints::changedSince(const ManualPoints& before) const
{
    return {withOtherPoints(riders, before.riders), withOtherPoints(teams, before.teams)};
}

QStringList ManualPoints::takenAwayBy(const RaceScoring& scoring, const common::Race& race) const
{
    QStringList losers;
    const auto addThose = [&]<class Entry>(std::vector<Entry> entries, const QString& table, auto nameOf) {
        std::ranges::move(
            racedata::readRows<Entry>(race.database(), table, racedata::allColumns<Entry>(), "ORDER BY clasificacio"),
            std::back_inserter(entries));
        for (const Entry& entry : entries)
            if (entry.puntsAdicionals != 0)
                losers.append(nameOf(entry));
    };
    if (scoring.ridersByHand == ByHand::nothing)
        addThose(riders, tables::riders, common::bibAndName<Rider>);
    if (scoring.teamsByHand == ByHand::nothing)
        addThose(teams, tables::teams, [](const Team& team) { return team.club; });
    losers.removeDuplicates();
    return losers;
}

void ManualPoints::store(common::Race& race, const RaceScoring& scoring) const
{
    race.store(common::Change::places, [&](platform::Transaction& transaction) {
        if (scoring.ridersByHand == ByHand::nothing)
            racedata::posaCamp(transaction, tables::riders, column, 0);
        else
            posaPuntsAdicionalsDorsals(transaction, riders);
        if (scoring.teamsByHand == ByHand::nothing)
            racedata::posaCamp(transaction, tables::teams, column, 0);
        else
            posaPuntsAdicionalsClubs(transaction, teams);
        // From there the teams get them back whenever their table is made anew.
        racedata::desaPuntsAdicionals(transaction, race.file(files::teamPoints));
    });
}

QDataStream& operator<<(QDataStream& stream, const ManualPoints& points)
{
    QMap<int, double> riders;
    QMap<QString, double> clubs;
    for (const Rider& rider : points.riders)
        riders.insert(rider.id, rider.puntsAdicionals);
    for (const Team& team : points.teams)
        clubs.insert(team.club, team.puntsAdicionals);
    return stream << riders << clubs;
}

QDataStream& operator>>(QDataStream& stream, ManualPoints& points)
{
    QMap<int, double> riders;
    QMap<QString, double> clubs;
    stream >> riders >> clubs;
    for (Rider& rider : points.riders)
        rider.puntsAdicionals = riders.value(rider.id, rider.puntsAdicionals);
    for (Team& team : points.teams)
        team.puntsAdicionals = clubs.value(team.club, team.puntsAdicionals);
    return stream;
}

}
