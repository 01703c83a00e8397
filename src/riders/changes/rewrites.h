#pragma once
#include "common/office/installation.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/categories/category_table.h"
#include "racedata/entries/clubs.h"
#include "racedata/timing/start_offsets.h"
#include "riders/list/rider_list.h"

/// Changes of many riders, or of their race, that need more than a yes.
namespace riders {

/// Nation or federation take the place of club or sponsor, for classifications by them. The real names wait in a file
/// beside the table until they are restored, whatever else is swapped in meanwhile; a rider who got another club since
/// has that one saved by the next swap.
enum class TeamSwap { nation, federation, restore };
/// The number of riders; a Failure when there is nothing to restore.
int swapTeams(const RiderTable& table, racedata::TeamText which, TeamSwap swap, const common::Folders& folders);

/// Who gets a category by its ages of this year. Women get the women's one of that age, where the race
/// has one.
racedata::AgeGroup bornFor(const RiderList& list, const racedata::Category& category);

/// What the operator should read after riders have got start offsets.
struct OffsetsGiven {
    QString outcome; ///< "30 riders: 0:05:00"
    QString remark; ///< who had one of his own until now
};
/// For the riders shown, in their order.
OffsetsGiven giveStartOffsets(const RiderList& list, const racedata::StartOffsets& offsets);
/// Everybody's start in a time trial becomes his offset.
OffsetsGiven copiaDifTempsSortida(const RiderTable& table);

/// One road race run as two.
struct RaceSplit {
    struct Part {
        common::CategorySet categories;
        double km = 0;
        double laps = 0;

        bool operator==(const Part&) const = default;
    };
    std::array<Part, 2> parts;
    bool halvesPrizes = false;
    bool sharesCourse = false; ///< both ride what the record says of the whole event

    /// These categories ride first, the race's others second. A Failure when one of the two would have none.
    static RaceSplit proposed(const common::Race& race, const common::CategorySet& first);
    void storeIn(common::RegistreCursa& record) const;

    bool operator==(const RaceSplit&) const = default;
};

}
