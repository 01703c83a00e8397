#include "challenge/standings/remarks.h"

#include "challenge/kind_rules.h"
#include "challenge/lists/list_entries.h"
#include "challenge/texts.h"
#include "platform/failure.h"
#include "racedata/entries/same_club.h"
#include "racedata/ranking/team_results.h"
#include "results/texts.h"
#include "riders/texts.h"
#include "setup/series/series_prizes.h"
#include "setup/texts.h"

#include <map>
#include <ranges>

namespace challenge {

namespace {

bool isPlaced(const RiderResult& result)
{
    return result.hasPoints() || std::ranges::any_of(result.scores, [](const Score& score) { return score.place > 0; });
}

/// Of a time trial, which cannot have lap groups, the operator hears once.
QString remarkOnRaceWithoutPoints(const SeriesRows& rows, const RaceRows& race, bool wasTold)
{
    if (race.record.isStageRace())
        return text::stagesGiveNoPoints;
    const bool hasGroups = !common::CategorySet::parse(race.record.grup(1).categories).isEmpty();
    if (strandOfGeneral(rows.settings) != Strand::lapGroup || hasGroups)
        return text::raceWithoutPoints.with(race.name);
    const QString remark = text::raceWithoutLapGroups.with(race.name);
    if (!rules::startsApart.holdsFor(race.kind))
        return remark + u' ' + text::lapGroupsAreChosen;
    return wasTold ? QString() : remark;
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

/// Riders of one list have points of their own: in a general those of each group, in other lists those of each
/// distance.
enum class ScoresBy { group, distance };

/// A category of each part of the field that had points of its own, where it had several.
template <class IsListed>
QStringList scoredApart(const RaceRows& race, ScoresBy part, IsListed isListed)
{
    std::map<int, const RaceRider*> groups; // somebody of each, with a time if one has any
    for (const RaceRider& rider : race.riders)
        if (rider.result.outcome == Outcome::classified && isPlaced(rider.result) && isListed(rider.categoria)) {
            const RaceRider*& first = groups.try_emplace(rider.ridden.group, &rider).first->second;
            if (first->result.time == common::RaceTime() && rider.result.time != common::RaceTime())
                first = &rider;
        }
    std::map<racedata::RankedDistance, QString, std::greater<>> parts;
    for (const auto& [group, rider] : groups) {
        const bool isTimed = part == ScoresBy::distance && rider->result.time != common::RaceTime();
        parts.try_emplace(racedata::rankedDistance(race.record, race.kind, group, isTimed), rider->categoria);
    }
    const auto categories = parts | std::views::values;
    return parts.size() > 1 ? QStringList(categories.begin(), categories.end()) : QStringList();
}

/// Points of those who have scored apart say nothing of each other. The first race in which they did is named by its
/// categories, unless it stands before `from`.
template <class IsListed>
void remarkOnThoseApart(
    SeriesRows& rows, const QString& list, ScoresBy part, int from, IsListed isListed, const QString& advice = {})
{
    for (int number = 1; const RaceRows& race : rows.races) {
        if (const QStringList apart = scoredApart(race, part, isListed); !apart.isEmpty()) {
            if (number >= from)
                rows.remarks.append((text::scoredApart.with(list, apart.join(", ")) + u' ' + advice).trimmed());
            return;
        }
        ++number;
    }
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

/// Whoever wants them in one general or list hears it once. Of lap groups it is told each time, as only a change of
/// groups brings them together.
void remarkOnListsOfSeveral(SeriesRows& rows, const std::vector<ListEntry>& lists, int from)
{
    for (auto list = lists.begin(); list != lists.end(); ++list) {
        const auto isListed = [&](const ListEntry& each, const QString& category) {
            const common::CategorySet& listed = each.selection.categories;
            return each.kind == list->kind && (listed.isEmpty() || listed.contains(category));
        };
        // A rider has the points of the last list that he is in.
        const auto scoresInIt = [&](const QString& category) {
            return isListed(*list, category)
                && std::none_of(list + 1, lists.end(), [&](const auto& each) { return isListed(each, category); });
        };
        if (list->selection.strand == Strand::lapGroup)
            remarkOnThoseApart(rows, list->caption(), ScoresBy::group, 1, scoresInIt);
        else if (list->isGeneral())
            remarkOnThoseApart(rows, list->caption(), ScoresBy::group, from, scoresInIt, text::generalsOfTheirOwn);
        else if (list->kind == ListEntry::Kind::group || list->selection.strand == Strand::category)
            remarkOnThoseApart(rows, list->caption(), ScoresBy::distance, from, scoresInIt,
                text::listsOfTheirOwn.with(text::dadesDeLaChallenge, text::triarCategories));
    }
}

/// Riders of several generals.
bool rodeLastRaceTogether(const Standings& standings, const DividedRace& divided)
{
    const auto rode = [&](const Selection& general) {
        return std::ranges::any_of(seleccionaClassificats(standings, general),
            [](const auto& rider) { return rider->results.back().outcome == Outcome::classified; });
    };
    return std::ranges::count_if(generalSelections(standings, divided.record, divided.kind), rode) > 1;
}

/// One prize for riders of several lap groups goes to the wrong ones.
void remarkOnPrizesOfSeveral(SeriesRows& rows, const QString& folder)
{
    for (const setup::PrizeTable& table : setup::PrizeList::read(folder).value_or(setup::PrizeList()).taules)
        if (setup::prizeScale(folder, table.nom))
            remarkOnThoseApart(rows, table.nom, ScoresBy::group, 1,
                [&](const QString& category) { return table.categories.contains(category); });
}

}

void demandClassified(SeriesRows& rows, int number, int from)
{
    const RaceRows& race = rows.races[size_t(number - 1)];
    if (std::ranges::none_of(race.riders, isPlaced, &RaceRider::result))
        throw platform::Failure(text::raceNotClassified.with(number, race.name));
    if (rows.settings.isByPoints() && !race.givesPoints())
        if (const QString remark = remarkOnRaceWithoutPoints(rows, race, number < from);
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
    const DividedRace divided = dividedRace(rows.races, standings);
    const bool hasCourses = divided.record.repeatsCategories();
    if (const RaceRows& latest = rows.races[divided.place]; &latest != &last && !last.record.repeatsCategories()
        && last.givesPoints() && rodeLastRaceTogether(standings, divided))
        rows.remarks.append(
            (hasCourses ? text::coursesRodeTogether : text::lapGroupsRodeTogether).with(last.name, latest.name));
    auto lists = generalsOfLapGroups(standings, divided.record, divided.kind);
    const bool byLapGroups = !lists.empty();
    if (!byLapGroups)
        lists = listEntries(rows.settings, divided.record, SeriesSelections::read(folder));
    if (hasCourses)
        remarkOnChangesOfCourse(rows, from);
    else if (!rows.isOnTrack)
        remarkOnListsOfSeveral(rows, lists, from);
    if (byLapGroups && !hasCourses)
        remarkOnPrizesOfSeveral(rows, folder);
    if (byLapGroups)
        return remarkOnChangesOfCategory(rows, lists, Strand::lapGroup, from);

    if (rows.settings.scoresByGroups() || rows.settings.scoresByCategories())
        if (const QStringList categories = categoriesWithoutList(standings, lists); !categories.isEmpty())
            rows.remarks.append(
                text::categoriesInNoList.with(categories.join(", "), text::dadesDeLaChallenge, text::triarCategories));
    std::erase_if(lists, [](const ListEntry& list) { return list.kind != ListEntry::Kind::category; });
    if (rows.settings.scoresByCategories())
        remarkOnChangesOfCategory(rows, lists, Strand::category, from);
}

}
