#include "common/times.h"

#include "platform/numbers.h"

#include <cmath>

namespace common {

using platform::leadingNumber;

namespace {

QString twoDigits(qint64 number)
{
    return QString::number(number).rightJustified(2, u'0');
}

/// Sixty seconds that rounding has made are a minute, and so on.
void carry(qint64& hours, qint64& minutes, qint64& seconds)
{
    if (seconds == 60) {
        seconds = 0;
        ++minutes;
    }
    if (minutes == 60) {
        minutes = 0;
        ++hours;
    }
}

/// Halves go to the even neighbour, as std::nearbyint does by default.
qint64 rounded(double number)
{
    return qint64(std::nearbyint(number));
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
    if (text.startsWith(noTime))
        return {};
    const bool negative = text.startsWith(u'-');
    qint64 fields[] = {0, 0, 0, thousandths};
    size_t field = 0;
    for (const QStringView part : text.mid(negative).tokenize(u':'))
        if (field < std::size(fields))
            fields[field++] = qint64(leadingNumber(part));
    const qint64 all = ((fields[0] * 60 + fields[1]) * 60 + fields[2]) * 1000 + fields[3];
    return RaceTime(negative ? -all : all);
}

QString RaceTime::text() const
{
    const qint64 whole = magnitude().seconds();
    return (isNegative() ? "-" : "") + twoDigits(whole / 3600) + u':' + twoDigits(whole / 60 % 60) + u':'
        + twoDigits(whole % 60);
}

QString RaceTime::textWithThousandths() const
{
    return text() + u':' + QString::number(fraction()).rightJustified(3, u'0');
}

QString storedText(std::optional<RaceTime> time)
{
    return time ? time->text() : QString::fromUtf16(noTime);
}

double converteixTempsHores(const QString& text)
{
    const int hourDigits = text.size() == 9 ? 3 : 2;
    const double hours = leadingNumber(text.left(hourDigits));
    const double minutes = leadingNumber(text.mid(hourDigits + 1, 2));
    const double seconds = leadingNumber(text.right(2));
    return hours + (seconds / 60 + minutes) / 60;
}

double converteixTempsMilHores(const QString& text)
{
    const int hourDigits = text.size() == 13 ? 3 : 2;
    const double hours = leadingNumber(text.left(hourDigits));
    const double minutes = leadingNumber(text.mid(hourDigits + 1, 2));
    const double seconds = leadingNumber(text.mid(hourDigits + 4, 2));
    const double thousandths = leadingNumber(text.right(3));
    return hours + ((thousandths / 1000 + seconds) / 60 + minutes) / 60;
}

QString converteixHoresTemps(double x)
{
    qint64 hours = qint64(std::floor(x));
    const double minutesLeft = 60 * (x - double(hours));
    qint64 minutes = qint64(std::floor(minutesLeft));
    qint64 seconds = rounded(60 * (minutesLeft - double(minutes)));
    carry(hours, minutes, seconds);
    return twoDigits(hours) + u':' + twoDigits(minutes) + u':' + twoDigits(seconds);
}

QString converteixHoresTempsMil(double x)
{
    qint64 hours = qint64(std::floor(x));
    const double minutesLeft = 60 * (x - double(hours));
    qint64 minutes = qint64(std::floor(minutesLeft));
    const double secondsLeft = 60 * (minutesLeft - double(minutes));
    qint64 seconds = qint64(std::floor(secondsLeft));
    qint64 thousandths = rounded(1000 * (secondsLeft - double(seconds)));
    if (thousandths == 1000) {
        thousandths = 0;
        ++seconds;
    }
    carry(hours, minutes, seconds);
    return twoDigits(hours).right(2) + u':' + twoDigits(minutes) + u':' + twoDigits(seconds) + u':'
        + QString::number(thousandths).rightJustified(3, u'0');
}

}
