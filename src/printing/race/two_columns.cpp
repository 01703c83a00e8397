#include "printing/race/two_columns.h"

#include "printing/kind_rules.h"
#include "printing/two_halves.h"

namespace printing {

namespace {

constexpr int halfWidth = 63;

/// Leaders, and everybody in races by laps, have their time, the others their gap: "1:05 m".
QString timeOrGap(const RiderRow& row)
{
    const bool time = row.rider.clasificacio == 1 || !show::hasGap(row)
        || rules::withTimesInTwoColumns.holdsFor(row.race.kind) || isUntimed(row.race);
    return time ? show::timeOrLaps(row) : gapWithLetter(row.rider.diferencia, row.rider.Unitats);
}

int resultWidth(const ClassifiedRace& race)
{
    return std::max(9, timeWidth(race));
}

/// Gives way to longer times.
int sponsorWidth(const ClassifiedRace& race)
{
    return 26 - resultWidth(race);
}

/// The list has no column for the mark of a rider outside the time limit: it ends that of his sponsor.
QString sponsorAndMark(const RiderRow& row)
{
    const QString mark = show::limitMark(row);
    return mark.isEmpty() ? row.rider.publicitat
                          : fittedLeft(row.rider.publicitat, sponsorWidth(row.race) - 3) + u' ' + mark;
}

RiderColumns columnsOf(const ClassifiedRace& race)
{
    return {{0, 3, Fit::figures, show::place, Title::placeColumn, 1},
        {1, 4, Fit::figures, show::bib, Title::bibColumn, 1}, {1, 18, Fit::words, show::name, Title::nameColumn},
        {1, 5, Fit::words, show::category, Title::categoryColumn},
        {2, sponsorWidth(race), Fit::words, sponsorAndMark, Title::sponsorColumn},
        {2, resultWidth(race), Fit::figures, timeOrGap, resultTitle(race), 2}};
}

}

QStringList titlesOfTwoColumns(const ClassifiedRace& race)
{
    const QString half = fittedLeft(liniaTitolsColumnes(race, columnsOf(race)), halfWidth);
    const QString rule = posaGuions(1, halfWidth - 1);
    return {half + " ¦" + liniaTitolsColumnes(race, columnsOf(race)), rule + " ¦" + rule};
}

QStringList llistatDosColumnes(const ClassifiedRace& race, const std::vector<racedata::Rider>& riders, int most)
{
    const RiderColumns columns = columnsOf(race);
    QStringList rows;
    for (const RiderRow& row : rowsOf(race, riders))
        if (rows.size() < most)
            rows << rowOf(columns, row);
    return inTwoHalves(rows, halfWidth, race.titles, classifiedIn(riders));
}

}
