#pragma once
#include <QStringList>

#include <functional>
#include <vector>

/// Files of comma-separated values, described by a table of columns. `csvFields` reads a line back.
///
///     const CsvColumns<Rider> columns = {
///         {"Dorsal", &Rider::dorsal},
///         {"Nombre", [](const Rider& rider) { return rider.cognom1 + ", " + rider.nom; }},
///         {"Tipo", "I"},
///     };
///     writeLines(path, csvTitles(columns) + csvRows(columns, riders));
namespace platform {

QString csvValue(const QString& text);
QString csvValue(int number);
/// With a decimal comma, and so in quotes unless it is whole.
QString csvValue(double number);

/// The values as one line. One that holds the separator, a quote or a line break stands in
/// quotes, its own quotes doubled; all others stand as they are.
QString csvLine(const QStringList& values);
/// The other way round, for rows of other programs too, which may not quote: quotes count only around a whole value,
/// blanks around it do not.
QStringList csvFields(QStringView line, QChar separator = u',');
/// Where the field that begins at `start` ends: at a separator, a line break or the end of the text. In quotes it may
/// hold the first two.
qsizetype csvFieldEnd(QStringView text, qsizetype start, QChar separator = u',');

template <class Row>
struct CsvColumn {
    QString title; ///< empty in files without a line of titles
    std::function<QString(const Row&)> value;

    /// `shows` is a member of the row or a function of it that gives a text or a number.
    template <std::invocable<const Row&> Shows>
    CsvColumn(QString heading, Shows shows)
        : title(std::move(heading))
        , value([shows](const Row& row) { return csvValue(std::invoke(shows, row)); })
    {
    }
    /// The same text in every row.
    CsvColumn(QString heading, const char* constant)
        : CsvColumn(std::move(heading), [text = QString(constant)](const Row&) { return text; })
    {
    }
};

template <class Row>
using CsvColumns = std::vector<CsvColumn<Row>>;

/// One line.
template <class Row>
QStringList csvTitles(const CsvColumns<Row>& columns)
{
    QStringList titles;
    for (const auto& column : columns)
        titles.append(column.title);
    return {csvLine(titles)};
}

template <class Row>
QString csvRow(const CsvColumns<Row>& columns, const Row& row)
{
    QStringList values;
    values.reserve(qsizetype(columns.size()));
    for (const auto& column : columns)
        values.append(column.value(row));
    return csvLine(values);
}

template <class Row>
QStringList csvRows(const CsvColumns<Row>& columns, const std::vector<Row>& rows)
{
    QStringList lines;
    for (const Row& row : rows)
        lines.append(csvRow(columns, row));
    return lines;
}

}
