#include "racedata/ranking/sprints_by_race.h"

#include "common/stored_names.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/tables/former_files.h"
#include "platform/text/numbers.h"
#include "racedata/bibs/kept_places.h"
#include "racedata/kind_rules.h"
#include "racedata/laps/lap_field.h"
#include "racedata/ranking/sprint_file.h"
#include "racedata/ranking/sprint_points.h"
#include "racedata/texts.h"
#include "racedata/timing/returned_starters.h"

namespace racedata {

namespace {

constexpr int mostRaces = 9;

std::vector<Rider> wearersOf(const std::set<int>& bibs, const platform::Database& riders)
{
    return readRows<Rider>(riders, tables::riders, columnsNamed<Rider>({"categoria", "numCursa"}),
        " WHERE dorsal IN (" + platform::textsOf(bibs).join(u',') + ")");
}

/// How many of them ride in each race.
std::map<int, int> racesOf(const std::vector<Rider>& riders, const EventPlan& event)
{
    std::map<int, int> counts;
    for (const Rider& rider : riders)
        for (const EventPlan::Race& race : event.races)
            if (race.riders.has(rider))
                ++counts[race.riders.number];
    return counts;
}

/// Not those of its first race alone.
bool areOfWholeEvent(
    const PlacedBibs& placed, const platform::Database& riders, const EventPlan& before, const EventPlan& now)
{
    if (placed.empty() || eachRaceHasSprints(placed)
        || rules::racesHaveOwnTypes.holdsFor(now.races.front().kind.category))
        return false;
    const auto races = racesOf(wearersOf(placed.at(1), riders), before);
    return races.size() != 1 || !races.contains(1);
}

/// Other races may have the same bibs: those in a file are of riders who rode in its race, or in none while it waits.
std::vector<Rider> placedIn(
    int file, const std::set<int>& bibs, const platform::Database& riders, const EventPlan& before)
{
    const auto isTheirs = [&](const EventPlan::Race& race) { return race.riders.number == file; };
    const bool waits = std::ranges::none_of(before.races, isTheirs);
    const std::vector<Rider> wearers = wearersOf(bibs, riders);
    std::vector<Rider> placed;
    std::ranges::copy_if(wearers, std::back_inserter(placed), [&](const Rider& rider) {
        const auto races = racesOf({rider}, before);
        return waits ? races.empty() : races.contains(file);
    });
    return placed.empty() ? wearers : placed;
}

/// Of the files, by their old ones. As long as somebody who is placed in them rides there, they stay, unless such a
/// race has no sprints and another one does.
std::map<int, int> newNumbers(
    const PlacedBibs& placed, const platform::Database& riders, const EventPlan& before, const EventPlan& now)
{
    std::set<int> withSprints;
    for (const auto& [race, kind] : now.races)
        if (rules::withSprintsEntry.holdsFor(kind))
            withSprints.insert(race.number);
    struct Claim {
        bool isWithoutSprints;
        bool isElsewhere;
        int fewness; ///< less the more of the placed ride there
        int file;
        int race;
        auto operator<=>(const Claim&) const = default;
    };
    std::set<Claim> claims;
    for (const auto& [file, bibs] : placed)
        for (const auto& [race, count] : racesOf(placedIn(file, bibs, riders, before), now))
            claims.insert({!withSprints.contains(race), race != file, -count, file, race});
    std::map<int, int> numbers;
    std::set<int> taken;
    for (const Claim& claim : claims)
        if (!numbers.contains(claim.file) && taken.insert(claim.race).second)
            numbers[claim.file] = claim.race;
    for (const auto& [file, bibs] : placed)
        for (int free = mostRaces; !numbers.contains(file); --free)
            if (taken.insert(free).second)
                numbers[file] = free;
    return numbers;
}

void givePoints(platform::Transaction& transaction, const Condition& riders, const Sprints& sprints,
    const common::PointsScale& scale)
{
    static const auto points = columnsNamed<Rider>({"puntos", "Pllocs", "Sllocs", "Tllocs"});
    static const auto columns = columnsNamed<Rider>({"dorsal", "retirat", "puntos", "Pllocs", "Sllocs", "Tllocs"});
    const auto before = readRows<Rider>(transaction, tables::riders, columns, riders.where(), riders.values);
    auto counted = before;
    awardSprints(counted, sprints, scale);
    for (Rider& rider : counted)
        if (rider.retirat == Status::withdrawn) // has lost his
            rider.puntos = rider.Pllocs = rider.Sllocs = 0;
    changeRows(transaction, tables::riders, before, counted, points);
}

/// Of a whole race.
void countLostLaps(platform::Transaction& transaction, const Condition& race)
{
    static const auto columns = columnsNamed<Rider>({"voltes", "voltesP"});
    const Condition riding = race && !Condition::hasWithdrawn();
    const auto before = readRows<Rider>(transaction, tables::riders, columns, riding.where(), riding.values);
    if (std::ranges::all_of(before, [](const Rider& rider) { return rider.voltesP == 0; }))
        return; // only at the finish, if at all
    auto counted = before;
    for (Rider& rider : counted)
        rider.voltes = rider.voltesP;
    countFromFewest(counted);
    changeRows(transaction, tables::riders, before, counted, columns);
}

}

PlacedBibs placedInSprints(const QString& folder, int races)
{
    PlacedBibs placed;
    for (int race = 1; race <= races; ++race)
        for (const auto& sprint : llegeixEsprints(platform::joined(folder, sprintFileOf(race))).esprints)
            for (const int dorsal : sprint.value_or(Sprint()))
                if (dorsal != 0)
                    placed[race].insert(dorsal);
    return placed;
}

bool eachRaceHasSprints(const PlacedBibs& placed)
{
    return !placed.empty() && placed.rbegin()->first > 1;
}

void renumberSprints(platform::Transaction& riders, const EventPlan& before, const EventPlan& now)
{
    if (now.races.empty())
        return;
    const QString folder = platform::folderOf(riders.database().path());
    const PlacedBibs placed = placedInSprints(folder, mostRaces);
    if (areOfWholeEvent(placed, riders, before, now))
        return;

    QStringList left;
    std::map<QString, QString> names;
    std::map<QString, QByteArray> moved;
    for (const auto& [file, number] : newNumbers(placed, riders.database(), before, now))
        if (file != number) {
            left.append(sprintFileOf(file));
            names[left.last()] = sprintFileOf(number);
            moved[sprintFileOf(number)] = platform::readBytes(platform::joined(folder, left.last())).value();
        }
    for (const auto& [name, bytes] : moved)
        platform::changeTogether(riders, {name});
    platform::removeTogether(riders, left);
    for (const auto& [name, bytes] : moved)
        platform::writeBytes(platform::joined(folder, name), bytes);
    followFiles(riders, names);
}

QString givePointsOfSprints(
    platform::Transaction& riders, const common::Race& event, const common::PointsScale& scale, const Condition& whom)
{
    const QString folder = platform::folderOf(riders.database().path());
    const int races = racesOf(event.record(), event.kind());
    const PlacedBibs placed = placedInSprints(folder, std::max(races, 1));
    EventPlan now = EventPlan::of(event);
    const bool haveOwnTypes = rules::racesHaveOwnTypes.holdsFor(event.kind().category);
    if (races == 0 || (!haveOwnTypes && !eachRaceHasSprints(placed)))
        now.races = {{EventRace::of(event, 0), kindOfRace(event, 0)}};
    if (now.races.empty()) // a lap console divides the event by starts
        return placed.empty() ? QString() : text::checkSprints;

    QString remark;
    for (const auto& [race, kind] : now.races) {
        if (!rules::withSprintsEntry.holdsFor(kind))
            continue;
        const Sprints sprints = llegeixEsprints(platform::joined(folder, sprintFileOf(race.number)));
        givePoints(riders, race.condition() && whom, sprints, scale);
        if (rules::byPoints.holdsFor(kind.type) && !isTimedByLaps(event))
            countLostLaps(riders, race.condition());
        remark = text::pointsAreOfSprints;
    }
    return remark;
}

PointsOfWithdrawn::PointsOfWithdrawn(platform::Transaction& riders)
    : riders_(riders)
    , before_(withdrawnRiders(riders))
{
}

bool PointsOfWithdrawn::follow(const common::Race& event, SprintScale* scale)
{
    QList<int> changed;
    std::ranges::set_symmetric_difference(before_, withdrawnRiders(riders_), std::back_inserter(changed));
    return !changed.isEmpty()
        && !givePointsOfSprints(riders_, event, scale(event.installation()), Condition::riders(changed)).isEmpty();
}

}
