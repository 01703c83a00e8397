#include "racedata/masters/provinces.h"

#include "platform/text/numbers.h"

#include <QStringList>

namespace racedata {

/// By their codes, from 1 on.
static const QStringList& provinces()
{
    static const QStringList names = {"ALAVA", "ALBACETE", "ALICANTE", "ALMERIA", "AVILA", "BADAJOZ", "BALEARES",
        "BARCELONA", "BURGOS", "CACERES", "CADIZ", "CASTELLON", "CIUDAD REAL", "CORDOBA", "LA CORUÑA", "CUENCA",
        "GIRONA", "GRANADA", "GUADALAJARA", "GUIPUZCOA", "HUELVA", "HUESCA", "JAEN", "LEON", "LLEIDA", "LA RIOJA",
        "LUGO", "MADRID", "MALAGA", "MURCIA", "NAVARRA", "ORENSE", "ASTURIAS", "PALENCIA", "LAS PALMAS", "PONTEVEDRA",
        "SALAMANCA", "TENERIFE", "CANTABRIA", "SEGOVIA", "SEVILLA", "SORIA", "TARRAGONA", "TERUEL", "TOLEDO",
        "VALENCIA", "VALLADOLID", "VIZCAYA", "ZAMORA", "ZARAGOZA", "CEUTA", "MELILLA"};
    return names;
}

QString nomProvincia(const QString& code)
{
    const double number = platform::leadingNumber(code);
    const bool known = number >= 1 && number <= double(provinces().size()) && number == int(number);
    return known ? provinces()[int(number) - 1] : code;
}

}
