#pragma once
#include "riders/list/list_menus.h"
#include "riders/ui/list/list_desk.h"

/// The riders shown go out: into files, workbooks, listings and printouts.
namespace riders {

/// The file in which a text copy goes out and comes back.
QString textCopyName(const ListDesk& desk);
/// Asks where to, for any of the actions that export a file.
void exportFile(const ListDesk& desk, const MenuEntry& entry);
void makeWorkbook(const ListDesk& desk, const MenuEntry& entry);
void showListing(const ListDesk& desk, const MenuEntry& entry);
void showPrintout(const ListDesk& desk, const MenuEntry& entry);

}
