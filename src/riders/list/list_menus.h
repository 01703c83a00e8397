#pragma once
#include "racedata/entries/marks.h"
#include "riders/changes/bulk_changes.h"
#include "riders/list/rider_list.h"

#include <variant>

/// All menus of the rider list: their entries, for which lists they are there, and what they do.
namespace riders {

struct ImportFormat;

enum class ListAction {
    none, ///< a menu, or what this computer cannot do

    // The list
    showCategories, ///< `about`: the word of a race category
    chooseMaster, ///< `about`: its name
    search,
    filter,
    directors, ///< of the teams
    trackEvents, ///< in which the current rider rides
    pageHeader, ///< of printed lists
    calculator,
    openMenu, ///< of a button of the toolbar; `about`: the menu's name
    focusEntry, ///< the focus goes to the box that enters riders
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
    toggleMark, ///< the one chosen on the toolbar
    sanction,
    enterClub, ///< more riders of his club or sponsor

    // Many at once
    bulkChange,
    mark, ///< `about`: the column
    numberBibs,

    categoryByBirth,
    clearCupPointsOfYear,
    markFederated,
    sponsorAsClub,
    swapTeams,
    startOffsets,
    startControl,
    splitRace,

    // Masters
    mergeMaster, ///< `about`: the source's name
    passToMaster, ///< `about`: the target's name
    keepNewRiders,
    compareData, ///< `about`: the master's name, where it is not the one in use
    compareBibs,
    compareLicence,

    // In and out
    importFile,
    importRegistration,
    importOtherRace,
    importSeriesMaster,
    paste,
    exportTextCopy,
    exportDatabase,
    exportTransponders,
    exportBibs,
    exportTeamMarks,
    exportSponsors,
    workbook,
    workbookToEdit,

    // Listings of the riders, by the entry's index
    printRiders,
    editRiders,
    wordRiders,
    printout,

    // Listings of the teams; `about`: the file
    printTeams,
    editTeams,
    wordTeams,
    cupEntries,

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
    nothingAtAll, ///< it stays open while sanctions are marked
    riders, ///< somebody is listed
    wholeList, ///< no filter is on
    ridersAndWholeList,
    ridersAndClas1, ///< the first special classification has a name
    chosenRace, ///< and no filter; where riders say in which race they ride, a button must have said it
};

/// How the list stands at the moment.
struct ListState {
    bool hasRiders = true;
    bool isFiltered = false;
    bool awaitsRace = false;
    bool marksSanctions = false; ///< which closes nearly everything else
    bool hasClas1 = true;

    bool has(Needs needs) const;
};

struct MenuEntry {
    /// Which one it is, for the actions of which there are many.
    using Subject = std::variant<std::monostate, const ListSearch*, const ListFilter*, BulkChange, racedata::BulkMark,
        BibNumbering, const ImportFormat*>;

    const char* name = nullptr; ///< with `index` its object name; without it a separator
    int index = -1;
    std::variant<QString, platform::Text> caption = {};
    ListAction action = ListAction::none;
    Needs needs = Needs::riders;
    When when = When::always;
    QString about = {};
    std::vector<MenuEntry> entries = {}; ///< of a menu within the menu
    Subject subject = {};

    bool isLine() const { return !name; }
    bool isMenu() const { return !entries.empty(); }
    /// Its caption. A sheet is named after it in the language of its race, unless the caption was put together.
    QString said(platform::Language language = platform::language()) const;
};

/// The menus of this list from left to right, without what does not belong there. `categories`
/// are the words of the race categories.
std::vector<MenuEntry> listMenus(const ListSetting& setting, const QStringList& categories);

/// A button of the toolbar.
struct ListTool {
    MenuEntry entry;
    QString tip = {};
    const char* picture = nullptr; ///< in data/pictures
    bool stays = false; ///< pressed, and works on every rider who is chosen then
};
/// From left to right; one without a name is a separator.
std::vector<ListTool> listTools(const ListSetting& setting);

}
