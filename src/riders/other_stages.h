#pragma once
#include "riders/rider_table.h"

/// In a stage race every stage has a list of its own, and so has its master. Only the identity number
/// says which rows of them are the same rider.
namespace riders {

/// The other stages and the master of a stage race; none for any other race.
QStringList databasesOfTheTour(const common::Race& race);

/// As `table.store(work)`, for work that may give riders other identity numbers: the whole stage race gets
/// them too. When one of its databases cannot be changed, nothing is stored.
void storeWithIdentities(const RiderTable& table, const std::function<void(platform::Transaction&)>& work);

}
