#pragma once
#include "racedata/conditions.h"
#include "riders/list/list_orders.h"

#include <QDate>

/// The filters of the rider list. One at a time is on; it limits the riders who are listed, or
/// takes the place of the list's categories.
namespace riders {

/// What a filter has to know before it starts.
enum class FilterNeed {
    nothing,
    club, ///< of the current rider, as the next two
    categoria,
    letters, ///< the first two of his licence
    categories, ///< the operator picks them
    categoriesAndPreRegistered,
    provinces,
    raceDay, ///< today for masters
};

struct FilterChoice {
    ListedRider rider = {};
    common::CategorySet categories = {};
    bool nomesPreinscrits = false;
    QStringList provinces = {};
    QDate raceDay = {};
    common::CategorySet admitted = {}; ///< by the race
};

/// A rider as a filter sees him.
struct Candidate {
    const ListedRider& rider;
    const ListedRider* before; ///< in the order of names, as the next one; nobody at the ends of the table
    const ListedRider* behind;
    const FilterChoice& choice;
    const QString& value; ///< what the filter needs, where that is one text or day
};

struct ListFilter {
    int number;
    const char* name; ///< of its menu entry, with the index behind it
    int index;
    platform::Text caption;
    When when;
    FilterNeed need;
    bool (*passes)(const Candidate&);
    platform::Text shown; ///< says in the window what is listed
    const ListOrder* order; ///< in which the riders stand at first
    bool wholeTable = false; ///< not only the categories of the list
    std::optional<ColumnSet> columns = {}; ///< shown while it is on

    bool needsRider() const { return need >= FilterNeed::club && need <= FilterNeed::letters; }
};
const std::vector<ListFilter>& listFilters();

/// Those of a whole table, in the order of their names, whom the filter lets through.
ListRows filtered(const ListRows& byNames, const ListFilter& filter, const FilterChoice& choice);
/// Keeps the riders of these categories; none stand for all.
void keepCategories(ListRows& riders, const common::CategorySet& categories);
/// Menus name a special classification behind its filter.
QString captionOf(const ListFilter& filter, const ListSetting& setting);
/// "Equip: C.C. Vallverd"
QString shownText(const ListFilter& filter, const FilterChoice& choice, const ListSetting& setting);

}
