#include "platform/csv.h"

#include "platform/numbers.h"

#include <algorithm>

namespace platform {

QString csvValue(const QString& text)
{
    return text;
}

QString csvValue(int number)
{
    return QString::number(number);
}

QString csvValue(double number)
{
    return decimalText(number, u',');
}

QString csvLine(const QStringList& values, QChar separator)
{
    const auto needsQuotes = [&](QChar c) { return c == separator || c == u'"' || c == u'\n' || c == u'\r'; };
    QString line;
    for (const QString& value : values) {
        if (std::any_of(value.begin(), value.end(), needsQuotes))
            line += u'"' + QString(value).replace(u'"', "\"\"") + u'"';
        else
            line += value;
        line += separator;
    }
    line.chop(1);
    return line;
}

}
