#include "platform/text/numbers.h"

#include <QVarLengthArray>

#include <charconv>
#include <cmath>

namespace platform {

std::optional<int> parseWhole(QStringView text)
{
    text = text.trimmed();
    if (text.isEmpty())
        return {};
    for (const QChar sign : text)
        if (sign < u'0' || sign > u'9')
            return {};
    bool fits = false;
    const int number = text.toInt(&fits);
    return fits ? std::optional(number) : std::nullopt;
}

std::optional<double> parseDecimal(QStringView text)
{
    QString plain = text.trimmed().toString();
    plain.replace(u',', u'.');
    const bool signedOnly = plain.isEmpty() || plain == u"-" || plain == u"." || plain == u"-.";
    if (signedOnly || plain.count(u'.') > 1)
        return {};
    for (qsizetype i = 0; i < plain.size(); ++i)
        if (!(plain[i] == u'.' || (plain[i] >= u'0' && plain[i] <= u'9') || (i == 0 && plain[i] == u'-')))
            return {};
    return plain.toDouble();
}

double leadingNumber(QStringView text)
{
    QVarLengthArray<char, 32> digits;
    for (const QChar sign : text)
        if (sign != u' ' && sign != u'\t' && sign != u'\n')
            digits.append(sign.unicode() < 0x80 ? char(sign.unicode()) : 'x');
    const char* begin = digits.constData();
    const char* end = begin + digits.size();
    if (begin != end && *begin == '+')
        ++begin;
    // from_chars would also take "inf" and "nan".
    const char* first = begin != end && *begin == '-' ? begin + 1 : begin;
    if (first == end || !(*first == '.' || (*first >= '0' && *first <= '9')))
        return 0;
    double number = 0;
    std::from_chars(begin, end, number);
    return number;
}

QString decimalText(double number, QChar mark)
{
    // Seven digits are what a stored kilometre figure (4 bytes) holds; more would show 2.4000001.
    QString text = QString::number(number, 'g', std::abs(number) >= 1e6 ? 15 : 7);
    return text.replace(u'.', mark);
}

QString numberOrNothing(int number)
{
    return number > 0 ? QString::number(number) : QString();
}

QString numberLine(double number)
{
    return (number < 0 ? "" : " ") + QString::number(number, 'g', 15) + ' ';
}

}
