#include "printing/race/exchange_rows.h"

#include "platform/tables/csv.h"
#include "printing/race/result_files.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/ranking/ranking.h"

namespace printing {

namespace {

using racedata::Rider;
using Items = platform::CsvColumns<RiderRow>;

template <auto Member>
auto stored(const RiderRow& row)
{
    return row.rider.*Member;
}

int lapsLost(const RiderRow& row)
{
    return racedata::lapsBehind(row.first, row.rider);
}

/// Beside lost laps stands what he has ridden: his total may be stretched to the whole distance.
QString timeOfHisLaps(const RiderRow& row)
{
    return lapsLost(row) > 0 ? row.rider.temps : row.rider.tempsTotal;
}

/// Where no column has the laps, "LAP" tells why a better time than the winner's is not one.
QString codeOrLap(const RiderRow& row)
{
    const QString code = codeOf(row.rider);
    return code.isEmpty() && lapsLost(row) > 0 ? "LAP" : code;
}

int arrival(const RiderRow& row)
{
    return row.race.arrivalOf(row.rider);
}

QString categorySpeltOut(const RiderRow& row)
{
    return racedata::nomCategoria(row.rider.categoria);
}

/// Only the two codes that the federation spells otherwise.
QString federationCategory(const RiderRow& row)
{
    const QString& code = row.rider.categoria;
    return code == "JUNIO" || code == "CADET" ? racedata::nomCategoria(code) : code;
}

RiderText asItems(Items items)
{
    return [items = std::move(items)](const RiderRow& row) { return platform::csvRow(items, row); };
}

const Items spreadsheet = {
    {"Copa", stored<&Rider::copa>},
    {"Exequo", stored<&Rider::exequo>},
    {"Clas", stored<&Rider::clasificacio>},
    {"Dorsal", stored<&Rider::dorsal>},
    {"Nombre", stored<&Rider::nom>},
    {"1er apellido", stored<&Rider::cognom1>},
    {"2º Apellido", stored<&Rider::cognom2>},
    {"Categoria", show::category},
    {"Nación", stored<&Rider::nacio>},
    {"Licencia", stored<&Rider::llicencia>},
    {"DNI", stored<&Rider::DNI>},
    {"codigo UCI", stored<&Rider::codiUCI>},
    {"Club", stored<&Rider::club>},
    {"AbrClub", stored<&Rider::abrClub>},
    {"Publicidad", stored<&Rider::publicitat>},
    {"Federación", stored<&Rider::federacio>},
    {"Vueltas", lapsLost},
    {"Tiempo", stored<&Rider::tempsTotal>},
    {"Centesimas", stored<&Rider::centesimesTotals>},
    {"Diferencia", stored<&Rider::diferencia>},
    {"Unidades", stored<&Rider::Unitats>},
    {"Puntometro", stored<&Rider::puntometro>},
    {"Llegada", arrival},
};

}

QStringList spreadsheetTitles()
{
    return platform::csvTitles(spreadsheet);
}

RiderText spreadsheetRow()
{
    return asItems(spreadsheet);
}

RiderText resultsRow()
{
    return asItems({{"", stored<&Rider::dorsal>}, {"", stored<&Rider::llicencia>}, {"", stored<&Rider::cognom1>},
        {"", stored<&Rider::nom>}, {"", stored<&Rider::categoria>}, {"", stored<&Rider::nacio>},
        {"", stored<&Rider::publicitat>}, {"", stored<&Rider::sexe>}, {"", ""}, {"", ""}, {"", timeOfHisLaps},
        {"", codeOrLap}, {"", stored<&Rider::ClasCat>}});
}

RiderText seriesRow()
{
    return asItems({{"", stored<&Rider::clasificacio>}, {"", stored<&Rider::dorsal>}, {"", stored<&Rider::DNI>},
        {"", stored<&Rider::cognom1>}, {"", stored<&Rider::nom>}, {"", stored<&Rider::categoria>},
        {"", stored<&Rider::publicitat>}, {"", stored<&Rider::tempsTotal>}});
}

bool isRankedByFederation(const RiderRow& row)
{
    return row.rider.retirat == racedata::Status::arrived;
}

RiderText federationRow()
{
    return asItems({{"", stored<&Rider::dorsal>}, {"", stored<&Rider::clasificacio>}, {"", lapsLost},
        {"", timeOfHisLaps}, {"", categorySpeltOut}, {"", categorySpeltOut}, {"", "0"}, {"", "I"}, {"", "0"}});
}

RiderText federationCategoryRow()
{
    return asItems({{"", stored<&Rider::dorsal>}, {"", stored<&Rider::ClasCat>}, {"", lapsLost}, {"", timeOfHisLaps},
        {"", federationCategory}});
}

}
