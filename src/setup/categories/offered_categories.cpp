#include "setup/categories/offered_categories.h"

#include "common/race/race_folder.h"
#include "platform/files/paths.h"

#include <algorithm>

namespace setup {

namespace {

common::CategorySet codesOf(const std::vector<racedata::Category>& categories)
{
    QStringList codes;
    for (const auto& category : categories)
        codes.append(category.categoria);
    return common::CategorySet(codes);
}

/// Of a series the first one; an empty one for masters.
common::RegistreCursa raceOf(const QString& folder)
{
    auto race = common::recordIn(folder);
    if (const QStringList races = common::raceFolderNames(folder); !race && !races.isEmpty())
        race = common::recordIn(platform::joined(folder, races.front()));
    return race.value_or(common::RegistreCursa());
}

}

OfferedCategories offeredCategories(
    const platform::Database& database, const common::CategorySet& chosen, const QString& raceCategory)
{
    OfferedCategories offered;
    common::RegistreCursa race = raceOf(platform::folderOf(database.path()));
    if (!raceCategory.isEmpty())
        race.categoriaCursa = raceCategory;
    offered.raceCategory = race.categoriaCursa;
    offered.season = race.season();
    offered.all = racedata::categoriesOpenTo(database, {});
    const common::CategorySet known = codesOf(offered.all);
    for (const QString& code : chosen.codes())
        if (!known.contains(code)) {
            racedata::Category unknown;
            unknown.categoria = code;
            offered.all.push_back(unknown);
        }
    const common::CategorySet wanted = codesOf(racedata::categoriesOpenTo(database, offered.raceCategory)).with(chosen);
    std::copy_if(offered.all.begin(), offered.all.end(), std::back_inserter(offered.open),
        [&](const auto& category) { return wanted.contains(category.categoria); });
    return offered;
}

QString birthYears(const racedata::Category& category, int season)
{
    return category.id ? QString("%1 - %2").arg(season - category.Edad_Inicial).arg(season - category.Edad_Final)
                       : QString();
}

}
