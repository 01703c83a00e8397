#include "printing/race/two_columns.h"

#include "printing/kind_rules.h"

namespace printing {

namespace {

constexpr int halfWidth = 63;

QString unit(const RiderRow& row)
{
    const QString word = row.rider.Unitats;
    return word == " mt." ? "''" : word.left(1);
}

/// Leaders, and everybody in races by laps, have their time, the others their gap: "1:05 m".
QString timeOrGap(const RiderRow& row)
{
    const bool time = row.rider.clasificacio == 1 || rules::withoutRiderCount.holdsFor(row.race.kind);
    return time ? row.rider.temps : row.rider.diferencia + u' ' + unit(row);
}

const RiderColumns columns
    = {{0, 3, Fit::figures, show::place, Title::placeColumn, 1}, {1, 4, Fit::figures, show::bib, Title::bibColumn, 1},
        {1, 18, Fit::words, show::name, Title::nameColumn}, {1, 5, Fit::words, show::category, Title::categoryColumn},
        {2, 17, Fit::words, show::sponsor, Title::sponsorColumn}, {2, 9, Fit::figures, timeOrGap, Title::time, 2}};

}

QStringList titlesOfTwoColumns(const ClassifiedRace& race)
{
    const QString half = fittedLeft(liniaTitolsColumnes(race, columns), halfWidth);
    const QString rule = posaGuions(1, halfWidth - 1);
    return {half + " ¦" + liniaTitolsColumnes(race, columns), rule + " ¦" + rule};
}

QStringList llistatDosColumnes(const ClassifiedRace& race, const std::vector<racedata::Rider>& riders, int most)
{
    if (riders.empty())
        return {};
    const auto rows = rowsOf(race, riders);
    const size_t count = std::min(rows.size(), size_t(most));
    const size_t half = (count + 1) / 2;
    QStringList lines;
    for (size_t i = 0; i < half; ++i) {
        QString line = rowOf(columns, rows[i]);
        if (half + i < count)
            line = fittedLeft(line, halfWidth) + " ¦" + rowOf(columns, rows[half + i]);
        lines.append(line);
    }
    return lines << "" << u' ' + race.titles[Title::ridersClassified] + " : " + QString::number(riders.size()) << "";
}

}
