#pragma once
#include "common/race/race.h"

/// Prize lists with their amounts that are kept for other races, each in a folder of its own
/// below the prize folder. A name that cannot be a folder's is a Failure that says why.
namespace setup {

QStringList prizeSets(const common::Installation& installation);
QString prizeSetFolder(const common::Installation& installation, const QString& name);
bool hasPrizeSet(const common::Installation& installation, const QString& name);

/// A new set with the usual tables of a kind of race, without amounts.
void createPrizeSet(const common::Installation& installation, const QString& name, common::RaceCategory category);
/// What the race pays, under this name; a set of the same name gives way.
void storePrizeSet(const common::Race& race, const QString& name);
/// Into the race, in place of what it paid.
void restorePrizeSet(const common::Race& race, const QString& name);
void renamePrizeSet(const common::Installation& installation, const QString& from, const QString& to);
void removePrizeSet(const common::Installation& installation, const QString& name);

}
