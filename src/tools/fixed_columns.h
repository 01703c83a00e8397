#pragma once
#include <QString>

namespace tools {

/// At the right of a column of a list or a file; of what is too long the end stays.
inline QString inColumn(const QString& value, int width)
{
    return value.rightJustified(width).right(width);
}

/// Bibs and running numbers have four places.
inline QString inColumn(int number)
{
    return inColumn(QString::number(number), 4);
}

}
