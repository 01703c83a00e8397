#pragma once
#include "challenge/lists/kept_groups.h"
#include "challenge/lists/rider_lists.h"
#include "setup/categories/category_selection.h"

#include <ranges>

/// The lists that a series publishes: its general, its groups of categories, its single categories. The window offers
/// them in this order, and the reports print them in it.
namespace challenge {

/// The stored title of the general, in both editions.
inline const QString generalTitle = QStringLiteral("LA GENERAL");

struct ListEntry {
    enum class Kind { general, group, category };
    Kind kind = Kind::general;
    QString title = generalTitle;
    Selection selection = {};
    int race = 0; ///< a general may be that of one race or group of an event
    bool isOfGroup = false;

    bool isGeneral() const { return kind == Kind::general; }
    /// A category of an event of two courses stands twice; this is its second time.
    bool isOfShortCourse() const { return kind == Kind::category && selection.course == Course::shorter; }
    /// For paper, which has a language of its own.
    QString titleIn(platform::Language language) const;
    /// For windows: with the course, where a category has two.
    QString caption() const;

    bool operator==(const ListEntry&) const = default;
};

/// As the series' folder holds them.
struct SeriesSelections {
    setup::CategorySelection groups;
    setup::CategorySelection categories;

    static SeriesSelections read(const QString& seriesFolder);
};

/// Entries without categories are passed over. A series that scores by laps alone has just its general.
std::vector<ListEntry> listEntries(
    const common::RegistreChallenge& settings, const common::RegistreCursa& divided, const SeriesSelections& stored);

/// Whose points rank these categories among themselves. Those by category say nothing across two of them.
Strand strandOf(const common::CategorySet& categories, const common::RegistreChallenge& settings,
    const common::RegistreCursa& divided, const SeriesSelections& stored);

LapGroups lapGroupsOf(const common::RegistreCursa& race, common::RaceKind kind);
/// The race has several groups with categories.
bool hasLapGroups(const common::RegistreCursa& race, common::RaceKind kind);
/// The race whose groups or courses the general has.
struct DividedRace {
    size_t place = 0; ///< among the races of the series
    common::RegistreCursa record = {}; ///< of lap groups only the categories, also those of earlier races
    common::RaceKind kind = {};
};

/// Adds the categories that only earlier races had, as far as somebody is listed in them. The latest of these races
/// comes first.
void keepAbsentCategories(std::vector<LapGroups> earlier, const Standings& standings, DividedRace& divided);

/// It is the latest with several courses, or with several groups where points are given by these alone. A time trial
/// has none, and in a final all may ride together. A course may be left out once: of races with courses it is the
/// latest with most. Where no race is divided so it is the last one.
template <class Race> // with `record` and `kind`
DividedRace dividedRace(const std::vector<Race>& races, const Standings& standings)
{
    const bool isByLapGroups = strandOfGeneral(standings.settings) == Strand::lapGroup;
    const auto hasCourses = [](const Race& race) { return race.record.repeatsCategories(); };
    const auto hasGroups
        = [&](const Race& race) { return isByLapGroups && !hasCourses(race) && hasLapGroups(race.record, race.kind); };
    const auto latestFirst = races | std::views::reverse;
    auto latest
        = std::ranges::find_if(latestFirst, [&](const Race& race) { return hasCourses(race) || hasGroups(race); });
    if (latest == latestFirst.end())
        latest = latestFirst.begin();
    else if (hasCourses(*latest))
        latest = std::ranges::max_element(
            latestFirst, {}, [&](const Race& race) { return hasCourses(race) ? coursesOf(race.record).size() : 0; });
    DividedRace divided{size_t(&*latest - races.data()), latest->record, latest->kind};
    if (hasGroups(*latest)) {
        std::vector<LapGroups> earlier;
        for (const Race& race : std::ranges::subrange(latest + 1, latestFirst.end()) | std::views::filter(hasGroups))
            earlier.push_back(lapGroupsOf(race.record, race.kind));
        keepAbsentCategories(earlier, standings, divided);
    }
    return divided;
}

ListEntry generalEntry(const common::RegistreChallenge& settings, const common::RegistreCursa& divided);
/// That of the categories of one of its races, or of one of its courses.
ListEntry generalOfRace(
    const common::RegistreChallenge& settings, const common::RegistreCursa& divided, common::RaceKind kind, int race);
/// Where points are given by lap groups alone, those of two groups say nothing of each other, and each group of the
/// divided race has its own general. Behind them come the categories that only other races had. Generals without riders
/// are left out, so that the first one has winners. None in any other series.
std::vector<ListEntry> generalsOfLapGroups(
    const Standings& standings, const common::RegistreCursa& divided, common::RaceKind kind);
/// All that together make the general of a series, with places of their own: those of its lap groups, or of its
/// courses. Prizes are for the first.
std::vector<ListEntry> generalsOf(
    const Standings& standings, const common::RegistreCursa& divided, common::RaceKind kind);
std::vector<Selection> generalSelections(
    const Standings& standings, const common::RegistreCursa& divided, common::RaceKind kind);

using setup::countedCategories;

}
