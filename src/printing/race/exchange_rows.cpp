#include "printing/race/exchange_rows.h"

#include "platform/files.h"
#include "racedata/categories/category_of_rider.h"

namespace printing {

namespace {

using racedata::Rider;
using Items = std::vector<QString (*)(const RiderRow&)>;

QString item(const QString& text)
{
    return text;
}

QString item(int number)
{
    return QString::number(number);
}

QString item(double number)
{
    return figure(number);
}

template <auto Member>
QString stored(const RiderRow& row)
{
    return item(row.rider.*Member);
}

QString nothing(const RiderRow&)
{
    return {};
}

QString zero(const RiderRow&)
{
    return "0";
}

QString individual(const RiderRow&)
{
    return "I";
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
    constexpr int usualLength = 200;
    return [items = std::move(items)](const RiderRow& row) {
        QString line;
        line.reserve(usualLength);
        for (const auto shows : items) {
            const QString text = shows(row);
            if (text.contains(u',') || text.contains(u'"'))
                line += platform::quotedItem(text);
            else
                line += text;
            line += u',';
        }
        line.chop(1);
        return line;
    };
}

}

QStringList spreadsheetTitles()
{
    return {"Copa,Exequo,Clas,Dorsal,Nombre,1er apellido,2º Apellido,Categoria,Nación,Licencia,DNI,codigo UCI,Club,"
            "AbrClub,Publicidad,Federación,Vueltas,Tiempo,Centesimas,Diferencia,Unidades,Puntometro,Llegada"};
}

RiderText spreadsheetRow()
{
    return asItems({stored<&Rider::copa>, stored<&Rider::exequo>, stored<&Rider::clasificacio>, stored<&Rider::dorsal>,
        stored<&Rider::nom>, stored<&Rider::cognom1>, stored<&Rider::cognom2>, show::category, stored<&Rider::nacio>,
        stored<&Rider::llicencia>, stored<&Rider::DNI>, stored<&Rider::codiUCI>, stored<&Rider::club>,
        stored<&Rider::abrClub>, stored<&Rider::publicitat>, stored<&Rider::federacio>, stored<&Rider::voltes>,
        stored<&Rider::tempsTotal>, stored<&Rider::centesimesTotals>, stored<&Rider::diferencia>,
        stored<&Rider::Unitats>, stored<&Rider::puntometro>, stored<&Rider::arribada>});
}

RiderText resultsRow()
{
    return asItems({stored<&Rider::dorsal>, stored<&Rider::llicencia>, stored<&Rider::cognom1>, stored<&Rider::nom>,
        stored<&Rider::categoria>, stored<&Rider::nacio>, stored<&Rider::publicitat>, stored<&Rider::sexe>, nothing,
        nothing, stored<&Rider::temps>, stored<&Rider::IRM>, stored<&Rider::ClasCat>});
}

RiderText seriesRow()
{
    return asItems({stored<&Rider::clasificacio>, stored<&Rider::dorsal>, stored<&Rider::DNI>, stored<&Rider::cognom1>,
        stored<&Rider::nom>, stored<&Rider::categoria>, stored<&Rider::publicitat>, stored<&Rider::tempsTotal>});
}

RiderText federationRow()
{
    return asItems({stored<&Rider::dorsal>, stored<&Rider::clasificacio>, stored<&Rider::voltes>, stored<&Rider::temps>,
        categorySpeltOut, categorySpeltOut, zero, individual, zero});
}

RiderText federationCategoryRow()
{
    return asItems({stored<&Rider::dorsal>, stored<&Rider::ClasCat>, stored<&Rider::voltes>, stored<&Rider::temps>,
        federationCategory});
}

}
