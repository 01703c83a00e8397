#pragma once
#include "riders/exchange/import_lines.h"
#include "riders/list/rider_list.h"

namespace riders {

/// Whom the list does not show.
struct RidersElsewhere {
    int unlisted = 0; ///< of other categories or races than those in view
    int notAdmitted = 0; ///< of categories that no race has

    static RidersElsewhere of(const RiderList& list);
};

/// What came of an import, and then what the operator should look at: riders who are not in view, as there were fewer
/// `before`, and bibs that stand there twice.
QStringList outcomeOf(const ImportReport& report, const RiderList& list, const RidersElsewhere& before);

}
