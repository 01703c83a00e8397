#include "challenge/reports/exports.h"

#include "challenge/kind_rules.h"
#include "platform/lists.h"
#include "platform/tables/csv.h"
#include "platform/text/numbers.h"
#include "racedata/categories/category_of_rider.h"

namespace challenge {

using racedata::Status;
using R = RiderStanding;
using Csv = platform::CsvColumns<ListRow>;

namespace {

template <auto Member>
auto own(const ListRow& row)
{
    return row.rider.*Member;
}

/// By what the list is ranked.
template <auto ValueIn>
auto inStrand(const ListRow& row)
{
    return ValueIn(row.rider, row.strand);
}

/// Who need not finish every race has not arrived, but is in the standings like all others.
QString withdrawal(const ListRow& row)
{
    return row.rider.retirat == Status::withdrawn ? letterOf(row.rider.retirat) : QString();
}

QString tieMark(const ListRow& row)
{
    return row.tied ? "*" : "";
}

QString gapUnit(const ListRow& row)
{
    return row.isFirst() ? QString() : racedata::Gap::between(row.leader.tempsTotal, row.rider.tempsTotal).unit;
}

template <common::RaceTime RiderResult::*Time>
QString ofLastRace(const ListRow& row)
{
    return (row.rider.results.back().*Time).text();
}

QString surnames(const ListRow& row)
{
    return row.rider.cognom1.trimmed() + "  " + row.rider.cognom2.trimmed();
}

QString gender(const ListRow& row)
{
    return racedata::isWoman(row.rider) ? "W" : "M";
}

QString statusCode(const ListRow& row)
{
    return row.paper.isByTime() && row.rider.retirat == Status::withdrawn ? "DNF" : row.rider.IRM;
}

/// A number that ends a line stands between blanks.
QString asLastField(double number)
{
    return (number < 0 ? "" : " ") + platform::decimalText(number, u',') + u' ';
}

/// In cross-country races only the elite and those under 23 start by the general, where categories have points.
double startingPoints(const ListRow& row)
{
    static const QStringList byTheGeneral = {"ELITE", "SUB23", "F-ELI", "F-S23"};
    const bool byCategory = row.paper.record.disciplinaBTT == u"XC" && row.paper.settings().scoresByCategories()
        && rules::startsByCategoryPoints.holdsFor(row.paper.kind) && !byTheGeneral.contains(row.rider.categoria);
    return byCategory ? row.rider.puntsCat : inStrand<pointsIn>(row);
}

const Csv whoHeIs = {{"", &ListRow::place}, {"", own<&R::dorsal>}, {"", own<&R::llicencia>}, {"", surnames},
    {"", own<&R::nom>}, {"", own<&R::nacio>}};

}

QStringList spreadsheetBlock(const StandingsPaper& paper, const std::vector<ListRow>& rows)
{
    static const Csv rider
        = {{"Retirat", withdrawal}, {"Copa", own<&R::copa>}, {"Exequo", tieMark}, {"Clasificación", &ListRow::place},
            {"Dorsal", own<&R::dorsal>}, {"Nombre", own<&R::nom>}, {"1er Apellido", own<&R::cognom1>},
            {"2º Apellido", own<&R::cognom2>}, {"Categoria", show::category}, {"Nación", own<&R::nacio>},
            {"Licencia", own<&R::llicencia>}, {"DNI", own<&R::DNI>}, {"codigo UCI", own<&R::llicencia>},
            {"Club", own<&R::club>}, {"Abr.Club", own<&R::abrClub>}, {"Publicidad", own<&R::publicitat>}};
    static const Csv byPoints = rider
        + Csv{{"Puntos", inStrand<pointsIn>}, {"Lugares", inStrand<placesIn>}, {"UltimaClas", inStrand<lastPlaceIn>}};
    static const Csv byTime = rider
        + Csv{{"Tiempo", own<&R::tempsTotal>}, {"Centesimas", own<&R::centesimesTotals>}, {"Diferencia", &ListRow::gap},
            {"Unidades", gapUnit}, {"Puntometro", own<&R::puntometre>}, {"UltinaClas", own<&R::ultimaClas>},
            {"Bonificaciones", ofLastRace<&RiderResult::bonus>}, {"Penalizaciones", ofLastRace<&RiderResult::penalty>}};
    const Csv& columns = paper.isByTime() ? byTime : byPoints;
    return rows.empty() ? QStringList() : csvTitles(columns) + csvRows(columns, rows);
}

QStringList exportaChallengeUCI(const std::vector<ListRow>& rows, std::optional<Special> special)
{
    const auto result = [special](const ListRow& row) {
        if (special)
            return platform::decimalText(SpecialScore::of(row.rider, *special).points, u',');
        return row.paper.isByTime() ? row.rider.tempsTotal : platform::decimalText(inStrand<pointsIn>(row), u',');
    };
    const auto place = [](const ListRow& row) { return asLastField(row.place); };
    return csvRows(whoHeIs
            + Csv{{"", own<&R::publicitat>}, {"", gender}, {"", "Final"}, {"", ""}, {"", result}, {"", statusCode},
                {"", place}},
        rows);
}

QStringList exportaOrdreSortidaChallenge(const std::vector<ListRow>& rows, std::optional<Special> special)
{
    const auto result = [special](const ListRow& row) {
        if (special)
            return asLastField(SpecialScore::of(row.rider, *special).points);
        return row.paper.isByTime() ? row.rider.tempsTotal : asLastField(startingPoints(row));
    };
    return csvRows(whoHeIs + Csv{{"", own<&R::categoria>}, {"", own<&R::publicitat>}, {"", result}}, rows);
}

QStringList exportaOrdreSortida(const StandingsPaper& paper)
{
    const RiderList byBib = ranked(
        paper.standings.riders, [](const R& rider) { return rider.retirat != Status::withdrawn; },
        keysOf<R>(common::Ordering::parse("dorsal")));
    const auto result = [](const ListRow& row) {
        return row.paper.isByTime() ? row.rider.tempsTotal : platform::decimalText(startingPoints(row), u',');
    };
    const Csv columns = {{"", own<&R::clasificacio>}, {"", own<&R::DNI>}, {"", own<&R::llicencia>}, {"", own<&R::nom>},
        {"", own<&R::cognom1>}, {"", own<&R::categoria>}, {"", result}};
    return csvRows(columns, rowsOf(paper, byBib, strandOfGeneral(paper.settings())));
}

}
