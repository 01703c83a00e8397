#include "common/values/times.h"

#include "platform/text/numbers.h"

#include <algorithm>
#include <cmath>

namespace common {

using platform::leadingNumber;

namespace {

/// With zeros in front where it has fewer figures. Every list is full of them, so no text is made on the way.
void appendNumber(QString& text, qint64 number, int figures)
{
    if (number > 9 || figures > 1)
        appendNumber(text, number / 10, figures - 1);
    text += QChar(char16_t(u'0' + number % 10));
}

/// As `leadingNumber`, which is slow for the figures that nearly all stored times are made of.
qint64 wholeNumber(QStringView part)
{
    quint64 number = 0;
    for (const QChar figure : part) {
        if (figure < u'0' || figure > u'9')
            return qint64(leadingNumber(part));
        number = number * 10 + (figure.unicode() - u'0');
    }
    return qint64(number);
}

}

std::optional<RaceTime> RaceTime::parse(QStringView text)
{
    const auto parts = text.trimmed().split(u':');
    const bool withThousandths = parts.size() == 4 && parts[3].size() == 3;
    if (parts.size() != 3 && !withThousandths)
        return {};
    const auto hours = platform::parseWhole(parts[0]);
    const auto minutes = platform::parseWhole(parts[1]);
    const auto seconds = platform::parseWhole(parts[2]);
    const auto thousandths = withThousandths ? platform::parseWhole(parts[3]) : 0;
    if (!hours || !minutes || !seconds || !thousandths || *minutes > 59 || *seconds > 59)
        return {};
    return RaceTime(((*hours * 60LL + *minutes) * 60 + *seconds) * 1000 + *thousandths);
}

std::optional<RaceTime> RaceTime::stored(QStringView text, int thousandths)
{
    if (text.startsWith(noTime[0]) && text.startsWith(noTime)) // hardly any gets to the slower question
        return {};
    const bool negative = text.startsWith(u'-');
    qint64 fields[] = {0, 0, 0, thousandths};
    auto begin = text.begin() + negative;
    for (qint64& field : fields) {
        const auto end = std::find(begin, text.end(), u':');
        field = wholeNumber({begin, end});
        if (end == text.end())
            break;
        begin = end + 1;
    }
    const qint64 all = ((fields[0] * 60 + fields[1]) * 60 + fields[2]) * 1000 + fields[3];
    return RaceTime(negative ? -all : all);
}

QString RaceTime::text() const
{
    const qint64 whole = magnitude().seconds();
    QString text;
    text.reserve(qsizetype(sizeof("-hh:mm:ss:mmm")));
    if (isNegative())
        text += u'-';
    appendNumber(text, whole / 3600, 2);
    text += u':';
    appendNumber(text, whole / 60 % 60, 2);
    text += u':';
    appendNumber(text, whole % 60, 2);
    return text;
}

QString RaceTime::textWithThousandths() const
{
    QString text = this->text() + u':';
    appendNumber(text, fraction(), 3);
    return text;
}

RaceTime RaceTime::scaled(double times, double parts) const
{
    return ofSeconds(qint64(std::nearbyint(double(thousandths_) * times / (parts * 1000))));
}

double RaceTime::speedOver(double km) const
{
    return thousandths_ > 0 ? std::nearbyint(km * 3'600'000 * 100 / double(thousandths_)) / 100 : 0;
}

QString hundredthsText(int thousandths)
{
    const QString figures = platform::decimalText(thousandths / 10.0, u',');
    return thousandths == 0 ? QString() : thousandths < 100 ? u'0' + figures : figures;
}

QString storedText(std::optional<RaceTime> time)
{
    return time ? time->text() : QString::fromUtf16(noTime);
}

}
