#pragma once
#include "riders/list/rider_list.h"

#include <QDate>

/// What the rest of the program, and a later recovery, finds when the rider list has been left.
namespace riders {

/// The lists and the registration files of a race, of the riders shown. Returns what could not be written.
QStringList writeListFiles(const RiderList& list, const common::Installation& installation);

/// Who has become too old for his category since he was given it.
std::vector<racedata::Rider> outgrownRiders(const RiderTable& table);

/// The race gets its number of riders, its teams and the missing numbers of its riders; copies of
/// the list go into its folder and its database, and in a stage race into the other stages.
/// Licence holders only get their numbers and copies.
/// Returns what could not be written and whatever else the operator has to know; of the `outgrownRiders` he knows those
/// whom he has left so before.
QStringList leaveList(const RiderTable& table, QDate day, const std::vector<racedata::Rider>& leftSo = {});

/// If a power cut has kept the list of a stage race from it, whichever stage `race` is. Throws a Failure that names
/// what the operator has to know.
void leaveInterruptedList(const common::Race& race);

}
