#include "racedata/categories/category_table.h"

#include "common/stored_names.h"

namespace racedata {

template <>
const std::vector<ColumnOf<Category>>& columnsOf<Category>()
{
    using R = Category;
    static const std::vector<ColumnOf<R>> columns = {
        {"orden", &R::orden},
        {"categoria", &R::categoria, 5},
        {"titulo", &R::titulo, 25},
        {"Edad_Inicial", &R::Edad_Inicial},
        {"Edad_Final", &R::Edad_Final},
        {"INFANTILES", &R::INFANTILES, 1},
        {"ESCUELAS", &R::ESCUELAS, 1},
        {"CADETES", &R::CADETES, 1},
        {"JUNIORS", &R::JUNIORS, 1},
        {"ELITES_SUB23", &R::ELITES_SUB23, 1},
        {"ELITES_UCI", &R::ELITES_UCI, 1},
        {"OPENS", &R::OPENS, 1},
        {"MASTERS_CS", &R::MASTERS_CS, 1},
        {"VETERANOS", &R::VETERANOS, 1},
        {"SOCIAL", &R::SOCIAL, 1},
        {"MOUNTAIN_BIKE", &R::MOUNTAIN_BIKE, 1},
        {"MOUNTAIN_BIKE_KIDs_CUP", &R::MOUNTAIN_BIKE_KIDs_CUP, 1},
        {"CICLOCROSS", &R::CICLOCROSS, 1},
        {"DESCENSO", &R::DESCENSO, 1},
        {"FEMINAS", &R::FEMINAS, 1},
        {"TANDEMS", &R::TANDEMS, 1},
        {"CICLOTURISMO", &R::CICLOTURISMO, 1},
        {"ARBITROS", &R::ARBITROS, 1},
        {"GENERALES", &R::GENERALES, 1},
        {"ACREDITADOS", &R::ACREDITADOS, 1},
        {"ATLETISMO", &R::ATLETISMO, 1},
        {"PISTA", &R::PISTA, 1},
        {"TRIATLON", &R::TRIATLON, 1},
        {"DUATLON", &R::DUATLON, 1},
    };
    return columns;
}

std::vector<Category> categoriesOpenTo(const platform::Database& database, const QString& raceCategory)
{
    const auto columns = columnsNamed<Category>({"orden", "categoria", "titulo", "Edad_Inicial", "Edad_Final"});
    const auto* kind = findColumn<Category>(raceCategory.trimmed());
    const QString open = kind ? QString("WHERE %1='*' ").arg(platform::quotedName(kind->name)) : QString();
    return readRows<Category>(database, tables::categories, columns, open + "ORDER BY orden, id");
}

}
