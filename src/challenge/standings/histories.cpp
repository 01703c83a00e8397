#include "challenge/standings/histories.h"

#include "platform/text/numbers.h"

#include <cmath>

namespace challenge {

using common::RaceTime;
using racedata::Special;

namespace {

constexpr int placeWidth = 4;

void appendDigits(QString& text, qint64 number, int width)
{
    text.resize(text.size() + width);
    QChar* digit = text.end();
    for (int i = 0; i < width; ++i, number /= 10)
        *--digit = QChar(u'0' + int(number % 10));
}

constexpr qint64 highestOf(int width)
{
    return width == 0 ? 0 : highestOf(width - 1) * 10 + 9;
}

QString placeText(int place)
{
    QString text;
    appendNumber(text, place > 0 ? place : noPlace, placeWidth);
    return text;
}

/// Builds the columns of one kind of row. `value(result)` refers to a member of a result, to be read or set.
template <class Row>
class Histories {
public:
    using Result = typename decltype(Row::results)::value_type;

    void add(const char* name, std::function<platform::Value(const Row&)> write)
    {
        columns_.push_back({name, std::move(write)});
    }

    /// `append(text, result, race)` writes one slot, `take(slot, result)` reads it.
    template <class Append, class Take>
    void addSlots(const char* name, int width, Append append, Take take)
    {
        const QString empty = width == timeWidth ? QStringLiteral("00:00:00") : QString(width, u'0');
        const auto write = [=](const Row& row) {
            QString text;
            text.reserve(qsizetype(row.results.size() + 1) * width);
            for (int race = 0; const Result& result : row.results)
                append(text, result, ++race);
            text += empty;
            return text;
        };
        const auto read = [=](const QString& text, Row& row) {
            for (qsizetype race = 0; Result & result : row.results)
                take(slotOf(text, race++, width), result);
        };
        columns_.push_back({name, write, read});
    }

    template <class Member>
    void addNumbers(const char* name, int width, Member value)
    {
        addSlots(
            name, width, [=](QString& text, const Result& r, int) { appendNumber(text, std::invoke(value, r), width); },
            [=](QStringView slot, Result& r) {
                auto& number = std::invoke(value, r);
                number = std::decay_t<decltype(number)>(numberIn(slot));
            });
    }

    void addTenths(const char* name, double Result::*value)
    {
        constexpr int width = 6;
        addSlots(
            name, width,
            [=](QString& text, const Result& r, int) { appendNumber(text, std::round(r.*value * 10), width); },
            [=](QStringView slot, Result& r) { r.*value = numberIn(slot) / 10; });
    }

    void addTimes(const char* name, RaceTime Result::*value)
    {
        addSlots(
            name, timeWidth, [=](QString& text, const Result& r, int) { appendTime(text, r.*value); },
            [=](QStringView slot, Result& r) { r.*value = timeIn(slot); });
    }

    template <class Member>
    void addPlaces(const char* name, Member value)
    {
        addSlots(
            name, placeWidth,
            [=](QString& text, const Result& r, int) {
                const int place = std::invoke(value, r);
                appendNumber(text, place > 0 ? place : noPlace, placeWidth);
            },
            [=](QStringView slot, Result& r) { std::invoke(value, r) = int(numberIn(slot)) % noPlace; });
    }

    /// The place in the last race, as a text that sorts and as a number that is shown.
    void addLastPlace(const char* asText, const char* asNumber, int Row::*place)
    {
        add(asText, [=](const Row& row) { return placeText(row.*place); });
        add(asNumber, [=](const Row& row) { return row.*place % noPlace; });
    }

    template <class Member>
    void addCounters(const char* name, Member place)
    {
        add(name, [=](const Row& row) {
            return countersOf(
                row.results, lastCountedPlace + 1, [&](const Result& r) { return std::invoke(place, r); });
        });
    }

