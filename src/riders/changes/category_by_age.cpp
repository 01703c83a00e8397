#include "riders/changes/category_by_age.h"

#include "riders/entry/category_choice.h"

namespace riders {

using racedata::Category;

namespace {

/// "F-M30" for "MA-30", or "F-ELI" where women have no categories by age.
QString womensCategoryFor(const RiderList& list, const Category& mens)
{
    const QString beside = racedata::womensCategoryBeside(mens.categoria);
    if (beside.isEmpty() || list.admits(beside) || !list.admits(mens.categoria))
        return beside;
    std::vector<Category> open = racedata::categoriesOpenTo(list.table().database(), {});
    std::erase_if(open, [&](const Category& each) {
        return !list.admits(each.categoria) || !racedata::isWomens(each.categoria) || !isOfAge(each, mens.Edad_Inicial)
            || !isOfAge(each, mens.Edad_Final);
    });
    const auto closest = std::ranges::min_element(
        open, {}, [](const Category& each) { return each.Edad_Final - each.Edad_Inicial; }); // "F-MAS" before "F-ELI"
    return closest == open.end() ? QString() : closest->categoria;
}

}

racedata::AgeGroup bornFor(const RiderList& list, const Category& category)
{
    const int season = list.table().season();
    return {category.categoria, season - category.Edad_Final, season - category.Edad_Inicial,
        womensCategoryFor(list, category)};
}

}
