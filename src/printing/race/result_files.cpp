#include "printing/race/result_files.h"

#include "common/values/times.h"
#include "platform/tables/csv.h"
#include "platform/text/numbers.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/ranking/ranking.h"

#include <algorithm>
#include <tuple>

namespace printing {

using common::RaceTime;
using racedata::Rider;
using racedata::Status;

namespace {

struct Row {
    const Rider& rider;
    int number; ///< in the list, from 1; the riders of a team share it
    const Rider* leader; ///< the first rider, when he is classified

    bool isClassified() const { return rider.retirat == Status::arrived; }
    int lapsBehind() const { return leader ? racedata::lapsBehind(*leader, rider) : rider.voltes; }
};
using Columns = platform::CsvColumns<Row>;

QStringList linesOf(const std::vector<Rider>& riders, const Columns& columns)
{
    const bool hasLeader = !riders.empty() && riders.front().retirat == Status::arrived;
    const Rider* const leader = hasLeader ? &riders.front() : nullptr;
    QStringList lines;
    int number = 0;
    const Rider* before = nullptr;
    for (const Rider& rider : riders) {
        // Others who wear one bib do so by mistake, and have a place each.
        const bool isOfSameTeam = before && rider.dorsal > 0 && before->dorsal == rider.dorsal
            && before->clasificacio == rider.clasificacio;
        number += !isOfSameTeam;
        lines.append(platform::csvRow(columns, Row{rider, number, leader}));
        before = &rider;
    }
    return lines;
}

template <auto Member>
auto stored(const Row& row)
{
    return row.rider.*Member;
}

/// Nothing for riders who are not classified.
template <auto Member>
QString result(const Row& row)
{
    return row.isClassified() ? platform::csvValue(row.rider.*Member) : QString();
}

QString laps(const Row& row)
{
    return row.isClassified() ? QString::number(row.lapsBehind()) : QString();
}

QString timeOrCode(const Row& row)
{
    return row.isClassified() ? row.rider.tempsTotal : row.rider.IRM;
}

/// "1:05", "7": without the zeros in front. Nothing for who has the leader's time, or other laps than he, and where
/// points stand in the place of times.
QString gap(const Row& row)
{
    const auto time = RaceTime::parse(row.rider.tempsTotal);
    if (row.number == 1 || !row.isClassified() || row.lapsBehind() > 0 || !time)
        return {};
    const RaceTime behind = *time - (row.leader ? RaceTime::storedOrZero(row.leader->tempsTotal) : RaceTime());
    QString text = behind.isNegative() ? QString() : behind.text();
    while (text.startsWith(u'0') || text.startsWith(u':'))
        text.remove(0, 1);
    return text;
}

QString gapOrStored(const Row& row)
{
    return row.number == 1 && row.isClassified() ? row.rider.diferencia : gap(row);
}

QString placeInList(const Row& row)
{
    return row.isClassified() ? QString::number(row.number) : "--";
}

QString surnames(const Row& row)
{
    const QString between = row.isClassified() ? " " : "  ";
    return QString(row.rider.cognom1.trimmed() + between + row.rider.cognom2.trimmed()).trimmed();
}

QString timeLapsOrCode(const Row& row)
{
    return row.isClassified() && row.lapsBehind() > 0 ? QString::number(row.lapsBehind()) + "-Vts" : timeOrCode(row);
}

QString timeOrLaps(const Row& row)
{
    if (!row.isClassified())
        return {};
    return row.lapsBehind() > 0 ? QString::number(row.lapsBehind()) : row.rider.tempsTotal;
}

QString codeOrLap(const Row& row)
{
    if (!row.isClassified())
        return row.rider.IRM;
    return row.lapsBehind() > 0 ? "LAP" : "";
}

/// A number that ends a line stands between blanks.
QString sortOrder(const Row& row)
{
    return row.isClassified() ? platform::numberLine(row.rider.clasificacio) : QString();
}

QString gender(const Row& row)
{
    return racedata::isWoman(row.rider) ? "W" : "M";
}

}

QString codeOf(const Rider& rider)
{
    return racedata::hasCrossedTheLine(rider.retirat) && rider.IRM == u"DNS" ? QString() : rider.IRM;
}

std::vector<Rider> preparaExportacioUCI(std::vector<Rider> riders)
{
    constexpr int last = 9999;
    for (Rider& rider : riders) {
        if (rider.retirat != Status::arrived)
            rider.voltes = 99;
        if (rider.tempsTotal.isEmpty())
            rider.tempsTotal = common::storedText({});
        if (rider.arribada == 0 || !RaceTime::stored(rider.tempsTotal))
            rider.arribada = last;
        rider.IRM = codeOf(rider);
        if (!racedata::hasCrossedTheLine(rider.retirat) && rider.IRM != u"DNS")
            rider.IRM = "DNF";
    }
    return riders;
}

void putUnplacedLast(std::vector<Rider>& riders)
{
    std::ranges::stable_sort(riders, {}, [](const Rider& rider) {
        const bool hasCome = racedata::hasCrossedTheLine(rider.retirat);
        return std::tuple(rider.retirat != Status::arrived, !hasCome, hasCome ? QString() : rider.IRM);
    });
}

QStringList exportaClassificacioExcel(const std::vector<Rider>& riders, const QString& timeTitle)
{
    const Columns columns = {{"Copa", stored<&Rider::copa>}, {"Exequo", stored<&Rider::exequo>},
        {"Clas", stored<&Rider::clasificacio>}, {"Dorsal", stored<&Rider::dorsal>}, {"Nombre", stored<&Rider::nom>},
        {"1er apellido", stored<&Rider::cognom1>}, {"2º Apellido", stored<&Rider::cognom2>},
        {"Categoria", stored<&Rider::categoria>}, {"Nación", stored<&Rider::nacio>},
        {"Licencia", stored<&Rider::llicencia>}, {"DNI", stored<&Rider::DNI>}, {"codigo UCI", stored<&Rider::codiUCI>},
        {"Club", stored<&Rider::club>}, {"AbrClub", stored<&Rider::abrClub>},
        {"Publicidad", stored<&Rider::publicitat>}, {"Federación", stored<&Rider::federacio>}, {"Vueltas", laps},
        {timeTitle, timeOrCode}, {"Centesimas", result<&Rider::centesimesTotals>}, {"Diferencia", gapOrStored},
        {"Puntometro", result<&Rider::puntometro>}, {"Llegada", result<&Rider::arribada>}};
    return csvTitles(columns) + linesOf(riders, columns);
}

QStringList exportaClassificacioExcelFormat(const std::vector<Rider>& riders, const QString& timeTitle)
{
    const Columns columns
        = {{"Clas", stored<&Rider::clasificacio>}, {"Dorsal", stored<&Rider::dorsal>}, {"Nombre", stored<&Rider::nom>},
            {"1er apellido", stored<&Rider::cognom1>}, {"Categoria", stored<&Rider::categoria>},
            {"Nación", stored<&Rider::nacio>}, {"Licencia", stored<&Rider::llicencia>}, {"DNI", stored<&Rider::DNI>},
            {"Publicidad", stored<&Rider::publicitat>}, {"Vueltas", laps}, {timeTitle, timeOrCode},
            {"Centesimas", result<&Rider::centesimesTotals>}, {"Diferencia", gap},
            {"Federación", stored<&Rider::federacio>}};
    return csvTitles(columns) + linesOf(riders, columns);
}

QStringList exportaClassificacioCSV(const std::vector<Rider>& riders)
{
    static const Columns columns = {{"", stored<&Rider::dorsal>}, {"", stored<&Rider::tempsTotal>}, {"", laps}};
    std::vector<Rider> classified = riders;
    std::erase_if(classified, [](const Rider& rider) { return rider.retirat != Status::arrived; });
    return linesOf(classified, columns);
}

QStringList exportaOrdreUCI(const std::vector<Rider>& riders)
{
    static const Columns columns = {{"", placeInList}, {"", stored<&Rider::dorsal>}, {"", stored<&Rider::llicencia>},
        {"", surnames}, {"", stored<&Rider::nom>}, {"", stored<&Rider::nacio>}, {"", stored<&Rider::categoria>},
        {"", stored<&Rider::publicitat>}, {"", timeLapsOrCode}};
    QStringList lines = linesOf(riders, columns);
    // Readers know riders without a place by one field more, which is empty.
    for (qsizetype line = 0; line < lines.size(); ++line)
        if (riders[size_t(line)].retirat != Status::arrived)
            lines[line] += u',';
    return lines;
}

QStringList exportaClassificacioUCI(const std::vector<Rider>& riders)
{
    return linesOf(riders,
        {{"", placeInList}, {"", stored<&Rider::dorsal>}, {"", stored<&Rider::llicencia>}, {"", surnames},
            {"", stored<&Rider::nom>}, {"", stored<&Rider::nacio>}, {"", stored<&Rider::publicitat>}, {"", gender},
            {"", "Final"}, {"", ""}, {"", timeOrLaps}, {"", codeOrLap}, {"", sortOrder}});
}

QStringList exportaOrdreSortida(const std::vector<Rider>& riders)
{
    std::vector<Rider> starters = riders;
    std::erase_if(starters, [](const Rider& rider) { return rider.retirat == Status::withdrawn; });
    return linesOf(starters,
        {{"", stored<&Rider::clasificacio>}, {"", stored<&Rider::DNI>}, {"", stored<&Rider::llicencia>},
            {"", stored<&Rider::nom>}, {"", stored<&Rider::cognom1>}, {"", stored<&Rider::categoria>},
            {"", stored<&Rider::tempsTotal>}});
}

}
