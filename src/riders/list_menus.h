#pragma once
#include "riders/rider_list.h"

/// All menus of the rider list: their entries, for which lists they are there, and what they do.
namespace riders {

enum class Command {
    none, ///< not built yet: the entry is off

    // The list
    showCategories, ///< `about`: the word of a race category
    chooseMaster, ///< `about`: its name
    search, ///< `index`: the place in listSearches()
    filter, ///< `index`: the number of the filter
    directors, ///< of the teams
    pageHeader, ///< of printed lists
    leave,

    // Riders
    newRider,
    editRider,
    deleteRiders,
    changeBib,
    changeCategory,
    changeTransponder,
    changeWholeCategory,
    changeClub,
    changeSponsor,

    // Many at once
    bulkChange, ///< by name and index, see bulkChange()
    mark, ///< `about`: the column; `index` among bulkMarks()
    numberBibs, ///< `index`: 1 to 5

    // The whole table
    backup,
    restore,
    restoreAutomatic,
    empty,
    loadMaster,
};

/// What has to be there before an entry can be chosen.
enum class Needs {
    nothing,
    riders, ///< somebody is listed
    wholeList, ///< no filter is on
    ridersAndWholeList,
};

struct MenuEntry {
    const char* name = nullptr; ///< the given one; without it a line between others
    int index = -1;
    QString caption = {};
    Command command = Command::none;
    Needs needs = Needs::ridersAndWholeList;
    When when = When::always;
    QString about = {};
    std::vector<MenuEntry> entries = {}; ///< of a menu within the menu

    bool isLine() const { return !name; }
    bool isMenu() const { return !entries.empty(); }
};

/// The menus of this list from left to right, without what does not belong there. `categories`
/// are the words of the race categories.
std::vector<MenuEntry> listMenus(const ListSetting& setting, const QStringList& categories);

/// Whether the entry can be chosen now.
bool isOpen(const MenuEntry& entry, bool hasRiders, bool isFiltered);

}
