#pragma once
#include "platform/ui/grids/grid.h"
#include "results/reports/result_lists.h"

/// Which columns the classification window shows of riders and teams.
namespace results {

enum class ColumnView {
    ofList, ///< what the list goes by
    times,
    prizes,
    points,
};

std::vector<platform::Column<racedata::Rider>> riderColumns(
    const printing::ClassifiedRace& race, const ResultList& list, ColumnView view);

std::vector<platform::Column<racedata::Team>> teamColumns(const printing::ClassifiedRace& race, const ResultList& list);

}
