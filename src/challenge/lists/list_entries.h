#pragma once
#include "challenge/lists/rider_lists.h"
#include "setup/categories/category_selection.h"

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
    /// For windows and names of sheets: with the course, where a category has two.
    QString captionIn(platform::Language language) const;
    QString caption() const { return captionIn(platform::language()); }

    bool operator==(const ListEntry&) const = default;
};

/// As the series' folder holds them.
struct SeriesSelections {
    setup::CategorySelection groups;
    setup::CategorySelection categories;

    static SeriesSelections read(const QString& seriesFolder);
};

/// Entries without categories are passed over. A series that scores by laps alone has just its general. `divided` is
/// the race whose courses that has, see `generals.h`.
std::vector<ListEntry> listEntries(
    const common::RegistreChallenge& settings, const common::RegistreCursa& divided, const SeriesSelections& stored);

/// Whose points rank these categories among themselves. Those by category say nothing across two of them.
Strand strandOf(const common::CategorySet& categories, const common::RegistreChallenge& settings,
    const common::RegistreCursa& divided, const SeriesSelections& stored);

/// That of the whole series, or of its main course.
ListEntry generalEntry(const common::RegistreChallenge& settings, const common::RegistreCursa& divided);

using setup::countedCategories;

}
