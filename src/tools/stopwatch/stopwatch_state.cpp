#include "tools/stopwatch/stopwatch_state.h"

#include "platform/text/numbers.h"
#include "tools/fixed_columns.h"
#include "tools/last_occurrence.h"

#include <cmath>

namespace tools {

using common::RaceTime;

namespace {

/// The preset is stored in hours x 10^12.
constexpr double storedPerThousandth = 1e12 / 3'600'000;
constexpr qsizetype linesOfHead = 9;

QString numberLine(qint64 number)
{
    return u' ' + QString::number(number) + u' ';
}

qint64 numberOf(const QString& line)
{
    constexpr double largest = 1e15;
    return qint64(std::clamp(platform::leadingNumber(line), 0.0, largest));
}

template <class Choice>
Choice oneOfThree(const QString& line, Choice otherwise)
{
    const auto number = platform::parseWhole(line);
    return number && *number <= 2 ? Choice(*number) : otherwise;
}

RecordedTime recordedOf(const QString& line)
{
    const QString times = line.mid(11);
    return {line.mid(5, 4).trimmed().toInt(), times.section(" - ", 0, 0), times.section(" - ", 1)};
}

}

QString timeText(RaceTime time, TimeFormat format)
{
    constexpr std::array cutOff = {4, 1, 0};
    return time.textWithThousandths().chopped(cutOff[size_t(format)]);
}

QString gapText(RaceTime gap, TimeFormat format)
{
    const QString whole = timeText(gap, format);
    return whole.startsWith(u'0') ? whole.mid(1) : whole;
}

QString RecordedTime::line(int number) const
{
    const QString rider = inColumn(number) + u'-' + inColumn(bib);
    return time.isEmpty() ? rider : rider + "- " + time + " - " + gap;
}

QString RecordedTime::lineWithoutBib(int number) const
{
    return time.isEmpty() ? line(number) : inColumn(number) + "- " + time + " - " + gap;
}

QStringList StopwatchState::lines() const
{
    // 0 means that it stands, so a start at the stroke of midnight is one microsecond late.
    const qint64 start = horaInici ? std::max<qint64>(1, horaInici->time().msecsSinceStartOfDay() * 1000LL) : 0;
    const qint64 preset = horaInici ? std::llround(double(desfase.thousandths()) * storedPerThousandth) : 0;
    const QString marcaInici = horaInici ? horaInici->addMSecs(-desfase.thousandths()).toString("HH:mm") : "0    ";
    const RecordedTime last = recorded.empty() ? RecordedTime() : recorded.back();
    QStringList all = {numberLine(start), numberLine(preset), marcaInici,
        tempsPrimer ? tempsPrimer->textWithThousandths() : QString(), last.time, last.gap, numberLine(int(formatTemps)),
        numberLine(int(modeCaptura)), numberLine(qint64(recorded.size()))};
    for (int number = 1; const RecordedTime& each : recorded) {
        all << each.lineWithoutBib(number) << each.line(number);
        ++number;
    }
    all << numberLine(startOrder.size()) << startOrder;
    // The head has no place for the reading of a stopped clock.
    if (!horaInici && desfase != RaceTime()) {
        all << desfase.textWithThousandths();
        if (horaStop)
            all << RaceTime(horaStop->time().msecsSinceStartOfDay()).textWithThousandths();
    }
    return all;
}

StopwatchState StopwatchState::of(const QStringList& lines, const QDateTime& now)
{
    StopwatchState state;
    state.tempsPrimer = RaceTime::parse(lines.value(3).trimmed());
    state.formatTemps = oneOfThree(lines.value(6), state.formatTemps);
    state.modeCaptura = oneOfThree(lines.value(7), state.modeCaptura);

    qsizetype at = linesOfHead;
    for (qint64 pairs = numberOf(lines.value(at - 1)); pairs > 0 && at + 1 < lines.size(); --pairs, at += 2)
        state.recorded.push_back(recordedOf(lines[at + 1]));
    state.startOrder = lines.mid(at + 1, numberOf(lines.value(at)));

    if (const qint64 start = numberOf(lines.value(0)); start > 0) {
        state.horaInici = lastOccurrence(RaceTime(start / 1000), now);
        state.desfase = RaceTime(std::llround(double(numberOf(lines.value(1))) / storedPerThousandth));
    } else {
        const qsizetype reading = at + 1 + state.startOrder.size();
        state.desfase = RaceTime::parse(lines.value(reading)).value_or(RaceTime());
        if (const auto stop = RaceTime::parse(lines.value(reading + 1)))
            state.horaStop = lastOccurrence(*stop, now);
    }
    return state;
}

}
