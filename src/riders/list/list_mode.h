#pragma once
#include "riders/list/list_changes.h"
#include "riders/list/list_menus.h"
#include "riders/list/quick_entry.h"

namespace riders {

/// What happens to a rider who is chosen in the list: the command of a pressed button, a mark, or a
/// sanction. There is one mode at a time, or none.
struct ListMode {
    Command command = Command::none;
    const ListMark* mark = nullptr; ///< for `toggleMark`

    bool operator==(const ListMode&) const = default;

    /// Those in which its work is seen, where the usual ones lack it.
    std::optional<ColumnSet> columns() const
    {
        if (command == Command::changeTransponder)
            return ColumnSet::transponders;
        return mark ? mark->columns : std::nullopt;
    }

    /// `entry` says what the box that enters riders takes; nothing while there is none to type in.
    Command onDoubleClick(std::optional<EntryBy> entry) const
    {
        if (command != Command::none)
            return command;
        return entry && *entry != EntryBy::corredor ? Command::enterClub : Command::editRider;
    }

    Command onEnter(std::optional<EntryBy> entry) const
    {
        return entry && command == Command::none ? Command::takeEntry : onDoubleClick(entry);
    }
};

}
