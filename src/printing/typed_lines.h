#pragma once
#include "printing/pages.h"

/// What the lines of a report are: headings, titles of columns, rows. Reports are plain text and do not say it.
namespace printing {

/// A line of the report, told for what it is.
struct TypedLine {
    PrintedLine::Style style;
    QString text;
    bool breaksPage = false;
    bool isEvent = false; ///< names an event of a track meeting, whose riders follow
};

/// A heading or an event.
bool namesATable(const TypedLine& line);

/// Without those at the end that say nothing.
std::vector<TypedLine> typedLines(const Listing& listing);

bool isFixedPitch(const TypedLine& line);
qsizetype indentOf(const QString& text);
/// Other rules underline a sum or wait for a signature, and stay where they are.
bool spansThePage(const QString& rule);

/// Lines without a blank one among them; each part goes up to the next one.
struct Table {
    size_t heading; ///< what names it, with all that stands between that and the titles
    size_t titles;
    size_t rows;
    size_t end;
    size_t closed; ///< behind the count of its rows, where that follows
};

std::vector<Table> tablesOf(const std::vector<TypedLine>& lines);

}
