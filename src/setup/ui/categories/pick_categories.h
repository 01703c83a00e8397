#pragma once
#include "common/values/category_set.h"
#include "platform/ui/commands/handlers.h"
#include "racedata/categories/category_table.h"

/// The windows in which categories are picked. They offer those that are open to the race of
/// the database, all others behind a button, and read them at once. Left with Esc or Cancel
/// they hand back nothing: what the caller had stays.
namespace setup {

/// A group of categories; never an empty one. A series has to say for which kind of race. `about` is shown: what they
/// are for, where the opener does not say it.
void pickCategories(QWidget* opener, const platform::Database& database, const common::CategorySet& chosen,
    platform::Reply<common::CategorySet> picked, const QString& raceCategory = {}, const QString& about = {});

/// The same for a group that may lose all that it has to others.
void pickCategoriesOrNone(QWidget* opener, const platform::Database& database, const common::CategorySet& chosen,
    platform::Reply<common::CategorySet> picked);

/// The same to limit a list of riders, if wanted to the pre-registered ones among them.
struct CategoryFilter {
    common::CategorySet categories;
    bool nomesPreinscrits = false;
};
void pickCategoryFilter(QWidget* opener, const platform::Database& database, platform::Reply<CategoryFilter> picked);

/// One category.
struct CategoryQuestion {
    QString asked; ///< "Canviar la categoria del corredor seleccionat"
    QString about = {}; ///< whom it is about: "( 12 - Vidal Roca, Oriol )"
    QString current = {}; ///< the code that he has now
};
void pickCategory(QWidget* opener, const platform::Database& database, const CategoryQuestion& question,
    platform::Reply<racedata::Category> picked);

}
