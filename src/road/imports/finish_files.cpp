#include "road/imports/finish_files.h"

#include "platform/failure.h"
#include "platform/text/numbers.h"
#include "racedata/timing/time_text.h"
#include "riders/texts.h"
#include "road/kind_rules.h"
#include "road/texts.h"

#include <QRegularExpression>

#include <algorithm>
#include <array>

namespace road {

using common::RaceTime;
using riders::ImportLine;
using riders::ImportLines;

namespace {

/// Places of the columns, from 1; 0 for one that the headings don't name.
struct MylapsColumns {
    int dorsal = 0;
    int time = 0;
    int laps = 0;
};

MylapsColumns columnsNamed(const QStringList& headings)
{
    MylapsColumns columns;
    for (int place = 1; const QString& name : headings) {
        if (name == u"Dorsal" || name == u"dorsal" || name == u"N°" || name.startsWith(u"No."))
            columns.dorsal = place;
        if (name == u"Temps" || name == u"temps" || name == u"Tiempo" || name == u"Total T°"
            || name.startsWith(u"Total Tm"))
            columns.time = place;
        if (name == u"Voltes" || name == u"voltes" || name == u"Vueltas" || name.startsWith(u"Laps"))
            columns.laps = place;
        ++place;
    }
    return columns;
}

/// Programs write zero for who has no time, and he has not won.
std::optional<RaceTime> unlessZero(std::optional<RaceTime> time)
{
    return time > RaceTime() ? time : std::nullopt;
}

/// "1.234" to "12:34:56.789": hours and minutes stand only where there are any.
std::optional<RaceTime> mylapsTime(const QString& text)
{
    const QString whole = QString("00:00:00.000").chopped(std::min(text.size(), qsizetype(12))) + text;
    constexpr int beforeFraction = 8;
    if (whole.size() != 12 || whole[beforeFraction].isDigit())
        return {};
    return unlessZero(RaceTime::parse(whole.left(beforeFraction) + u':' + whole.mid(beforeFraction + 1)));
}

/// "1:02:03" or "01:02:03" is what an official has given: the time of the bunch already. "1:02:034" has thousandths.
std::optional<RaceTime> wholeSeconds(const QString& text)
{
    const bool endsInSeconds = text.size() - text.lastIndexOf(u':') == 3;
    return endsInSeconds ? RaceTime::parse(text) : std::nullopt;
}

/// "01:02:03,456"
std::optional<RaceTime> raceResultTime(QString text)
{
    const bool isWhole = text.size() == 8 || (text.size() == 12 && text[8] == u',');
    return isWhole ? unlessZero(RaceTime::parse(text.replace(u',', u':'))) : std::nullopt;
}

/// "01:02:03", "01:02:03:456", "01:02:03.456" or "01:02:03,4"
std::optional<RaceTime> timeByDorsal(const QString& text)
{
    static const QRegularExpression decimals(R"([.,](\d{1,3})$)");
    const auto fraction = decimals.match(text);
    return racedata::timeOfText(fraction.hasMatch()
            ? text.left(fraction.capturedStart()) + u':' + fraction.captured(1).leftJustified(3, u'0')
            : text);
}

int lapsBehind(const QString& ridden, const QString& dorsal, const FinishedRace& race)
{
    const int laps = platform::parseWhole(ridden).value_or(0);
    const int due = race.laps(platform::parseWhole(dorsal).value_or(0));
    return due > 1 && laps > 0 ? std::max(due - laps, 0) : 0;
}

/// Where his place should be stands a word. He often has laps and a time all the same, up to where he got off.
bool isUnclassified(const ImportLine& line)
{
    constexpr std::array words = {"DNF", "DNS", "DSQ", "DQ"};
    return std::ranges::any_of(line.fields, [&](const QString& field) {
        return std::ranges::any_of(
            words, [&](const char* word) { return field.compare(QLatin1String(word), Qt::CaseInsensitive) == 0; });
    });
}

/// Unknown chips and riders of other races belong to no bunch.
bool ridesHere(const QString& dorsal, const FinishedRace& race)
{
    const auto bib = platform::parseWhole(dorsal);
    return bib && (!race.isRegistered || race.isRegistered(*bib));
}

/// Riders who cross the line together, each close behind the one before.
class Bunch {
public:
    explicit Bunch(int gap)
        : gap_(gap)
    {
    }

    /// The first one's time.
    RaceTime join(RaceTime time)
    {
        if (!first_ || time < *first_ || (time - last_).thousandths() >= gap_) {
            first_ = time;
            fraction_ = 0;
        }
        last_ = time;
        fraction_ = std::max(fraction_, time.fraction());
        return *first_;
    }
    /// The first one's second with the rider's own thousandths, which put nobody in front of those before him.
    RaceTime joinWithFraction(RaceTime time)
    {
        const RaceTime first = join(time);
        return first.cutTo(1000) + RaceTime(fraction_);
    }

private:
    int gap_; ///< in thousandths, from which on a rider is alone
    int fraction_ = 0; ///< the highest in the bunch
    std::optional<RaceTime> first_;
    RaceTime last_;
};

class Reader {
public:
    void take(const ImportLine& line, const QString& dorsal, std::optional<RaceTime> time, int laps)
    {
        const auto bib = platform::parseWhole(dorsal);
        if (!bib || !time)
            read_.leftOut.push_back({line.number, line.text, bib ? text::timeNotValid : text::lineHasOtherForm});
        else
            read_.finishes.push_back({line, *bib, {time, laps}});
    }
    void leaveOut(const ImportLine& line, const QString& why = text::lineHasOtherForm)
    {
        read_.leftOut.push_back({line.number, line.text, why});
    }

