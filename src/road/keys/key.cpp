#include "road/keys/key.h"

#include "platform/text/numbers.h"
#include "racedata/rider.h"

#include <QRegularExpression>

namespace road {

namespace {

constexpr qsizetype figuresOfTime = 6;

}

Key Key::read(const QString& text)
{
    static const QRegularExpression figures(R"(^\d+$)");
    const bool isNumber = text.size() <= racedata::longestBib && figures.match(text).hasMatch();
    const Kind kind = text.isEmpty()  ? Kind::enter
        : isNumber                    ? Kind::number
        : isTime(text)                ? Kind::time
        : text.size() > figuresOfTime ? Kind::severalBoxes
                                      : Kind::unreadable;
    return {kind, text};
}

Key Key::readTime(const QString& text)
{
    // "61", "34:1": times begin with 0, and are longer.
    static const QRegularExpression bib(R"(^([1-9](\d(:?\d\d?)?)?|0+)$)");
    Key key = read(QString(text).remove(u':'));
    if (key.kind == Kind::number && !bib.match(text).hasMatch())
        key.kind = Kind::unreadable;
    if (key.kind != Kind::number)
        key.text = text;
    return key;
}

bool Key::endsWithTime() const
{
    static const QRegularExpression time(R"(^(0|[1-9]\d*)?0\d{5}$)");
    return time.match(QString(text).remove(u':')).hasMatch();
}

QString Key::wholeTime() const
{
    const QString figures = QString(text).remove(u':');
    const QString time = endsWithTime() ? figures.right(figuresOfTime) : figures.left(figuresOfTime);
    const QStringList others = endsWithTime() ? QStringList() : timesWithFigureTwice(figures);
    const bool isReadable = time.startsWith(u'0') && isTime(time) && others.count(time) == others.size();
    return isReadable ? withColons(time) : QString();
}

bool isTime(const QString& text)
{
    const QString time = withColons(text);
    return time != text && (time == QStringView(common::noTime) || common::RaceTime::parse(time));
}

QStringList timesWithFigureTwice(const QString& figures)
{
    QStringList times;
    for (qsizetype i = 1; i < figures.size(); ++i)
        if (figures[i] == figures[i - 1])
            times.append(QString(figures).remove(i, 1));
    times.removeIf([](const QString& each) { return !isTime(each); });
    return times;
}

QString withColons(QString text)
{
    static const QRegularExpression figures(R"(^(\d\d)(\d\d)(\d\d)$)");
    return text.replace(figures, R"(\1:\2:\3)");
}

bool looksLikeTime(const QString& text)
{
    return withColons(text) != text;
}

std::optional<common::RaceTime> hundredthsIn(const QString& text)
{
    constexpr qsizetype longest = 4;
    constexpr double most = 99.9;
    const auto hundredths = text.trimmed().isEmpty() ? std::optional(0.0) : platform::parseDecimal(text);
    const bool isValid = hundredths && text.size() <= longest && *hundredths >= 0 && *hundredths <= most;
    return isValid ? std::optional(common::RaceTime(qRound(*hundredths * 10))) : std::nullopt;
}

}
