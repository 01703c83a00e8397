#pragma once
#include "timetrial/start/start_data.h"

#include <set>

/// The starts of the list go over to another race clock, as when one that counted from 0 is to read the hour.
namespace timetrial {

/// Whether the race clock reads another time at the first start by `typed` than by the stored start data, which the
/// starts of the list count by.
bool movesClock(const Trial& trial, const DadesCRI& typed);
/// Whether that is all, while new intervals would take away starts that were put off, or those that riders have left
/// by.
bool movesOnlyClock(const Trial& trial, const DadesCRI& typed);
/// After that the start times go from the former first start to the new one, with their gaps. These are the ids of
/// riders who are under way or timed, and would get another start and time by it.
std::set<int> movedUnderWay(const Trial& trial, RaceTime formerFirst, RaceTime first);
enum class StartsMoved { all, notUnderWay };
/// Stores the data, and moves the starts to their first one: both or neither. Who has a start by the new clock already
/// keeps it. Gives what the operator must know, such as whose time is gone.
QString traslladaSortides(Trial& trial, const DadesCRI& data, StartsMoved which = StartsMoved::all);

}
