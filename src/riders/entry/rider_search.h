#pragma once
#include "common/values/category_set.h"
#include "riders/rider_table.h"

namespace riders {

/// Riders looked for by what somebody typed, to choose one of them.
struct RiderSearch {
    enum class By {
        cognom, ///< surnames that begin so
        dorsal,
        codiUCI,
        club, ///< the whole club
        publicitat, ///< the whole sponsor
        beginningOfClub,
        all,
    };
    By by = By::cognom;
    QString text = {};
    common::CategorySet categories = {}; ///< none: all
    int last = 0; ///< picked before, of a whole club: its list goes on with him
};

/// What a list shows of him.
struct FoundRider {
    int id;
    int dorsal;
    QString cognom1;
    QString cognom2;
    QString nom;
    QString categoria;
    QString publicitat;
    QString naixement; ///< the year, which tells namesakes apart
};

/// In the order of surnames and names.
std::vector<FoundRider> cercaCorredors(const RiderTable& table, const RiderSearch& search);

/// Columns of the list; those who are equal there stand in the order of their names.
enum class FoundOrder { dorsal, cognomsNom, categoria, publicitat, naixement };
void ordena(std::vector<FoundRider>& riders, FoundOrder order);

}
