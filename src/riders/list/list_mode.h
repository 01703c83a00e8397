#pragma once
#include "riders/changes/list_changes.h"
#include "riders/list/list_menus.h"
#include "riders/list/quick_entry.h"

namespace riders {

/// What happens to a rider who is chosen in the list: the command of a pressed button, a mark, or a
/// sanction. There is one mode at a time, or none.
struct ListMode {
    ListAction action = ListAction::none;
    const ListMark* mark = nullptr; ///< for `toggleMark`

    bool operator==(const ListMode&) const = default;

    /// Those in which its work is seen, where the usual ones lack it.
    std::optional<ColumnSet> columns() const
    {
        if (action == ListAction::changeTransponder)
            return ColumnSet::transponders;
        if (action == ListAction::sanction)
            return ColumnSet::sancions;
        return mark ? mark->columns : std::nullopt;
    }

    /// `entry` says what the box that enters riders takes; nothing while there is none to type in.
    ListAction onDoubleClick(std::optional<EntryBy> entry) const
    {
        if (action != ListAction::none)
            return action;
        return entry && *entry != EntryBy::corredor ? ListAction::enterClub : ListAction::editRider;
    }

    ListAction onEnter(std::optional<EntryBy> entry) const
    {
        return entry && action == ListAction::none ? ListAction::focusEntry : onDoubleClick(entry);
    }
};

}
