#pragma once
#include "racedata/conditions.h"
#include "racedata/rider.h"

/// Riders' categories: by birth year, by regulation, and as reports spell them.
namespace racedata {

/// From a UCI code such as ESP19950131; nothing when it holds no year.
std::optional<int> anyNaixement(const QString& codiUCI);

/// Every rider of a category, or without one, gets another one; the number of riders.
int canviaCategoria(platform::Transaction& transaction, const QString& table, const QString& from, const QString& to);

/// Riders of a category (any, when `from` is empty) who were born in these years get another one.
struct AgeChange {
    QString from;
    QString to;
    int firstYear;
    int lastYear;
};
/// Men under 23 become under 21, women elite under 23.
AgeChange sub23Sub21(int year);
AgeChange fEliteFS23(int year);
/// `ids` are the riders that the list shows; the others keep their category.
int canviaCategoriaPerAnys(
    platform::Transaction& transaction, const QString& table, const std::vector<int>& ids, const AgeChange& change);

/// "young" up to the juniors, or "master"; nobody is soon the other. Empty for categories between them.
QString ageGroupOf(const QString& category);

/// As reports spell it: "JUNIO" as "JUNIOR". Other codes stay.
QString nomCategoria(const QString& code);

}
