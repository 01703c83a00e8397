#pragma once
#include "riders/list/list_menus.h"
#include "riders/ui/list/list_desk.h"

namespace riders {

/// Does what an entry of the menus or the toolbar stands for, unless that changes the window's own state:
/// its master, filter, mode or focus.
void runOnList(const ListDesk& desk, const MenuEntry& entry);

/// Asks for what the filter has to know, if anything, and hands it to `start`.
void askForFilter(
    const ListDesk& desk, const ListFilter& filter, const std::function<void(const FilterChoice&)>& start);

/// The first rider who has this text becomes the current one. False when nobody has it: the window says so, and who is
/// still the current one.
bool search(const ListDesk& desk, const ListSearch& by, const QString& text);
/// The same with a text that the operator is asked for.
bool askForSearch(const ListDesk& desk, const ListSearch& by);

}
