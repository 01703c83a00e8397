#pragma once
#include "printing/listing.h"
#include "screens/display/ranked_lists.h"

namespace screens {

/// A list of the screen as it stands, for the printer. `group` is the title of a category group, empty for the whole
/// race; the general has its own times.
printing::Listing provisionalReport(const common::Installation& installation, const QString& folder,
    const ShownRace& race, const Riders& riders, const QString& group, bool isGeneral);

}