    TakenFinishes done() { return std::move(read_); }

private:
    TakenFinishes read_;
};

}

TakenFinishes finishesOfMylaps(const ImportLines& lines, const FinishedRace& race)
{
    if (lines.empty())
        return {};
    const MylapsColumns columns = columnsNamed(lines.front().fields);
    if (!columns.dorsal || !columns.time)
        throw platform::Failure(text::headingsNameNoFinish);

    constexpr int closeBehind = 1200;
    Bunch bunch(closeBehind);
    Reader reader;
    for (const ImportLine& line : lines) {
        if (QStringView(line.text).mid(1, 2) == u"NT") // who did not take part, at the end
            break;
        if (&line == &lines.front())
            continue;
        if (line.fields.size() < std::max({columns.dorsal, columns.time, columns.laps})) {
            reader.leaveOut(line);
            continue;
        }
        if (isUnclassified(line)) {
            reader.leaveOut(line, text::fileDoesNotClassify);
            continue;
        }
        const QString bib = line.field(columns.dorsal);
        const auto whole = wholeSeconds(line.field(columns.time));
        auto time = whole ? unlessZero(whole) : mylapsTime(line.field(columns.time));
        if (time && !whole && rules::arrivesInBunches.holdsFor(race.type) && ridesHere(bib, race))
            time = bunch.joinWithFraction(*time);
        if (time && rules::isTimedInSeconds.holdsFor(race.type))
            time = time->cutTo(1000);
        reader.take(line, bib, time, columns.laps ? lapsBehind(line.field(columns.laps), bib, race) : 0);
    }
    return reader.done();
}

TakenFinishes finishesOfRaceResult(const ImportLines& lines, const FinishedRace& race)
{
    enum Field { dorsal = 2, time, laps };
    constexpr int closeBehind = 1000;
    Bunch bunch(closeBehind);
    Reader reader;
    for (int number = 1; const ImportLine& line : lines) {
        if (line.number != number++) {
            reader.leaveOut(line, text::lineIsBehindTheEnd);
            continue;
        }
        if (line.number == 1)
            continue;
        if (line.fields.size() < laps) {
            reader.leaveOut(line);
            continue;
        }
        if (isUnclassified(line)) {
            reader.leaveOut(line, text::fileDoesNotClassify);
            continue;
        }
        auto taken = raceResultTime(line.field(time));
        if (taken && race.inBunches && ridesHere(line.field(dorsal), race))
            taken = bunch.join(*taken);
        if (taken && !race.withThousandths)
            taken = taken->cutTo(1000);
        reader.take(line, line.field(dorsal), taken, lapsBehind(line.field(laps), line.field(dorsal), race));
    }
    return reader.done();
}

TakenFinishes finishesByDorsal(const ImportLines& lines, const FinishedRace& race)
{
    enum Field { dorsal = 1, time, thousandths, laps };
    const auto numberIn = [](const QString& field) { return field.isEmpty() ? 0 : platform::parseWhole(field); };
    // Our own lists have laps in the third place, stopwatches hundredths. Thousandths have three digits, but where a
    // spreadsheet has taken the zeros in front.
    const auto hasThousandths = [](const ImportLine& line) {
        const QString field = line.field(thousandths);
        return !line.field(laps).isEmpty() || (field.size() > 2 && platform::parseWhole(field));
    };
    const bool isShort = std::ranges::none_of(lines, hasThousandths);
    const int unit = !isShort ? 1 : race.countsLaps ? 0 : 10;
    Reader reader;
    for (const ImportLine& line : lines) {
        const auto fraction = numberIn(line.field(thousandths));
        const auto behind = race.countsLaps ? numberIn(line.field(isShort ? thousandths : laps)) : 0;
        if (line.fields.size() < time || !fraction || *fraction > 999 || !behind) {
            reader.leaveOut(line);
            continue;
        }
        auto taken = timeByDorsal(line.field(time));
        if (taken && taken->fraction() > 0 && *fraction * unit > 0) { // a place or a gap stands behind a whole time
            reader.leaveOut(line);
            continue;
        }
        if (taken)
            taken = *taken + RaceTime(*fraction * unit);
        if (taken && rules::isTimedInSeconds.holdsFor(race.type))
            taken = taken->cutTo(1000);
        reader.take(line, line.field(dorsal), unlessZero(taken), *behind);
    }
    return reader.done();
}

}
