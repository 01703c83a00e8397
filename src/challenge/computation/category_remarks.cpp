#include "challenge/computation/category_remarks.h"

#include "challenge/texts.h"
#include "results/texts.h"
#include "setup/series/series_prizes.h"
#include "setup/texts.h"

#include <map>
#include <ranges>

namespace challenge {

namespace {

/// "7 (SUB23 - ELITE)": who had points when they came from one field, a category or a course, into another in the race
/// `from` or a later one. `fieldOf` a rider is empty where the race says nothing of it.
template <class FieldOf, class AreListedTogether>
QStringList withPointsOfOtherField(
    const std::vector<RaceRows>& races, Strand strand, int from, FieldOf fieldOf, AreListedTogether areListedTogether)
{
    QHash<QString, int> bibs; // by identity: the last one, which stands in the lists
    for (const RaceRows& race : races)
        for (const RaceRider& rider : race.riders)
            bibs[rider.identity] = rider.dorsal;
    QHash<QString, QString> fields; // of those with points, by identity
    QStringList riders;
    for (int number = 1; const RaceRows& race : races) {
        const bool isTold = number++ >= from;
        for (const RaceRider& rider : race.riders) {
            const QString now = fieldOf(race, rider), before = fields.value(rider.identity, now);
            if (isTold && !now.isEmpty() && !areListedTogether(before, now))
                riders.append(QString("%1 (%2 - %3)").arg(bibs[rider.identity]).arg(before, now));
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
        if (rider.result.outcome == Outcome::classified && rider.result.isPlaced() && isListed(rider.categoria)) {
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

/// Whom no list has: "JUNIO (12)".
void remarkOnCategoriesWithoutList(SeriesRows& rows, const Standings& standings, const std::vector<ListEntry>& lists)
{
    std::map<QString, int> missing;
    for (const RiderStanding& rider : standings.riders)
        if (isOfTheCup(rider, standings.settings) && std::ranges::none_of(lists, [&](const ListEntry& list) {
                return list.selection.isFor(rider.categoria);
            }))
            ++missing[rider.categoria];
    QStringList categories;
    for (const auto& [category, riders] : missing)
        categories.append(QString("%1 (%2)").arg(category).arg(riders));
    if (!categories.isEmpty())
        rows.remarks.append(
            text::categoriesInNoList.with(categories.join(", "), text::dadesDeLaChallenge, text::triarCategories));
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
            return each.kind == list->kind && each.selection.isFor(category);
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

/// In the last race nobody was divided as the generals are, and riders of several of them have scored among each other.
void remarkOnRidingTogether(SeriesRows& rows, const Standings& standings, const DividedRace& divided)
{
    const RaceRows& last = rows.races.back();
    if (divided.place + 1 == rows.races.size() || last.record.repeatsCategories() || !last.givesPoints())
        return;
    const auto hasRiddenIt = [&](const ListEntry& general) {
        return std::ranges::any_of(seleccionaClassificats(standings, general.selection),
            [](const auto& rider) { return rider->results.back().outcome == Outcome::classified; });
    };
    const platform::Text& remark
        = divided.record.repeatsCategories() ? text::coursesRodeTogether : text::lapGroupsRodeTogether;
    if (std::ranges::count_if(generalsOf(standings, divided), hasRiddenIt) > 1)
        rows.remarks.append(remark.with(last.name, rows.races[divided.place].name));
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

void remarkOnCategories(
    SeriesRows& rows, const Standings& standings, const DividedRace& divided, const QString& folder, int from)
{
    const bool hasCourses = divided.record.repeatsCategories();
    std::vector<ListEntry> lists = generalsOfLapGroups(standings, divided);
    const bool byLapGroups = !lists.empty();
    if (!byLapGroups)
        lists = listEntries(rows.settings, divided.record, SeriesSelections::read(folder));

    remarkOnRidingTogether(rows, standings, divided);
    if (hasCourses)
        remarkOnChangesOfCourse(rows, from);
    else if (!rows.isOnTrack)
        remarkOnListsOfSeveral(rows, lists, from);
    if (byLapGroups) {
        if (!hasCourses)
            remarkOnPrizesOfSeveral(rows, folder);
        return remarkOnChangesOfCategory(rows, lists, Strand::lapGroup, from);
    }
    if (rows.settings.scoresByGroups() || rows.settings.scoresByCategories())
        remarkOnCategoriesWithoutList(rows, standings, lists);
    std::erase_if(lists, [](const ListEntry& list) { return list.kind != ListEntry::Kind::category; });
    if (rows.settings.scoresByCategories())
        remarkOnChangesOfCategory(rows, lists, Strand::category, from);
}

}
