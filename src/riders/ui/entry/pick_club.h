#pragma once
#include "platform/ui/windows/window.h"
#include "riders/changes/bulk_changes.h"
#include "riders/entry/club_search.h"

#include <optional>

/// The list of the clubs, or of the sponsors, whose name holds a text: to choose one, or to
/// change what they are called.
namespace riders {

/// Where the list looks: at first in `listed`, then wherever its buttons lead. Somebody who picks a club begins in
/// `other` when there is none in `listed`.
struct ClubTables {
    RiderTable listed;
    std::optional<RiderTable> other = {}; ///< one button changes between the two
    std::optional<RiderTable> masterGeneral = {};
};

/// Answers once: nobody when the list is left without a choice.
platform::Window& pickClub(QWidget* opener, const ClubTables& tables, const ClubSearch& search,
    platform::Reply<std::optional<FoundClub>> picked);

enum class ClubChange {
    nom, ///< the chosen club gets another name
    publicitat, ///< the riders of the chosen club get another sponsor
    fusio, ///< all listed clubs become the chosen one
    unificacio, ///< all riders of the chosen club get its sponsor
};
/// The change goes to `tables.listed`, whichever table the club was chosen from; only clubs are
/// merged where they are shown. Names change in all of it, sponsors for the riders of the
/// categories searched. In the last two `other` is the challenge's master, behind a button, and
/// only the button "Canviar" changes anything. Answers once, with nobody when nothing was changed.
void changeClub(QWidget* opener, ClubChange change, const ClubTables& tables, const ClubSearch& search,
    platform::Reply<ManyChanged> changed);

}
