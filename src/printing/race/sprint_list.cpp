#include "printing/race/sprint_list.h"

#include "printing/race/sections.h"

namespace printing {

namespace {

constexpr auto words = Fit::words;
constexpr auto figures = Fit::figures;

QString lapsLost(const RiderRow& row)
{
    return QString::number(row.rider.voltesP);
}

QString sprintsWon(const RiderRow& row)
{
    return QString::number(row.rider.Pllocs);
}

QString secondPlaces(const RiderRow& row)
{
    return QString::number(row.rider.Sllocs);
}

QString pair(const RiderRow& row)
{
    return row.rider.noms;
}

}

QStringList escriureClassificacioEsprints(const ClassifiedRace& race, const SprintList& list)
{
    if (race.riders.empty())
        return {};
    QStringList lines;
    if (list.withSprints) {
        lines << u' ' + race.titles[68] << posaGuions(1, 25);
        for (qsizetype i = 0; i < list.sprints.size(); ++i)
            lines << QString::number(i + 1).rightJustified(3) + " .- " + list.sprints[i];
        lines << "";
    }
    if (!list.withClassification)
        return lines;

    Column<RiderRow> club = clubColumn(race, 2, Joint::slash);
    club.title = 204;
    const RiderColumns columns = {{0, 4, figures, show::place, 47, 1}, {1, 1, words, show::tie},
        {0, 4, figures, show::bib, 66, 1}, {1, 20, words, list.madison ? pair : show::name, 208},
        {1, 5, figures, show::category, 31}, club, {2, 2, figures, lapsLost, 105}, {3, 3, figures, show::points, 113},
        {3, 2, figures, sprintsWon, 205, -1}, {3, 2, figures, secondPlaces, 206, -1}};
    const auto title = [&](int number) {
        return number == 205 || number == 206 ? race.titles[number].left(3) : race.titles[number];
    };
    lines << titled(race, 209, race.record.titolCursa) << "" << titled(race, 59, race.record.dataCursa) << ""
          << titlesOf(columns, title) << posaGuions(1, byClubColumn(race, 83, 98, 87));
    for (const RiderRow& row : rowsOf(race, race.riders))
        lines << rowOf(columns, row);
    return lines << "" << titled(race, 51, QString::number(race.riders.size()));
}

}
