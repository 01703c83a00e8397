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

namespace {

/// The second quote of a field that stands in quotes. -1 for every other one: in `"El Pedal" C.C.` and `"El Pedal`
/// they are signs like all others.
qsizetype closingQuote(QStringView text, qsizetype start, QChar separator)
{
    const auto endsField
        = [&](qsizetype at) { return at == text.size() || text[at] == separator || text[at] == u'\n'; };
    const auto behindBlanks = [&](qsizetype at) {
        while (!endsField(at) && text[at].isSpace())
            ++at;
        return at;
    };
    const qsizetype opening = behindBlanks(start);
    if (!text.sliced(opening).startsWith(u'"'))
        return -1;
    qsizetype at = text.indexOf(u'"', opening + 1);
    while (at >= 0 && text.sliced(at + 1).startsWith(u'"'))
        at = text.indexOf(u'"', at + 2);
    // A cell of a sheet holds no tabs, and a quote alone in one means the same as above.
    const QStringView cell = at < 0 ? QStringView() : text.sliced(opening + 1, at - opening - 1);
    const bool isPlain
        = at < 0 || (separator == u'\t' && (cell.contains(u'\t') || (!cell.isEmpty() && cell.trimmed().isEmpty())));
    return !isPlain && endsField(behindBlanks(at + 1)) ? at : -1;
}

}

qsizetype csvFieldEnd(QStringView text, qsizetype start, QChar separator)
{
    qsizetype at = std::max(start, closingQuote(text, start, separator));
    while (at < text.size() && text[at] != separator && text[at] != u'\n')
        ++at;
    return at;
}

QStringList csvFields(QStringView line, QChar separator)
{
    QStringList fields;
    fields.reserve(line.count(separator) + 1);
    for (qsizetype at = 0; at <= line.size();) {
        const qsizetype end = csvFieldEnd(line, at, separator);
        QString field = line.sliced(at, end - at).trimmed().toString();
        if (closingQuote(line, at, separator) >= 0)
            field = field.sliced(1, field.size() - 2).replace("\"\"", "\"").trimmed();
        fields.append(field);
        at = end + 1;
    }
    return fields;
}

}
