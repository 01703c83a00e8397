#pragma once
#include "common/print_titles.h"
#include "printing/report_lines.h"

/// A listing is described by its columns: what each shows of a row, and the title over it.
namespace printing {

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
    QString (*shows)(const Row&);
    int title = 0; ///< printed title over it
    int over = 0; ///< where in the column its title begins
    const char16_t* word = nullptr; ///< a title that is the same in every language
};

template <class Row>
using Columns = std::vector<Column<Row>>;

template <class Row>
Columns<Row> operator+(Columns<Row> columns, const Columns<Row>& more)
{
    columns.insert(columns.end(), more.begin(), more.end());
    return columns;
}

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

/// The titles over the columns. `titleOf(number)` gives their words.
template <class Row, class Titles>
QString titlesOf(const Columns<Row>& columns, Titles titleOf)
{
    std::vector<ReportColumn> texts;
    int margin = 0;
    int at = 0;
    for (const auto& column : columns) {
        at += column.blanks;
        if (column.title || column.word) {
            (texts.empty() ? margin : texts.back().stop) = at + column.over;
            texts.push_back({column.word ? QString::fromUtf16(column.word) : titleOf(column.title)});
        }
        at += column.width;
    }
    return posaColumnes(margin, texts);
}

}
