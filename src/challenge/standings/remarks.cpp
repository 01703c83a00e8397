#include "challenge/standings/remarks.h"

#include "challenge/kind_rules.h"
#include "challenge/lists/list_entries.h"
#include "challenge/texts.h"
#include "platform/failure.h"
#include "racedata/entries/same_club.h"
#include "racedata/ranking/team_results.h"
#include "riders/texts.h"
#include "setup/series/series_prizes.h"
#include "setup/texts.h"
#include "shell/texts.h"

#include <map>
#include <span>

namespace challenge {

namespace {

bool isPlaced(const RiderResult& result)
{
    return result.hasPoints() || std::ranges::any_of(result.scores, [](const Score& score) { return score.place > 0; });
}

bool givesPoints(const RaceRows& race)
{
    return std::ranges::any_of(race.riders, &RiderResult::hasPoints, &RaceRider::result);
}

/// Of a time trial, which cannot have lap groups, the operator hears once.
QString remarkOnRaceWithoutPoints(const SeriesRows& rows, const RaceRows& race)
{
    if (race.record.isStageRace())
        return text::stagesGiveNoPoints;
    const bool hasGroups = !common::CategorySet::parse(race.record.grup(1).categories).isEmpty();
    if (strandOfGeneral(rows.settings) != Strand::lapGroup || hasGroups)
        return text::raceWithoutPoints.with(race.name);
    const QString remark = text::raceWithoutLapGroups.with(race.name);
    if (!rules::startsApart.holdsFor(race.kind))
        return remark + u' ' + text::lapGroupsAreChosen;
    return &race == &rows.races.back() ? remark : QString();
}

/// Taken out of an earlier stage after the later ones: in those they still count for their teams, and for the places of
/// the others.
QStringList ridingOnAfterLeaving(const std::vector<RiderStanding>& riders)
{
    QStringList bibs;
    for (const RiderStanding& rider : riders)
        if (rider.retirat == racedata::Status::withdrawn && rider.etapaRet > 0
            && std::any_of(rider.results.begin() + rider.etapaRet, rider.results.end(),
                [](const RiderResult& result) { return result.outcome == Outcome::classified; }))
            bibs.append(QString::number(rider.dorsal));
    return bibs;
}

/// For which club each rider rode last, by identity.
QHash<QString, QString> lastClubs(const std::vector<RaceRows>& races)
{
    QHash<QString, QString> clubs;
    for (const RaceRows& race : races)
        for (const RaceRider& rider : race.riders)
            clubs[rider.identity] = racedata::clubKey(rider.club);
    clubs.remove({}); // nobody knows who they are
    return clubs;
}

/// "C.C. Vallverd (Vallverd)": of these teams, which have no result in the race, those whose riders rode it for one
/// other club. Two may have left that club, where somebody still rides for it.
QStringList withRidersOfOtherClub(
    const std::vector<const TeamStanding*>& teams, const RaceRows& race, const QHash<QString, QString>& lastClubs)
{
    QSet<QString> remaining;
    std::map<std::pair<QString, QString>, std::vector<const RaceRider*>> changed;
    for (const RaceRider& rider : race.riders) {
        if (rider.result.outcome != Outcome::classified || !racedata::isTeam(rider.club))
            continue;
        const QString then = racedata::clubKey(rider.club), now = lastClubs.value(rider.identity, then);
        if (now == then)
            remaining.insert(then);
        else
            changed[{then, now}].push_back(&rider);
    }
    QStringList named;
    for (const auto& [clubs, riders] : changed) {
        if (riders.size() < (remaining.contains(clubs.first) ? 3 : 2))
            continue;
        for (const TeamStanding* team : teams)
            if (racedata::clubKey(team->club) == clubs.second)
                named.append(QString("%1 (%2)").arg(team->club, riders.front()->club));
    }
    return named;
}

/// "7 (SUB23 - ELITE)": who had points when they came from one field, a category or a course, into another in the race
/// `from` or a later one. `fieldOf` a rider is empty where the race says nothing of it.
template <class FieldOf, class AreListedTogether>
QStringList withPointsOfOtherField(
    const std::vector<RaceRows>& races, Strand strand, int from, FieldOf fieldOf, AreListedTogether areListedTogether)
{
    QHash<QString, QString> fields; // of those with points, by identity
    QStringList riders;
    for (int number = 1; const RaceRows& race : races) {
        const bool isTold = number++ >= from;
        for (const RaceRider& rider : race.riders) {
            const QString now = fieldOf(race, rider), before = fields.value(rider.identity, now);
            if (isTold && !now.isEmpty() && !areListedTogether(before, now))
                riders.append(QString("%1 (%2 - %3)").arg(rider.dorsal).arg(before, now));
        }
        for (const RaceRider& rider : race.riders)
            if (const QString now = fieldOf(race, rider);
                !now.isEmpty() && (rider.result.in(strand).points > 0 || fields.contains(rider.identity)))
                fields[rider.identity] = now;
        fields.remove({}); // nobody knows who they are
    }
    return riders;
}

/// Those of the categories that rode in groups of their own in one of the races.
QStringList formerlyApart(std::span<const RaceRows> races, const common::CategorySet& categories)
{
    for (const RaceRows& race : races) {
        QStringList firstOfGroups;
        for (int group = 1; group <= racedata::racesOf(race.record, race.kind); ++group) {
            QStringList listed = common::CategorySet::parse(race.record.grup(group).categories).codes();
            listed.removeIf([&](const QString& code) { return !categories.contains(code); });
            firstOfGroups += listed.first(std::min(listed.size(), qsizetype(1)));
        }
        if (firstOfGroups.size() > 1)
            return firstOfGroups;
    }
    return {};
}

/// "JUNIO (12)": riders whom no list has.
QStringList categoriesWithoutList(const Standings& standings, const std::vector<ListEntry>& lists)
{
    std::map<QString, int> missing;
    for (const RiderStanding& rider : standings.riders)
        if (isOfTheCup(rider, standings.settings) && std::ranges::none_of(lists, [&](const ListEntry& list) {
                const common::CategorySet& listed = list.selection.categories;
                return listed.isEmpty() || listed.contains(rider.categoria);
            }))
            ++missing[rider.categoria];
    QStringList categories;
    for (const auto& [category, riders] : missing)
        categories.append(QString("%1 (%2)").arg(category).arg(riders));
    return categories;
}

void remarkOnChangesOfCategory(SeriesRows& rows, const std::vector<ListEntry>& lists, Strand strand, int from)
{
    const auto categoryOf = [](const RaceRows&, const RaceRider& rider) { return rider.categoria; };
    const auto areListedTogether = [&](const QString& one, const QString& other) {
        return one == other || std::ranges::any_of(lists, [&](const ListEntry& list) {
            const common::CategorySet& listed = list.selection.categories;
            return listed.contains(one) && listed.contains(other);
        });
    };
    const QStringList riders = withPointsOfOtherField(rows.races, strand, from, categoryOf, areListedTogether);
    if (!riders.isEmpty())
        rows.remarks.append(text::pointsOfOtherCategory.with(riders.join(", ")));
}

void remarkOnChangesOfCourse(SeriesRows& rows, int from)
{
    const auto courseOf = [](const RaceRows& race, const RaceRider& rider) {
        const int course = rider.result.numCursa;
        return course > 0 ? racedata::nameOfRace(race.record, race.kind, course) : QString();
    };
    const QStringList riders
        = withPointsOfOtherField(rows.races, strandOfGeneral(rows.settings), from, courseOf, std::equal_to());
    if (!riders.isEmpty())
        rows.remarks.append(text::pointsOfOtherCourse.with(riders.join(", ")));
}

/// Whoever wants one general of several groups hears once what their points are. One prize for riders of several groups
/// is named each time, as it goes to the wrong ones.
void remarkOnGroupsPutTogether(SeriesRows& rows, const QString& folder, int from)
{
    const std::span<const RaceRows> races = rows.races, known = races.first(size_t(from - 1));
    const auto hasGroups = [](const RaceRows& race) {
        return rules::withLapGroups.holdsFor(race.kind) && hasLapGroups(race.record, race.kind);
    };
    if (rows.settings.scoresInGeneral() && std::ranges::any_of(races, hasGroups)
        && std::ranges::none_of(known, hasGroups))
        rows.remarks.append(text::lapGroupsInOneGeneral);
    if (strandOfGeneral(rows.settings) != Strand::lapGroup)
        return;
    for (const setup::PrizeTable& table : setup::PrizeList::read(folder).value_or(setup::PrizeList()).taules)
        if (const QStringList apart = formerlyApart(races, table.categories);
            !apart.isEmpty() && setup::prizeScale(folder, table.nom))
            rows.remarks.append(text::groupsRideTogether.with(table.nom, apart.join(", ")));
}

void remarkOnLapGroups(SeriesRows& rows, const std::vector<ListEntry>& lapGroups, bool haveCourses, int from)
{
    for (const ListEntry& group : lapGroups)
        if (const QStringList apart = formerlyApart(rows.races, group.selection.categories);
            !haveCourses && !apart.isEmpty())
            rows.remarks.append(text::groupsRideTogether.with(group.caption(), apart.join(", ")));
    remarkOnChangesOfCategory(rows, lapGroups, Strand::lapGroup, from);
}

/// Groups over the same distance score as one field, the others each for itself.
QStringList groupsWithOwnWinner(const std::vector<RaceRows>& races, const ListEntry& list)
{
    for (const RaceRows& race : races) {
        QStringList winners;
        for (const RaceRider& rider : race.riders)
            if (list.selection.categories.contains(rider.categoria) && rider.result.in(Strand::category).place == 1)
                winners.append(rider.categoria);
        if (const QStringList apart = formerlyApart({&race, 1}, common::CategorySet(winners)); !apart.isEmpty())
            return apart;
    }
    return {};
}

void remarkOnLists(
    SeriesRows& rows, const Standings& standings, std::vector<ListEntry> lists, bool haveCourses, int from)
{
    if (!rows.settings.scoresByGroups() && !rows.settings.scoresByCategories())
        return;
    if (const QStringList categories = categoriesWithoutList(standings, lists); !categories.isEmpty())
        rows.remarks.append(
            text::categoriesInNoList.with(categories.join(", "), text::dadesDeLaChallenge, text::triarCategories));
    if (!rows.settings.scoresByCategories())
        return;
    std::erase_if(lists, [](const ListEntry& list) { return list.kind != ListEntry::Kind::category; });
    for (const ListEntry& list : lists)
        if (const QStringList apart = groupsWithOwnWinner(rows.races, list); !haveCourses && !apart.isEmpty())
            rows.remarks.append(text::winnerOfEachGroup.with(
                list.caption(), apart.join(", "), text::dadesDeLaChallenge, text::triarCategories));
    remarkOnChangesOfCategory(rows, lists, Strand::category, from);
}

}

void demandClassified(SeriesRows& rows, int number)
{
    const RaceRows& race = rows.races[size_t(number - 1)];
    if (std::ranges::none_of(race.riders, isPlaced, &RaceRider::result))
        throw platform::Failure(text::raceNotClassified.with(number, race.name));
    if (rows.settings.isByPoints() && !givesPoints(race))
        if (const QString remark = remarkOnRaceWithoutPoints(rows, race);
            !remark.isEmpty() && !rows.remarks.contains(remark))
            rows.remarks.append(remark);
    QStringList unplaced;
    for (const RaceRider& rider : race.riders)
        if (rider.result.outcome == Outcome::classified && !isPlaced(rider.result))
            unplaced.append(QString::number(rider.dorsal));
    if (!unplaced.isEmpty() && !rows.isOnTrack)
        rows.remarks.append(text::finishersWithoutPlace.with(race.name, unplaced.join(", ")));
    else if (race.hasChangedSinceClassified)
        rows.remarks.append(text::raceChangedSinceClassified.with(race.name));
    else if (rules::hasPlacesWhileTimed.holdsFor(race.kind) && !race.wasClassified)
        rows.remarks.append(text::trialNotClassified.with(race.name));
}

void remarkOnRiders(SeriesRows& rows, const Standings& standings)
{
    const auto isListed = [&](const RiderStanding& rider) { return isOfTheCup(rider, standings.settings); };
    if (!standings.riders.empty() && std::ranges::none_of(standings.riders, isListed))
        rows.remarks.append(text::nobodyIsMarked);
    const bool isStageRace = rows.races.back().record.isStageRace(); // the races of a cup are ridden each for itself
    if (const QStringList bibs = ridingOnAfterLeaving(standings.riders); isStageRace && !bibs.isEmpty())
        rows.remarks.append(text::ridersRodeOnAfterLeaving.with(bibs.join(", ")));
}

void remarkOnTeams(SeriesRows& rows, const Standings& standings)
{
    const QHash<QString, QString> clubs = lastClubs(rows.races);
    QStringList named;
    for (size_t race = 0; race < rows.races.size(); ++race) {
        std::vector<const TeamStanding*> without;
        for (const TeamStanding& team : standings.teams)
            if (team.results[race].place == 0 && team.results[race].time == common::RaceTime())
                without.push_back(&team);
        if (without.size() < standings.teams.size()) // else it ranked none
            named += withRidersOfOtherClub(without, rows.races[race], clubs);
    }
    named.removeDuplicates();
    if (!named.isEmpty())
        rows.remarks.append(
            text::teamsLackRaceOfOtherClub.with(named.join(", "), text::canviarElNomUnClub, text::recomputeStandings));
}

void remarkOnCategories(SeriesRows& rows, const Standings& standings, const QString& folder, int from)
{
    const RaceRows& last = rows.races.back();
    const DividedRace divided = dividedRace(rows.races, rows.settings);
    const bool hasCourses = divided.record.repeatsCategories();
    if (const RaceRows& latest = rows.races[divided.place];
        &latest != &last && !last.record.repeatsCategories() && givesPoints(last))
        rows.remarks.append(
            (hasCourses ? text::coursesRodeTogether : text::lapGroupsRodeTogether).with(last.name, latest.name));
    if (hasCourses)
        remarkOnChangesOfCourse(rows, from);
    else
        remarkOnGroupsPutTogether(rows, folder, from);
    if (const auto lapGroups = generalsOfLapGroups(standings, divided.record, divided.kind); !lapGroups.empty())
        remarkOnLapGroups(rows, lapGroups, hasCourses, from);
    else
        remarkOnLists(rows, standings, listEntries(rows.settings, divided.record, SeriesSelections::read(folder)),
            hasCourses, from);
}

}
