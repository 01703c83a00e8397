#include "challenge/lists/kept_groups.h"

#include <algorithm>
#include <optional>

namespace challenge {

using common::CategorySet;

namespace {

/// The record of a race has room for so many.
constexpr size_t mostGroups = 9;

bool haveCommon(const CategorySet& some, const CategorySet& others)
{
    return std::ranges::any_of(some.codes(), [&](const QString& code) { return others.contains(code); });
}

CategorySet absentFrom(const LapGroups& groups, const CategorySet& categories)
{
    QStringList absent = categories.codes();
    for (const CategorySet& group : groups)
        absent.removeIf([&](const QString& code) { return group.contains(code); });
    return CategorySet(absent);
}

ptrdiff_t groupsWith(const CategorySet& categories, const LapGroups& race)
{
    return std::ranges::count_if(race, [&](const CategorySet& group) { return haveCommon(group, categories); });
}

/// In one of the races both took part, and not all in one group.
bool rodeApart(const CategorySet& some, const CategorySet& others, const std::vector<LapGroups>& races)
{
    return std::ranges::any_of(races, [&](const LapGroups& race) {
        return groupsWith(some, race) > 0 && groupsWith(others, race) > 0 && groupsWith(some.with(others), race) > 1;
    });
}

/// Whoever once rode apart from the others is a part of his own.
std::vector<CategorySet> partsOf(const CategorySet& categories, const std::vector<LapGroups>& races)
{
    std::vector<CategorySet> parts;
    for (const QString& code : categories.codes()) {
        const CategorySet category(QStringList{code});
        const auto isHis = [&](const CategorySet& part) { return !rodeApart(part, category, races); };
        if (const auto part = std::ranges::find_if(parts, isHis); part != parts.end())
            *part = part->with(category);
        else
            parts.push_back(category);
    }
    return parts;
}

std::vector<CategorySet*> companionsOf(
    const CategorySet& absent, const CategorySet& lastGroup, LapGroups& groups, const std::vector<LapGroups>& races)
{
    std::vector<CategorySet*> companions;
    for (CategorySet& group : groups)
        if (haveCommon(group, lastGroup) && !rodeApart(group, absent, races))
            companions.push_back(&group);
    return companions;
}

/// Groups move forward where one in front of them is absent, so that their own place is the last one that they had.
/// A new group has none.
std::optional<ptrdiff_t> ownPlace(const CategorySet& group, const std::vector<LapGroups>& races)
{
    const auto hasThem = [&](const CategorySet& other) { return haveCommon(other, group); };
    std::optional<ptrdiff_t> last;
    for (const LapGroups& race : races)
        if (const auto found = std::ranges::find_if(race, hasThem); found != race.end())
            last = std::max(last, std::optional(found - race.begin()));
    return last;
}

/// The first group has the general prizes, also while it is absent.
void insertInOrder(const CategorySet& kept, LapGroups& groups, const std::vector<LapGroups>& races)
{
    const auto keptPlace = ownPlace(kept, races);
    const auto comesBefore = [&](const CategorySet& group) {
        const auto place = ownPlace(group, races);
        return place && place <= keptPlace;
    };
    groups.insert(std::find_if(groups.rbegin(), groups.rend(), comesBefore).base(), kept);
}

}

LapGroups withAbsentCategories(const LapGroups& today, const std::vector<LapGroups>& earlier)
{
    LapGroups groups = today;
    for (const LapGroups& race : earlier)
        for (const CategorySet& lastGroup : race)
            for (const CategorySet& absent : partsOf(absentFrom(groups, lastGroup), earlier)) {
                const std::vector<CategorySet*> companions = companionsOf(absent, lastGroup, groups, earlier);
                if (companions.size() == 1)
                    *companions.front() = companions.front()->with(absent);
                else if (groups.size() < mostGroups)
                    insertInOrder(absent, groups, earlier);
            }
    return groups;
}

}
