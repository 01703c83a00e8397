#include "printing/classification/sprint_list.h"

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
        lines << u' ' + race.titles[Title::sprintsRecorded] << posaGuions(1, 25);
        for (qsizetype i = 0; i < list.sprints.size(); ++i)
            lines << QString::number(i + 1).rightJustified(3) + " .- " + list.sprints[i];
        lines << "";
    }
    if (!list.withClassification)
        return lines;

    Column<RiderRow> club = clubColumn(race, 2, Joint::slash);
    club.title = Title::sponsorColumn;
    const RiderColumns columns = {{0, 4, figures, show::place, Title::placeColumn, 1}, {1, 1, words, show::tie},
        {0, 4, figures, show::bib, Title::bibColumn, 1},
        {1, 20, words, list.madison ? pair : show::name, Title::nameColumn},
        {1, 5, figures, show::category, Title::categoryColumn}, club, {2, 2, figures, lapsLost, Title::lapsBehind},
        {3, 3, figures, show::points, Title::pts}, {3, 2, figures, sprintsWon, Title::first, -1},
        {3, 2, figures, secondPlaces, Title::second, -1}};
    const auto title = [&](Title which) {
        return which == Title::first || which == Title::second ? race.titles[which].left(3) : race.titles[which];
    };
    lines << titled(race, Title::raceOfSprints, race.record.titolCursa) << ""
          << titled(race, Title::date, race.record.dataCursa) << "" << titlesOf(columns, title)
          << posaGuions(1, race.record.byPrintedTeam(83, 98, 87));
    for (const RiderRow& row : rowsOf(race, race.riders))
        lines << rowOf(columns, row);
    return lines << "" << titled(race, Title::ridersClassified, QString::number(classifiedIn(race.riders)));
}

}
