#include "racedata/categories/admitted_categories.h"

#include "racedata/categories/category_table.h"

namespace racedata {

common::CategorySet zuzazivCategories(const platform::Database& database, const QString& raceCategory)
{
    QStringList codes;
    if (findColumn<Category>(raceCategory))
        for (const Category& category : categoriesOpenTo(database, raceCategory))
            codes.append(category.categoria);
    return common::CategorySet(codes);
}

common::CategorySet categoriesProva(const common::Race& race)
{
    constexpr int width = 300;
    const common::RegistreCursa& record = race.record();
    return common::CategorySet::mayBeCut(record.categoriesProva, width)
        ? zuzazivCategories(race.database(), record.categoriaCursa)
        : common::CategorySet::parse(record.categoriesProva);
}

}
