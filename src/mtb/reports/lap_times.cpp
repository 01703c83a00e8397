#include "mtb/reports/lap_times.h"

#include "mtb/classification/lap_results.h"
#include "printing/race/listing_columns.h"
#include "printing/race/rider_columns.h"
#include "racedata/bibs/shared_bibs.h"

namespace mtb {

using common::RaceTime;
using printing::fittedLeft;
using printing::posaGuions;

namespace {

constexpr int legsOfRelay = 4;
constexpr int relayTimeColumn = 60;

struct Row {
    const Rider& rider;
    int number; ///< his place, without day riders who are left out; in a list that is no ranking that of the line
    QStringList times; ///< one for each lap
    QString total; ///< as of the last pass that he has
    QString bonuses; ///< " +10", behind the last time: his place counts them beside the laps
};

QString bonusesOf(const Rider& rider, const TimedRace& timed)
{
    const QString bonuses = printing::bonusAndPenalty(rider.bonifTemps, rider.penalTemps);
    return timed.countsBonuses && !bonuses.isEmpty() ? u' ' + bonuses : QString();
}

std::vector<Row> rowsOf(const LapPaper& paper, const Standings& standings, LapTimes mode)
{
    const auto passes = passesByLap(paper.race);
    const int last = lastLapOfRace(paper.race.field().riders(), paper.race.timed());
    size_t laps = size_t(last > 0 ? std::min(paper.race.voltaActual(), last) : paper.race.voltaActual());
    for (const Rider& rider : standings.riders)
        laps = std::max(laps, passes.value(rider.dorsal).size());

    std::vector<Row> rows;
    int leftOut = 0;
    for (const Rider& rider : standings.riders) {
        if (paper.leavesOut(rider)) {
            ++leftOut;
            continue;
        }
        auto own = passes.value(rider.dorsal);
        own.resize(laps);
        QStringList times;
        std::optional<RaceTime> previous;
        for (const DadesPas* pass : own) {
            const auto ridden = riddenAt(pass, rider);
            const RaceTime since = mode == LapTimes::ofEachLap ? previous.value_or(RaceTime()) : RaceTime();
            times << (ridden ? (*ridden - since).text() : noLapTime);
            previous = ridden ? ridden : previous;
        }
        // The finish of a group with fewer laps stands where all others have theirs.
        const int due = paper.race.timed().lapsDue(rider);
        if (mode == LapTimes::atEachPass && !paper.race.timed().isRelay() && due > 0 && due < times.size())
            times.swapItemsAt(due - 1, times.size() - 1);
        const int number = standings.view.isRanking() ? rider.clasificacio - leftOut : int(rows.size()) + 1;
        rows.push_back(
            {rider, number, times, previous ? totalTime(*previous, rider, paper.race.timed()).text() : noLapTime,
                previous ? bonusesOf(rider, paper.race.timed()) : QString()});
    }
    return rows;
}

QString timeColumns(const Row& row, LapTimes mode)
{
    if (mode == LapTimes::ofEachLap)
        return "  " + row.times.join("  ") + "  -  " + row.total + row.bonuses;
    QString columns;
    for (const QString& time : row.times.first(row.times.size() - 1))
        columns += "  " + time;
    return columns + (row.times.last() == noLapTime ? "  " : " - ") + row.times.last() + row.bonuses;
}

QString numberAndBib(const Row& row)
{
    return rightIn(4, row.number) + "  " + rightIn(4, row.rider.dorsal) + u' ';
}

bool withClub(const LapPaper& paper)
{
    return paper.record().printedTeam() == common::PrintedTeam::clubAndSponsor;
}

int widthOfTeam(const LapPaper& paper)
{
    return withClub(paper) ? 40 : 25;
}

/// The laps stand there by their numbers. Lines that are only counted have no title: nobody is first among those who
/// have withdrawn.
QString columnTitles(const LapPaper& paper, const View& view, int laps, LapTimes mode)
{
    const auto& titles = paper.titles;
    const QString rider = printing::posaColumnes(1,
        {{view.isRanking() ? titles[Title::placeColumn] : QString(), 7}, {titles[Title::bibColumn], 11},
            {titles[Title::nameColumn], 32}, {titles[Title::categoryColumn], 38},
            {titles[withClub(paper) ? Title::clubAndSponsorColumn : Title::sponsorColumn]}});
    const bool hasTotal = mode == LapTimes::ofEachLap;
    QString numbers;
    for (int lap = 1; lap <= (hasTotal ? laps : laps - 1); ++lap)
        numbers += rightIn(10, lap);
    return fittedLeft(rider, 38 + widthOfTeam(paper)) + numbers + (hasTotal ? "     " : "   ") + titles[Title::time];
}

QString memberOf(const Field& field, int dorsal, int leg)
{
    const auto member = std::ranges::find_if(
        field.riders(), [&](const Rider& rider) { return rider.dorsal == dorsal && rider.copa == QChar(u'a' + leg); });
    if (member == field.riders().end())
        return {};
    return racedata::ajuntaNomsDorsal({*member}, racedata::SharedNames::asSegments).chopped(1);
}

QStringList relayBlock(const LapPaper& paper, const std::vector<Row>& rows, LapTimes mode)
{
    const QString rule = posaGuions(2, 66);
    QStringList lines = {rule};
    for (const Row& row : rows) {
        const QString team = numberAndBib(row) + fittedLeft(row.rider.publicitat, 25);
        lines << team.leftJustified(relayTimeColumn) + (mode == LapTimes::ofEachLap ? row.total : row.times.last())
                + row.bonuses
              << posaGuions(relayTimeColumn, 8);
        for (int leg = 0; leg < legsOfRelay; ++leg)
            lines << (QString(6, u' ') + memberOf(paper.race.field(), row.rider.dorsal, leg))
                         .leftJustified(relayTimeColumn)
                    + row.times.value(leg);
        lines << rule;
    }
    return lines << QString();
}

/// None without a speed.
QStringList distanceLine(const LapPaper& paper, const Standings& standings)
{
    if (standings.velocitatMitjana <= 0)
        return {};
    return {u' ' + paper.titles[Title::distance]
        + paper.distanceAndSpeed(printing::figure(standings.kmClassificacio), standings.velocitatMitjana)};
}

}

QHash<int, std::vector<const DadesPas*>> passesByLap(const LapRace& race)
{
    const auto ridden = riddenLaps(race);
    QHash<int, std::vector<const DadesPas*>> byBib;
    for (const Rider& rider : race.field().riders())
        byBib[rider.dorsal] = passesByLap(ridden.value(rider.dorsal), race.timed().lapsDue(rider), race.options());
    return byBib;
}

std::optional<RaceTime> riddenAt(const DadesPas* pass, const Rider& rider)
{
    const auto time = pass ? pass->time() : std::nullopt;
    const RaceTime offset = offsetOf(rider);
    return time && *time >= offset ? std::optional(time->cutTo(1000) - offset) : std::nullopt;
}

QStringList lapTimesBlock(const LapPaper& paper, const Standings& standings, const QString& heading, LapTimes mode)
{
    const std::vector<Row> rows = rowsOf(paper, standings, mode);
    if (paper.race.timed().isRelay())
        return relayBlock(paper, rows, mode);

    const int laps = rows.empty() ? paper.race.voltaActual() : int(rows.front().times.size());
    const int width = widthOfTeam(paper);
    QStringList lines = {u' ' + heading, posaGuions(1, int(heading.size()))};
    lines << distanceLine(paper, standings) << columnTitles(paper, standings.view, laps, mode)
          << posaGuions(1, 38 + width + 10 * laps + 12);
    for (const Row& row : rows) {
        const Rider& rider = row.rider;
        const QString team = (withClub(paper) ? rider.club.trimmed() + u'/' : QString()) + rider.publicitat.trimmed();
        lines << numberAndBib(row) + nameCell(rider) + u' ' + printing::fittedRight(rider.categoria, 5) + u' '
                + fittedLeft(team, width) + timeColumns(row, mode);
    }
    return lines << QString();
}

QStringList llistatTempsVoltesBTT(const LapPaper& paper, const Standings& standings, LapTimes mode)
{
    if (standings.riders.empty())
        return {};
    const auto labelled = [&](Title label, const QString& value) {
        return QString(u' ' + fittedLeft(paper.titles[label], 15) + " : " + value);
    };
    return QStringList{
               labelled(Title::race, paper.record().titolCursa), labelled(Title::date, paper.record().dataCursa)}
    + distanceLine(paper, standings) + lapTimesBlock(paper, standings, standings.title, mode);
}

std::vector<std::pair<int, QString>> legTimes(const LapPaper& paper, const Standings& standings, LapTimes mode)
{
    std::vector<std::pair<int, QString>> byBib;
    for (const Row& row : rowsOf(paper, standings, mode)) {
        QString text;
        if (mode == LapTimes::atEachPass) {
            text = timeColumns(row, mode).replace("  " + noLapTime, " --:--");
        } else {
            for (const QString& time : row.times)
                text += u' ' + time.right(5);
            text += " - " + row.total;
        }
        byBib.emplace_back(row.rider.dorsal, text);
    }
    return byBib;
}

}
