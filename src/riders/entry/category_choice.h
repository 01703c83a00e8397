#pragma once
#include "common/values/category_set.h"
#include "racedata/categories/category_table.h"
#include "racedata/rider.h"

/// Which category a rider gets, and whether he still fits it.
namespace riders {

/// A category that is chosen anew also decides the sex.
void chooseCategory(racedata::Rider& rider, const QString& category);
/// One that the program proposes leaves a sex that was chosen.
void proposeCategory(racedata::Rider& rider, const QString& category);

/// Those of them that the races have, or all where none is.
QStringList preferably(const common::CategorySet& raced, const QStringList& categories);
/// The first one for riders of this sex, else the first of all.
QString firstOfSex(const QStringList& categories, const QString& sexe);
bool isOfAge(const racedata::Category& category, int age);
/// The first one in which the birth year of the UCI code falls, of the rider's sex where that is known and has one;
/// empty where there is none. Women may ride among the men. Those that the races have come before all others.
QString categoryOfAge(const std::vector<racedata::Category>& categories, const QString& codiUCI, int thisYear,
    const QString& sexe = {}, const common::CategorySet& raced = {});
/// The same, else the first of all.
QString categoryByBirthYear(const std::vector<racedata::Category>& categories, const QString& codiUCI, int thisYear,
    const QString& sexe = {}, const common::CategorySet& raced = {});
/// From the birth year in a UCI code; nothing when it can't be an age of a rider.
std::optional<int> ageOf(const QString& codiUCI, int thisYear);
/// A season has begun since he was given it for which he is too old.
bool hasOutgrownCategory(const racedata::Rider& rider, const std::vector<racedata::Category>& categories, int season);

}
