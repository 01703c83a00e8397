#include "capture/chronometer/alge_line.h"

#include "platform/text/numbers.h"

#include <QRegularExpression>

#include <algorithm>

namespace capture {

namespace {

constexpr int sentLength = 26;
constexpr int loggedLength = 33;
/// Of bytes without an end of line only so many are kept.
constexpr int longestWait = 1024;

// Places in the line, from 0
constexpr int bibAt = 1;
constexpr int channelAt = 7;
constexpr int timeAt = 10;
constexpr int fractionAt = 19;

QChar at(const QString& text, int place)
{
    return place < text.size() ? text[place] : QChar(u' ');
}

/// What came between two ends of line. A line is known by the time in it, so noise in front of it does not shift its
/// fields. Where an end of line was lost, the line before counts if all of it is there.
void appendLinesOf(const QString& piece, std::vector<AlgeLine>& lines)
{
    static const QRegularExpression shape(R"([ -~]{10}[ \d]\d:\d\d:\d\d[ -~]\d)");
    std::vector<qsizetype> begins;
    for (auto match = shape.match(piece); match.hasMatch(); match = shape.match(piece, match.capturedStart() + 1))
        begins.push_back(match.capturedStart());

    for (size_t i = 0; i < begins.size(); ++i)
        if (i + 1 == begins.size() || begins[i + 1] - begins[i] >= sentLength)
            lines.push_back({piece.mid(begins[i], sentLength)});

    // A message of the chronometer: it means nothing, but the log shows it.
    const bool isText = std::all_of(piece.begin(), piece.end(), [](QChar c) { return c >= u' ' && c <= u'~'; });
    if (begins.empty() && isText && piece.size() >= sentLength)
        lines.push_back({piece.left(sentLength)});
}

}

AlgeLine::Impulse AlgeLine::impulse(bool everyChannelFinishes) const
{
    const QChar status = at(text, 0);
    const QChar sent = everyChannelFinishes ? QChar(u'1') : at(text, channelAt);
    if (!time())
        return Impulse::none;
    if (sent == u'0')
        return QStringView(u" i").contains(status) ? Impulse::start : Impulse::none;
    if (!QStringView(u"136").contains(sent))
        return Impulse::none;
    if (status == u'c')
        return Impulse::cancelledFinish;
    return QStringView(u" i?m").contains(status) ? Impulse::finish : Impulse::none;
}

int AlgeLine::dorsal() const
{
    return int(platform::leadingNumber(text.mid(bibAt, 4)));
}

int AlgeLine::channel() const
{
    return std::max(at(text, channelAt).digitValue(), 0);
}

std::optional<common::RaceTime> AlgeLine::time() const
{
    const QString fraction = text.mid(fractionAt, 3).leftJustified(3).replace(u' ', u'0');
    return common::RaceTime::parse(QString(text.mid(timeAt, 8).trimmed() + u':' + fraction));
}

AlgeLine AlgeLine::givenTo(int dorsal) const
{
    return {u' ' + QString::number(dorsal).rightJustified(4, u'0').right(4) + text.mid(bibAt + 4)};
}

platform::RecordFile<AlgeLine> captureLog(const QString& path)
{
    static const std::vector<platform::Field<AlgeLine>> fields = {{"LiniaALGE", 0, loggedLength, &AlgeLine::text}};
    return {path, loggedLength, fields};
}

std::vector<AlgeLine> AlgeLineCutter::take(const QByteArray& bytes)
{
    std::vector<AlgeLine> lines;
    for (const char byte : bytes) {
        if (byte == '\r' || byte == '\n')
            appendLinesOf(QString::fromLatin1(std::exchange(waiting_, {})), lines);
        else
            waiting_.append(byte);
    }
    waiting_ = waiting_.right(longestWait);
    return lines;
}

}
