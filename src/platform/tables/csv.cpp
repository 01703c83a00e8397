#include "platform/tables/csv.h"

#include "platform/text/numbers.h"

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

QString csvLine(const QStringList& values)
{
    const auto needsQuotes = [](QChar c) { return c == u',' || c == u'"' || c == u'\n' || c == u'\r'; };
    QString line;
    for (const QString& value : values) {
        if (std::any_of(value.begin(), value.end(), needsQuotes))
            line += u'"' + QString(value).replace(u'"', "\"\"") + u'"';
        else
            line += value;
        line += u',';
    }
    line.chop(1);
    return line;
}

QStringList csvFields(QStringView line, QChar separator)
{
    QStringList fields;
    fields.reserve(line.count(separator) + 1);
    for (qsizetype at = 0; at <= line.size();) {
        while (at < line.size() && line[at] == u' ')
            ++at;
        QString field;
        if (at < line.size() && line[at] == u'"') {
            for (++at; at < line.size(); ++at) {
                if (line[at] == u'"' && (++at == line.size() || line[at] != u'"'))
                    break;
                field += line[at];
            }
        }
        const qsizetype found = line.indexOf(separator, at);
        const qsizetype end = found < 0 ? line.size() : found;
        const QStringView plain = line.sliced(at, end - at);
        fields.append(field.isEmpty() ? plain.trimmed().toString() : field.append(plain).trimmed());
        at = end + 1;
    }
    return fields;
}

}
