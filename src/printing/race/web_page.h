#pragma once
#include "printing/race/rider_columns.h"

/// The web page of a classification: one table for each list of riders or teams. Every row
/// begins by closing the one before it, so that later lists can go on with the same table.
namespace printing {

enum class PageTable { times, points, teams };

/// A text between tags: what it holds can be no tag, and its letters come out right in every browser.
QString escapedForWeb(const QString& text);

/// A column's title in white letters; `before` is the rest of the cell's opening tag.
QString titleCell(const char* before, const QString& title);

/// "Clàssica dels Ports - Cursa 2": an event has a page for each of its races.
QString pageTitle(const ClassifiedRace& race);
/// With the style sheet, one of `data/`, so that the page is one file.
QStringList pageHeading(const QString& title, const QString& styles = "web.css");
/// The picture above the tables; `address` is empty without one.
QStringList pageBody(const QString& address);
QStringList pageEnd();

/// `result` stands over the last column of a table of teams.
QStringList capcaleraTaulaHTML(
    const ClassifiedRace& race, const QString& title, PageTable table, Title result = Title::time);
QStringList filaTaulaHTML(const RiderRow& row, PageTable table, const QString& points = {});
QStringList filaTaulaHTML(const racedata::Team& team, const QString& result);

}
