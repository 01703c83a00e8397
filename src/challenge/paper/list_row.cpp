#include "challenge/paper/list_row.h"

#include "challenge/paper/figures.h"
#include "common/values/names.h"
#include "printing/race/rider_columns.h"
#include "printing/report_lines.h"

namespace challenge {

using printing::oneDecimal;

namespace {

QString teamOf(const StandingsPaper& paper, const RiderStanding& rider)
{
    const QString* club = paper.record.byPrintedTeam<const QString*>(nullptr, &rider.club, &rider.abrClub);
    return club ? club->trimmed() + u'-' + rider.publicitat.trimmed() : rider.publicitat;
}

QString racePointsOf(const RiderStanding& rider, Strand strand)
{
    constexpr int digits = 3;
    QString text;
    text.reserve(qsizetype(rider.results.size()) * (digits + 1));
    for (const RiderResult& result : rider.results) {
        const double points = result.in(strand).points;
        if (points == 0)
            text += u"000";
        else
            text += pointsText(points).rightJustified(digits, points < 0 ? u' ' : u'0');
        text += u' ';
    }
    text.chop(1);
    return text;
}

}

double prizeSum(const RiderStanding& rider)
{
    return rider.premiGeneral + rider.premiCategoria + rider.premiDieta + rider.premiDieta2;
}

std::vector<ListRow> rowsOf(const StandingsPaper& paper, const RiderList& list, Strand strand)
{
    std::vector<ListRow> rows;
    rows.reserve(list.size());
    for (const auto& placed : list) {
        const RiderStanding& rider = *placed.entry;
        const RiderStanding& leader = *list.front().entry;
        rows.push_back({paper, rider, placed.place, placed.tied, leader, strand, common::printedName(rider),
            teamOf(paper, rider), paper.isByTime() ? gapText(leader.tempsTotal, rider.tempsTotal) : QString(),
            paper.isByTime() ? QString() : racePointsOf(rider, strand)});
    }
    return rows;
}

namespace show {

QString place(const ListRow& row)
{
    return QString::number(row.place);
}

QString placeMark(const ListRow& row)
{
    return row.tied ? QStringLiteral(".-*") : QStringLiteral(".-");
}

QString bib(const ListRow& row)
{
    return QString::number(row.rider.dorsal);
}

QString name(const ListRow& row)
{
    return row.name;
}

QString category(const ListRow& row)
{
    return row.paper.record.printedCategory(row.rider.categoria);
}

QString team(const ListRow& row)
{
    return row.team;
}

QString dash(const ListRow&)
{
    return QStringLiteral("-");
}

QString prize(const ListRow& row)
{
    return printing::money(prizeSum(row.rider));
}

QString points(const ListRow& row)
{
    return pointsText(pointsIn(row.rider, row.strand));
}

QString racePoints(const ListRow& row)
{
    return row.racePoints;
}

QString countback(const ListRow& row)
{
    return countersText(placesIn(row.rider, row.strand));
}

QString lastPlace(const ListRow& row)
{
    return QString::number(challenge::lastPlace(lastPlaceIn(row.rider, row.strand)));
}

QString racesTakenPart(const ListRow& row)
{
    return QString::number(std::ranges::count_if(row.rider.results, [](const RiderResult& result) {
        return result.outcome == Outcome::classified || result.outcome == Outcome::notArrived;
    }));
}

QString courses(const ListRow& row)
{
    QString digits;
    for (const RiderResult& result : row.rider.results)
        digits += QChar(u'0' + result.numCursa % 10);
    return digits;
}

QString fraction(const ListRow& row)
{
    return u'-' + challenge::fraction(row.rider.centesimesTotals);
}

QString gap(const ListRow& row)
{
    return row.isFirst() ? QString() : u'a' + row.gap.rightJustified(8);
}

QString sumOfPlaces(const ListRow& row)
{
    return oneDecimal(row.rider.puntometre);
}

QString bonusSeconds(const ListRow& row)
{
    common::RaceTime bonus;
    for (const RiderResult& result : row.rider.results)
        bonus += result.bonus;
    return u'-' + QString::number(bonus.seconds()).rightJustified(3, u'0');
}

}

}
