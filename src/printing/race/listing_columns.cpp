#include "printing/race/listing_columns.h"

#include "common/values/times.h"
#include "printing/kind_rules.h"

#include <algorithm>

namespace printing {

namespace {

constexpr auto words = Fit::words;
constexpr auto figures = Fit::figures;

/// Of a tie and of the time limit, in front of the bib. One of four digits would touch the second, which then stands
/// alone: a tie is seen by the place, too.
QString marks(const RiderRow& row, const QString& ofLimit)
{
    return !ofLimit.isEmpty() && row.rider.dorsal > 999 ? ofLimit : show::tie(row).leftJustified(1) + ofLimit;
}

QString tieAndLimit(const RiderRow& row)
{
    return marks(row, show::limitMark(row));
}

QString tieAndLetter(const RiderRow& row)
{
    return marks(row, row.rider.retirat == racedata::Status::outsideLimit ? "F" : "");
}

/// In relays the marks stand in front of the bib, where other reports have columns for them.
QString markedBib(const RiderRow& row)
{
    const QString marks = show::tie(row) + show::limitMark(row);
    return marks + show::bib(row).rightJustified(4 - marks.size());
}

QString dash(const RiderRow&)
{
    return "-";
}

QString nothing(const RiderRow&)
{
    return {};
}

QString timeOrWord(const RiderRow& row)
{
    return show::isInTimeOfFirst(row) ? row.race.titles[Title::sameTime] : show::timeWithFraction(row);
}

/// Of a run that no clock has taken there is only the time that was typed.
std::optional<common::RaceTime> runTime(
    const QString& start, const QString& finish, const QString& time, int thousandths)
{
    const auto run = finish.isEmpty() ? common::RaceTime::stored(time, thousandths)
                                      : common::RaceTime::storedOrZero(finish) - common::RaceTime::storedOrZero(start);
    return run > common::RaceTime() ? run : std::nullopt;
}

/// "03:21:045"
template <auto RunOf>
QString runColumn(const RiderRow& row)
{
    const std::optional<common::RaceTime> run = RunOf(row.rider);
    return run ? run->textWithThousandths().right(9) : "--:--:---";
}

std::optional<common::RaceTime> total(const racedata::Rider& rider)
{
    return common::RaceTime::stored(rider.tempsTotal, rider.centesimesTotals);
}

QString bothRuns(const RiderRow& row)
{
    return show::time(row).right(5) + u':' + QString::number(row.rider.centesimesTotals).rightJustified(3, u'0');
}

QString downhillGap(const RiderRow& row)
{
    const auto own = total(row.rider);
    const auto best = total(row.first);
    return own && best && *own > *best ? (*own - *best).textWithThousandths().right(9) : QString();
}

QString to(const RiderRow& row)
{
    return downhillGap(row).isEmpty() ? "" : "a";
}

QString bonusesOf(const RiderRow& row)
{
    return rules::withoutPrintedBonuses.holdsFor(row.race.kind)
        ? QString()
        : bonusAndPenalty(row.rider.bonifTemps, row.rider.penalTemps);
}

bool hasGaps(const ClassifiedRace& race)
{
    return !rules::byPoints.holdsFor(race.kind) && !rules::sprintsTakeSecondsOff.holdsFor(race.kind)
        && !rules::withoutResultColumns.holdsFor(race.kind);
}

RiderColumns relayTeam(Title teamTitle)
{
    return {{0, 4, figures, show::place, Title::placeColumn, 1}, {1, 4, figures, markedBib, Title::bibColumn, 1},
        {1, 23, words, show::sponsor, teamTitle}, {1, 55, words, show::names, Title::relayRidersColumn}};
}

const RiderColumns placeAndBib = {{0, 4, figures, show::place, Title::placeColumn, 1}, {1, 3, words, tieAndLimit},
    {0, 4, figures, show::bib, Title::bibColumn, 1}};
const Column<RiderRow> name = {1, 20, words, show::name, Title::nameColumn};
const Column<RiderRow> licence = {1, 12, words, show::licence, Title::licenceColumn};
const Column<RiderRow> category = {1, 5, figures, show::category, Title::categoryColumn};
/// Nine characters for each. Transitions may be timed like legs.
int legsWidth(const ClassifiedRace& race)
{
    const int usual = race.sport == common::Sport::triathlon ? 3 : 2;
    return 9 * std::clamp(int(race.record.grup(1).voltes), usual, 6);
}

/// Parts the rider from his result.
const Column<RiderRow> edge = {0, 1, words, nothing};

}

std::optional<common::RaceTime> firstRun(const racedata::Rider& rider)
{
    return runTime(rider.tempsSortida, rider.tempsArribada, rider.temps, rider.centesimes);
}

std::optional<common::RaceTime> secondRun(const racedata::Rider& rider)
{
    return runTime(rider.tempsSortida2, rider.tempsArribada2, rider.temps2, rider.centesimes2);
}

RiderColumns riderColumns(const ClassifiedRace& race)
{
    const Column<RiderRow> club = clubColumn(race, 2, Joint::dash);
    if (rules::isMountainRun.holdsFor(race.kind))
        return placeAndBib
            + RiderColumns{name, category, {2, 3, words, show::nation, Title::none, 0, "Nac."},
                {2, 4, words, show::birthYear, Title::none, 0, "Año"}, {1, 1, words, show::competition},
                clubColumn(race, 1, Joint::dash), edge};
    if (rules::oneRowForATeam.holdsFor(race.kind))
        return relayTeam(Title::team);
    return placeAndBib + RiderColumns{name, category, club, edge};
}

RiderColumns licenceColumns(const ClassifiedRace& race, int blanks)
{
    if (rules::oneRowForATeam.holdsFor(race.kind))
        return relayTeam(Title::team);
    return placeAndBib
        + RiderColumns{licence, name, category, {blanks, 3, words, show::nation, Title::narrowNationColumn},
            clubColumn(race, blanks, Joint::dash, true), edge};
}

RiderColumns officialColumns(const ClassifiedRace& race)
{
    if (rules::oneRowForATeam.holdsFor(race.kind))
        return relayTeam(Title::teamColumn);
    return placeAndBib
        + RiderColumns{name, licence, {1, 12, words, show::identity, Title::number}, category,
            clubColumn(race, 2, Joint::dash), edge};
}

int riderRule(const ClassifiedRace& race)
{
    if (rules::oneRowForATeam.holdsFor(race.kind))
        return 89;
    const int ofItsKind = rules::isMountainRun.holdsFor(race.kind) ? 11 : rules::isDownhill.holdsFor(race.kind) ? 5 : 0;
    return race.record.byPrintedTeam(67, 82, 71) + ofItsKind;
}

RiderColumns timeColumns(const ClassifiedRace& race)
{
    if (rules::byPoints.holdsFor(race.kind))
        return {
            {4, 2, figures, show::laps, Title::lapsColumn}, {5, 3, figures, show::points, Title::pointsOfPointsRace}};
    if (rules::sprintsTakeSecondsOff.holdsFor(race.kind))
        return {{2, 2, figures, show::laps, Title::lapsColumn}, {4, 8, words, show::time, Title::time},
            {3, 3, figures, show::points, Title::pointsAfterTime, -1}};
    if (rules::withoutResultColumns.holdsFor(race.kind))
        return {};
    if (hasLegs(race.sport))
        return {{1, legsWidth(race), words, show::legs, Title::time}, {1, 8, words, show::time}};
    return {{1, 8, words, show::time, Title::time}};
}

RiderColumns timeOrLapsColumns(const ClassifiedRace& race)
{
    RiderColumns columns = timeColumns(race);
    if (hasGaps(race))
        columns.back() = {1, timeWidth(race), figures, show::timeOrLaps, columns.back().title};
    return columns;
}

RiderColumns gapColumns(const ClassifiedRace& race)
{
    if (!hasGaps(race))
        return {};
    const RiderColumns gap = {{1, 8, figures, show::gap, Title::gapColumn, 1}, {1, 4, words, show::gapUnit}};
    if (!rules::timedInThousandths.holdsFor(race.kind))
        return gap;
    return RiderColumns{{0, timeWidth(race) - 8, words, show::fraction}} + gap;
}

int timeRule(const ClassifiedRace& race)
{
    if (!hasGaps(race))
        return rules::byPoints.holdsFor(race.kind) ? 13 : rules::sprintsTakeSecondsOff.holdsFor(race.kind) ? 23 : 0;
    if (rules::timedInThousandths.holdsFor(race.kind))
        return 24;
    return hasLegs(race.sport) ? legsWidth(race) + (race.sport == common::Sport::triathlon ? 22 : 23) : 21;
}

RiderColumns licenceTimeColumns(const ClassifiedRace& race)
{
    if (rules::withoutResultColumns.holdsFor(race.kind))
        return {};
    if (rules::isDownhill.holdsFor(race.kind))
        return {{1, 12, words, show::timeWithThousandths, Title::time}};
    return {{1, timeWidth(race), figures, timeOrWord, Title::time}, {1, 8, figures, show::gap, Title::uciGapColumn}};
}

int licenceTimeRule(const ClassifiedRace& race)
{
    return rules::withoutResultColumns.holdsFor(race.kind) ? 12
        : rules::sprintsTakeSecondsOff.holdsFor(race.kind) ? 21
                                                           : 27 + timeWidth(race);
}

QString bonusAndPenalty(const QString& bonus, const QString& penalty)
{
    QStringList printed;
    for (const auto& [sign, stored] : {std::pair(u'-', bonus), std::pair(u'+', penalty)})
        if (const auto time = common::RaceTime::storedOrZero(stored); time.seconds() > 0)
            printed.append(sign + QString::number(time.seconds()));
    return printed.join(u' ');
}

RiderColumns bonusColumn()
{
    return {{1, 0, words, bonusesOf}};
}

RiderColumns runColumns()
{
    return {{2, 9, words, runColumn<firstRun>, Title::firstDescentColumn},
        {2, 9, words, runColumn<secondRun>, Title::secondDescentColumn}, {1, 1, words, dash},
        {1, 9, words, bothRuns, Title::totalOfRuns}, {1, 1, words, to}, {1, 9, words, downhillGap, Title::gapOfRuns},
        {1, 0, words, bonusesOf}};
}

RiderColumns summaryColumns(const ClassifiedRace& race, QString (*result)(const RiderRow&))
{
    const bool downhill = rules::isDownhill.holdsFor(race.kind);
    RiderColumns columns = {{0, 3, figures, show::place, Title::placeColumn, 1}, {1, 2, words, tieAndLetter},
        {0, 4, figures, show::bib, Title::bibColumn}};
    if (rules::oneRowForATeam.holdsFor(race.kind))
        columns.push_back({1, 45, words, show::sponsor, Title::team});
    else
        columns = columns
            + RiderColumns{{1, 20, words, show::name, Title::nameColumn},
                {1, 5, figures, show::category, Title::categoryColumn},
                {2, downhill ? 13 : 25 - timeWidth(race), words, show::sponsor, Title::sponsorColumn}};
    if (downhill)
        columns.push_back({1, 12, words, show::timeWithThousandths, Title::time});
    else if (!rules::withoutResultColumns.holdsFor(race.kind))
        columns.push_back({2, timeWidth(race), figures, result, resultTitle(race)});
    return columns;
}

}
