#pragma once
#include "common/office/print_titles.h"
#include "platform/lists.h"
#include "printing/report_lines.h"

#include <functional>

/// A listing is described by its columns: what each shows of a row, and the title over it.
namespace printing {

using common::Title;
using platform::operator+;

/// Builds one line column by column. What is too long for its column never loses figures: they
/// take the blanks in front of them, then the line grows, and the next blanks make up for it.
class ReportLine {
public:
    ReportLine();

    /// Words are cut to the width and filled with blanks; figures stand right. Without a width
    /// the text stands as it is.
    void addWords(int blanks, int width, const QString& text);
    void addFigures(int blanks, int width, const QString& text);

    /// Without blanks at the end.
    QString text() const;

private:
    int begin(int blanks);
    void fillUpTo(int end);

    QString text_;
    int end_ = 0; ///< of the last column, as it is meant
};

enum class Fit { words, figures };

template <class Row>
struct Column {
    int blanks; ///< in front of it
    int width; ///< 0 for the last one, which ends where it ends
    Fit fit;
    std::function<QString(const Row&)> shows;
    Title title = Title::none; ///< printed over it
    int over = 0; ///< where in the column its title begins
    QString word = {}; ///< in place of a title: the same in every language, such as "Nac."
};

template <class Row>
using Columns = std::vector<Column<Row>>;

template <class Row>
QString rowOf(const Columns<Row>& columns, const Row& row)
{
    ReportLine line;
    for (const auto& column : columns) {
        if (column.fit == Fit::figures)
            line.addFigures(column.blanks, column.width, column.shows(row));
        else
            line.addWords(column.blanks, column.width, column.shows(row));
    }
    return line.text();
}

/// The titles over the columns. `titleOf(title)` gives their words.
template <class Row, std::invocable<Title> Words>
QString titlesOf(const Columns<Row>& columns, Words titleOf)
{
    std::vector<ReportColumn> texts;
    int margin = 0;
    int at = 0;
    for (const auto& column : columns) {
        at += column.blanks;
        if (column.title != Title::none || !column.word.isEmpty()) {
            (texts.empty() ? margin : texts.back().stop) = at + column.over;
            texts.push_back({column.word.isEmpty() ? titleOf(column.title) : column.word});
        }
        at += column.width;
    }
    return posaColumnes(margin, texts);
}

template <class Row>
QString titlesOf(const Columns<Row>& columns, const common::PrintTitles& titles)
{
    return titlesOf(columns, [&](Title title) { return titles[title]; });
}

}
