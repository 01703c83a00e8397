#include "platform/ui/grids/open_cell.h"

#include "platform/ui/boxes/entry_box.h"
#include "platform/ui/grids/grid.h"

namespace platform {

bool takesOpenCell(Grid& grid)
{
    const auto* cell = grid.isEditing() ? qobject_cast<EntryBox*>(grid.window()->focusWidget()) : nullptr;
    return !cell || !cell->isModified() || grid.storeEdited();
}

}