    std::vector<WorkedColumn<Row>> columns() { return std::move(columns_); }

private:
    std::vector<WorkedColumn<Row>> columns_;
};

auto placeIn(Strand strand)
{
    return [=](auto& result) -> auto&
    {
        return result.in(strand).place;
    };
}

auto pointsIn(Strand strand)
{
    return [=](auto& result) -> auto&
    {
        return result.in(strand).points;
    };
}

void addPoints(Histories<RiderStanding>& histories, const Standings& standings)
{
    constexpr int width = 4;
    const auto addBestFirst = [&](const char* name, Strand strand) {
        histories.add(name, [&standings, strand](const RiderStanding& rider) {
            constexpr int room = 252;
            QString text;
            for (const double points : ordenaMillorsResultats(rider, standings.races, strand))
                appendNumber(text, points, width);
            return text.leftJustified(room, u'0', true);
        });
    };
    histories.addNumbers("puntsChallenge1", width, pointsIn(Strand::general));
    histories.addNumbers("PuntsChallengeCat1", width, pointsIn(Strand::category));
    if (standings.settings.scoresByLaps())
        histories.addNumbers("PuntsChallengeVolta1", width, pointsIn(Strand::lapGroup));
    addBestFirst("puntsChallenge2", Strand::general);
    addBestFirst("PuntsChallengeCat2", Strand::category);
    histories.addPlaces("llocsEtapaCat", placeIn(Strand::category));
    histories.addPlaces("llocsEtapaVol", placeIn(Strand::lapGroup));
    histories.addCounters("millorsllocsCat", placeIn(Strand::category));
    histories.addCounters("millorsllocsVol", placeIn(Strand::lapGroup));
}

struct PassHistories {
    Special kind;
    const char* points;
    const char* places;
    const char* lastPass;
};
constexpr PassHistories passHistories[] = {
    {Special::muntanya, "PuntsMuntEtapa", "llocsCatPort", "UltimpasmuntEtapa"},
    {Special::metesVolants, "PuntsMVEtapa", "llocsMVEtapa", "UltimpasMvEtapa"},
    {Special::esprintsEspecials, "PuntsESEtapa", "llocsESEtapa", "UltimpasESEtapa"},
    {Special::interVolta, "PuntsIVEtapa", "llocsIVEtapa", "UltimpasIVEtapa"},
    {Special::especial, "PuntsCSEtapa", "llocsCSEtapa", "UltimpasCSEtapa"},
};

void addPasses(Histories<RiderStanding>& histories, const PassHistories& names)
{
    constexpr int raceWidth = 2;
    const Special kind = names.kind;
    const int counters = placeCountersOf(kind);
    // Of the points at a sprint there is room for one digit.
    const bool isCut = kind != Special::muntanya;
    const int passWidth = lastPassDigitsOf(kind) - isCut;
    histories.addNumbers(
        names.points, 2, [=](auto& result) -> auto& { return result.at(kind).points; });
    histories.addSlots(
        names.places, counters,
        [=](QString& text, const RiderResult& result, int) {
            for (int place = 0; place < counters; ++place)
                appendNumber(text, result.at(kind).places[size_t(place)], 1);
        },
        [=](QStringView slot, RiderResult& result) {
            for (qsizetype place = 0; place < slot.size(); ++place)
                result.at(kind).places[size_t(place)] = std::max(slot[place].digitValue(), 0);
        });
    histories.addSlots(
        names.lastPass, raceWidth + passWidth,
        [=](QString& text, const RiderResult& result, int race) {
            appendNumber(text, result.outcome == Outcome::classified ? race : 0, raceWidth);
            const int lastPass = result.at(kind).lastPass;
            appendNumber(text, isCut ? lastPass / 100 * 10 + std::min(lastPass % 100, 9) : lastPass, passWidth);
        },
        [=](QStringView slot, RiderResult& result) {
            const int lastPass = int(numberIn(slot.right(passWidth)));
            result.at(kind).lastPass = isCut ? lastPass / 10 * 100 + lastPass % 10 : lastPass;
        });
}

/// A character for each race, and no empty slot behind them.
void addCourses(std::vector<WorkedColumn<RiderStanding>>& columns)
{
    const auto write = [](const RiderStanding& rider) {
        QString text;
        for (const RiderResult& result : rider.results)
            appendNumber(text, result.numCursa, 1);
        return text;
    };
    const auto read = [](const QString& text, RiderStanding& rider) {
        for (qsizetype race = 0; RiderResult & result : rider.results)
            result.numCursa = int(numberIn(slotOf(text, race++, 1)));
    };
    columns.push_back({"senyal1", write, read});
}

}

void appendNumber(QString& text, double number, int width)
{
    const double fitting = std::clamp(number, -double(highestOf(width - 1)), double(highestOf(width)));
    const auto whole = qint64(fitting);
    if (whole >= 0 && double(whole) == fitting)
        return appendDigits(text, whole, width);
    const QString exact = platform::decimalText(fitting);
    text += (exact.size() <= width ? exact : QString::number(whole)).rightJustified(width, u'0');
}

void appendTime(QString& text, RaceTime time)
{
    constexpr qint64 longest = 100 * 3600 - 1;
    const qint64 seconds = std::clamp<qint64>(time.seconds(), 0, longest);
    appendDigits(text, seconds / 3600, 2);
    text += u':';
    appendDigits(text, seconds / 60 % 60, 2);
    text += u':';
    appendDigits(text, seconds % 60, 2);
}

QStringView slotOf(const QString& history, qsizetype race, int width)
{
    return QStringView(history).mid(race * width, width);
}

double numberIn(QStringView slot)
{
    while (slot.startsWith(u'0'))
        slot = slot.sliced(1);
    return slot.isEmpty() ? 0 : platform::leadingNumber(slot);
}

RaceTime timeIn(QStringView slot)
{
    return RaceTime::storedOrZero(slot);
}

QChar letterOf(const CountedRace& race)
{
    const QChar letter = race.hasPriority ? u'C' : u'X';
    return race.senseArribada ? letter.toLower() : letter;
}

void takeLetter(QChar letter, CountedRace& race)
{
    race.hasPriority = letter.toUpper() == u'C';
    race.senseArribada = letter.isLower();
}

std::vector<WorkedColumn<RiderStanding>> workedRiderColumns(const Standings& standings)
{
    using R = RiderResult;
    Histories<RiderStanding> histories;
    QString letters;
    for (const CountedRace& race : standings.races)
        letters += letterOf(race);
    histories.add("TipoCursa", [=](const RiderStanding&) { return letters; });
    histories.addSlots(
        "tipoclas", 1, [](QString& text, const R& result, int) { text += QChar(char16_t(result.outcome)); },
        [](QStringView slot, R& result) {
            result.outcome = slot.isEmpty() ? Outcome::absent : Outcome(slot[0].unicode());
        });
    histories.addTimes("tempsChallenge", &R::time);
    histories.addPlaces("llocsEtapa", placeIn(Strand::general));
    histories.addCounters("millorsllocs", placeIn(Strand::general));
    histories.addLastPlace("ultimaClas", "Ultimaclas2", &RiderStanding::ultimaClas);
    histories.addLastPlace("UltimaclasCat", "Ultimaclas2Cat", &RiderStanding::UltimaclasCat);
    histories.addLastPlace("UltimaclasVol", "Ultimaclas2Vol", &RiderStanding::UltimaclasVol);
    histories.addNumbers("PuntRegEtapa", 3, &R::regularity);
    histories.addNumbers("premiEtapa", 6, &R::prizeTenths);
    if (standings.settings.isByTime()) {
        histories.addNumbers("centesimesChallenge", 4, &R::thousandths);
        histories.addTimes("bonifChallenge", &R::bonus);
        histories.addTimes("penalChallenge", &R::penalty);
        histories.addTenths("puntometro1", &R::placeValue);
    } else {
        addPoints(histories, standings);
    }
    for (const PassHistories& names : passHistories)
        if (isHeld(standings.settings, names.kind))
            addPasses(histories, names);
    auto columns = histories.columns();
    if (!standings.settings.isByTime())
        addCourses(columns);
    return columns;
}

std::vector<WorkedColumn<TeamStanding>> workedTeamColumns(const Standings& standings)
{
    using R = TeamResult;
    Histories<TeamStanding> histories;
    histories.addPlaces("llocsEtapa", &R::place);
    histories.addCounters("millorsllocs", &R::place);
    histories.addLastPlace("ultimaClas", "Ultimaclas2", &TeamStanding::ultimaClas);
    histories.addNumbers("nCorredorsEtapa", 2, &R::riders);
    if (standings.settings.isByTime()) {
        histories.addTimes("tempsChallenge", &R::time);
        histories.addNumbers("centesimesChallenge", 4, &R::thousandths);
        histories.addTenths("puntometro1", &R::placeValue);
    } else {
        histories.addTenths("puntsChallenge1", &R::points);
        histories.addNumbers("PuntsAdicionals1", 3, &R::additionalPoints);
    }
    return histories.columns();
}

}
