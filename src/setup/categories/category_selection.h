#pragma once
#include "common/office/installation.h"
#include "common/race/race.h"
#include "common/values/category_set.h"

#include <vector>

/// A category selection: the category sets that are classified one by one after the general
/// classification, each under a title of its own. Prize groups are kept in the same form.
namespace setup {

struct CategoryEntry {
    QString title;
    common::CategorySet categories;
    bool operator==(const CategoryEntry&) const = default;
};
using CategorySelection = std::vector<CategoryEntry>;

/// Two lines an entry: title and categories. Nothing when the file is missing or cut short.
std::optional<CategorySelection> readSelection(const QString& path);
void writeSelection(const QString& path, const CategorySelection& selection);
/// For a race without a selection.
CategorySelection eachCategoryAlone(const common::CategorySet& categories);

/// The races of an event have winners of their own: an entry whose categories ride in several of them becomes one for
/// each. `races` are their names and categories.
CategorySelection dividedByRaces(const CategorySelection& entries, const CategorySelection& races);

/// Where a selection lies, and the one from which new races or challenges of the same
/// category start.
struct SelectionFiles {
    QString own;
    QString preset;

    static SelectionFiles ofRace(const common::Race& race);
    /// The same for a race of another category.
    static SelectionFiles ofRace(const common::Race& race, const QString& category);
    /// The general selection of a challenge or stage race, or that of its groups of categories.
    enum class Which { categories, groups };
    static SelectionFiles ofChallenge(
        const common::Folders& folders, const QString& challengeFolder, const QString& category, Which which);

    /// The own one, else the preset, else none.
    CategorySelection read() const;
    /// Nobody has chosen others than those of the preset.
    bool areUsual() const;
    /// The own one is there, but cut short.
    bool isDamaged() const;
};

/// Where riders under 21 count as under 23, they have no list of their own and join that one.
common::CategorySet countedCategories(const common::CategorySet& categories, const common::RegistreCursa& race);

/// As the race's folder holds it; the preset stands in only for a damaged one.
CategorySelection categorySelection(const common::Race& race);

}
