#pragma once
#include <QStringList>

#include <optional>

namespace platform {

/// Digits only, blanks around them allowed: "12" but not "12B" or "1E3".
std::optional<int> parseWhole(QStringView text);

/// "2.5" and "2,5" alike; one decimal mark at most, nothing else behind the number.
std::optional<double> parseDecimal(QStringView text);

/// The number that a stored text begins with, as the files' readers have always taken it:
/// blanks are passed over, "." is the decimal mark, and what is no number is 0.
double leadingNumber(QStringView text);

/// As short as the number allows, with "." in files and the operator's "," on screen.
QString decimalText(double number, QChar mark = u'.');

/// A count, place or bib as lists show it: nothing unless there is one.
QString numberOrNothing(int number);

/// Each number as a text of its own, ready to be joined.
template <class Numbers>
QStringList textsOf(const Numbers& numbers)
{
    QStringList texts;
    for (const int number : numbers)
        texts.append(QString::number(number));
    return texts;
}

/// A number as stored files hold it on a line of its own: " 3 ", "-2 ", " 2.5 ".
QString numberLine(double number);

}
