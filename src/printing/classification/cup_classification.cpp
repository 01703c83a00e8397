#include "printing/classification/classification_blocks.h"

#include "printing/race/sections.h"

namespace printing {

namespace {

constexpr auto words = Fit::words;
constexpr auto figures = Fit::figures;

/// In the cup they always ride with those under 23.
QString category(const RiderRow& row)
{
    return row.rider.categoria == "SUB21" ? "SUB23" : row.rider.categoria;
}

QString gapOrWord(const RiderRow& row)
{
    return show::isInTimeOfFirst(row) ? row.race.titles[Title::sameTime] : show::gap(row);
}

RiderColumns cupColumns(const ClassifiedRace& race)
{
    Column<RiderRow> club = clubColumn(race, 1, Joint::slash);
    club.title = Title::cupTeamColumn;
    return {{0, 4, figures, show::place, Title::cupPlaceColumn, 1}, {1, 1, words, show::tie},
        {0, 2, words, show::limitMark}, {0, 4, figures, show::bib, Title::cupBibColumn, 1},
        {1, 12, words, show::licence, Title::licenceColumn}, {1, 20, words, show::name, Title::uciNameColumn},
        {1, 5, figures, category, Title::categoryColumn}, {1, 3, words, show::nation, Title::cupNationColumn}, club,
        {race.record.byPrintedTeam(2, 3, 2), 8, words, show::time, Title::cupTimeColumn},
        {3, 8, figures, gapOrWord, Title::cupGapColumn, 4}};
}

QStringList heading(const ClassifiedRace& race, const RiderColumns& columns)
{
    const auto& record = race.record;
    return {u' ' + record.titolCursa, "", u' ' + race.titles[Title::uciDate] + "  : " + record.dataCursa,
        " Organize :  : " + record.entitatOrganitzadora, "", liniaTitolsColumnes(race, columns)};
}

/// The groups in their order. The second and third divide the first once more.
const struct {
    Report report;
    bool begins; ///< the report
} groups[] = {
    {Report::copaElits, true},
    {Report::copaElits, false},
    {Report::copaElits, false},
    {Report::copaJuniors, true},
    {Report::copaFemines, true},
    {Report::copaFeminesJuniors, true},
};

}

void escriureClassificacioCopa(LotInformes& lot, const ClassifiedRace& race)
{
    const RiderColumns columns = cupColumns(race);
    for (size_t i = 0; i < race.cup.size() && i < std::size(groups); ++i) {
        const Classification& group = race.cup[i];
        const auto [report, begins] = groups[i];
        lot.add(report, begins ? heading(race, columns) : QStringList{titled(race, Title::cupCategory, group.title)});
        if (!group.riders.empty())
            write(lot, rowsOf(race, group.riders),
                {{{report}, {posaGuions(1, race.record.byPrintedTeam(102, 118, 106))}, inColumns(columns)}});
        if (begins)
            escriureNoClassificats(lot, race, group.notClassified, report);
        lot.add(report,
            {"", u' ' + race.titles[Title::cupRidersClassified] + QString::number(classifiedIn(group.riders)), ""});
    }
}

}
