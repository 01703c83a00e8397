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
#include <map>
#include <ranges>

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
    return time && time->seconds() > 0 ? time : std::nullopt;
}

/// "01:02:03,4" and "01:02:03.400" become "01:02:03:400".
QString withThousandths(const QString& text)
{
    static const QRegularExpression decimals(R"([.,](\d{1,3})$)");
    const auto fraction = decimals.match(text);
    return fraction.hasMatch()
        ? text.left(fraction.capturedStart()) + u':' + fraction.captured(1).leftJustified(3, u'0')
        : text;
}

/// "1.234" to "12:34:56.789": hours and minutes stand only where there are any. "115" is a gap or a place.
std::optional<RaceTime> mylapsTime(const QString& field)
{
    const QString text = withThousandths(field);
    const QString whole = QString("00:00:00:000").chopped(std::min(text.size(), qsizetype(12))) + text;
    return whole.size() == 12 && text.contains(u':') ? unlessZero(RaceTime::parse(whole)) : std::nullopt;
}

/// "1:02:03" or "01:02:03" is what an official has given: the time of the bunch already. "1:02:034" has thousandths.
std::optional<RaceTime> wholeSeconds(const QString& text)
{
    const bool endsInSeconds = text.size() - text.lastIndexOf(u':') == 3;
    return endsInSeconds ? RaceTime::parse(text) : std::nullopt;
}

/// "1:02:03", "01:02:03:456", "01:02:03.456" or "01:02:03,4"
std::optional<RaceTime> timeWithHours(const QString& text)
{
    return racedata::timeOfText(withThousandths(text));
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

/// Riders of one race who cross the line together, each close behind the one before.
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
    /// Who follows less than `gap` thousandths behind is in a bunch.
    explicit Reader(const FinishedRace& race, int gap = 0)
        : race_(race)
        , gap_(gap)
    {
    }

    /// The one that the rider is in now; nothing for unknown chips, which are in none.
    Bunch* bunchOf(const QString& dorsal)
    {
        const int number = numberOf(dorsal);
        return number > 0 ? &bunches_.try_emplace(number, gap_).first->second : nullptr;
    }
    int lapsBehind(const QString& ridden, const QString& dorsal)
    {
        const int laps = platform::parseWhole(ridden).value_or(0);
        const int due = race_.laps(platform::parseWhole(dorsal).value_or(0));
        if (due > 1)
            return laps > 0 ? std::max(due - laps, 0) : 0;
        if (const int number = numberOf(dorsal); laps > 0 && race_.countsLaps && number > 0)
            read_.ignoresLaps |= uncounted_.try_emplace(number, laps).first->second != laps;
        return 0;
    }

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
    /// Most are of those who did not start, or say when the file was written. Only a finish is worth a word.
    void leaveOutBehindTheEnd(const ImportLine& line, const QString& dorsal, std::optional<RaceTime> time)
    {
        if (time && platform::parseWhole(dorsal).value_or(0) > 0 && !isUnclassified(line))
            leaveOut(line, text::lineIsBehindTheEnd);
    }

    TakenFinishes done() { return std::move(read_); }

private:
    int numberOf(const QString& dorsal) const
    {
        const int bib = platform::parseWhole(dorsal).value_or(0); // 0 is that of all who have none yet
        return bib > 0 ? race_.numberOf(bib) : 0;
    }

    const FinishedRace& race_;
    const int gap_;
    std::map<int, Bunch> bunches_; ///< by race
    std::map<int, int> uncounted_; ///< by race, the laps of its first rider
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
    Reader reader(race, closeBehind);
    bool hasEnded = false;
    for (const ImportLine& line : lines | std::views::drop(1)) {
        const QString bib = line.field(columns.dorsal);
        const auto whole = wholeSeconds(line.field(columns.time));
        auto time = whole ? unlessZero(whole) : mylapsTime(line.field(columns.time));
        hasEnded |= line.field(1) == u"NT"; // who did not take part
        if (hasEnded) {
            reader.leaveOutBehindTheEnd(line, bib, time);
            continue;
        }
        if (line.fields.size() < std::max({columns.dorsal, columns.time, columns.laps})) {
            reader.leaveOut(line);
            continue;
        }
        if (isUnclassified(line)) {
            reader.leaveOut(line, text::fileDoesNotClassify);
            continue;
        }
        if (Bunch* const bunch = reader.bunchOf(bib);
            bunch && time && !whole && rules::arrivesInBunches.holdsFor(race.type))
            time = bunch->joinWithFraction(*time);
        if (time && rules::isTimedInSeconds.holdsFor(race.type))
            time = time->cutTo(1000);
        reader.take(line, bib, time, columns.laps ? reader.lapsBehind(line.field(columns.laps), bib) : 0);
    }
    return reader.done();
}

TakenFinishes finishesOfRaceResult(const ImportLines& lines, const FinishedRace& race)
{
    enum Field { dorsal = 2, time, laps };
    constexpr int closeBehind = 1000;
    Reader reader(race, closeBehind);
    for (int number = 1; const ImportLine& line : lines) {
        const QString bib = line.field(dorsal);
        auto taken = unlessZero(timeWithHours(line.field(time)));
        if (line.number != number++) {
            reader.leaveOutBehindTheEnd(line, bib, taken);
            continue;
        }
        if (line.number == 1) {
            if (taken && platform::parseWhole(bib))
                reader.leaveOut(line, text::firstLineHasNoTitles);
            continue;
        }
        if (line.fields.size() < laps) {
            reader.leaveOut(line);
            continue;
        }
        if (isUnclassified(line)) {
            reader.leaveOut(line, text::fileDoesNotClassify);
            continue;
        }
        if (Bunch* const bunch = reader.bunchOf(bib); bunch && taken && race.inBunches)
            taken = bunch->join(*taken);
        if (taken && !race.withThousandths)
            taken = taken->cutTo(1000);
        reader.take(line, bib, taken, reader.lapsBehind(line.field(laps), bib));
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
    Reader reader(race);
    for (const ImportLine& line : lines) {
        const auto fraction = numberIn(line.field(thousandths));
        const auto behind = race.countsLaps ? numberIn(line.field(isShort ? thousandths : laps)) : 0;
        if (line.fields.size() < time || !fraction || *fraction > 999 || !behind) {
            reader.leaveOut(line);
            continue;
        }
        auto taken = timeWithHours(line.field(time));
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
