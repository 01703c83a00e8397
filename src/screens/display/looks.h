#pragma once
#include "screens/display/ranked_lists.h"
#include "screens/table.h"

/// What stands on the display screen, and in which columns. All looks are lines of tables.
namespace screens {

enum class ListId { race, general, groupRace, groupGeneral };

/// Side by side with others, across the screen, or with half the columns in larger type.
enum class ColumnSet { standard, wide, half };

struct Look {
    std::vector<std::vector<ListId>> rows; ///< from top to bottom, each from left to right
    ColumnSet columns = ColumnSet::standard;
    double typeSize = 1; ///< of the lists
    bool withLeaders = false;
    int arrivals = 2; ///< riders in each of the two arrival panels

    bool operator==(const Look&) const = default;
};

/// `layout` is the operator's choice, 0 to 2.
Look lookOf(const ShownRace& race, const RankedLists& lists, int layout);
/// Layouts that would look like the first one are not offered.
bool isOffered(const ShownRace& race, const RankedLists& lists, int layout);

/// The list in the columns of this look. Columns without any content are left out.
ScreenTable tableOf(const Riders& riders, ListId list, const Look& look, const ShownRace& race, bool withArrivals);
/// The first of each category group.
ScreenTable tableOfLeaders(const Riders& leaders);

/// "Vidal, Oriol"
QString shownName(const racedata::Rider& rider);
/// "6", "6*" when tied, "56" behind the mark of who came after the time limit: "FC 56".
QString shownPlace(const racedata::Rider& rider);
/// Nothing for a rider without a time.
QString shownTotal(const racedata::Rider& rider);
/// Behind the first: "+1:05", or "+1 Vt." for who is a lap behind.
QString shownGap(const racedata::Rider& rider);
/// "Classificats: 55". Who came after the time limit has a place, but is not classified.
QString shownCount(const Riders& riders);

}
