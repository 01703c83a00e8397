#pragma once
#include "printing/race/rider_columns.h"

/// The web page of a classification: one table for each list of riders or teams. Every row
/// begins by closing the one before it, so that later lists can go on with the same table.
namespace printing {

enum class PageTable { times, points, teams };

/// With the style sheet, so that the page is one file.
QStringList pageHeading(const QString& title);
/// The picture above the tables; `address` is empty without one.
QStringList pageBody(const QString& address);
QStringList pageEnd();

QStringList capcaleraTaulaHTML(const ClassifiedRace& race, const QString& title, PageTable table);
QStringList filaTaulaHTML(const RiderRow& row, PageTable table, double points = 0);
QStringList filaTaulaHTML(const racedata::Team& team);

}
