#pragma once
#include "platform/ui/windows/window.h"
#include "riders/entry/rider_search.h"

#include <optional>

/// The list from which a rider is chosen whose surname, club or sponsor somebody has typed.
namespace riders {

struct PickedRider {
    racedata::Rider rider; ///< his whole row
    bool deMasterGeneral = false; ///< he stands in the principal master
};

/// Answers once: nobody when the list is left without a choice, by Esc too. With `masterGeneral`
/// a button lists those whom the same search finds in the principal master.
platform::Window& pickRider(QWidget* opener, const RiderTable& table, const RiderSearch& search,
    platform::Reply<std::optional<PickedRider>> picked, const std::optional<RiderTable>& masterGeneral = {});

}
