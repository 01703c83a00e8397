#pragma once
#include "platform/reached.h"
#include "racedata/conditions.h"
#include "racedata/rows.h"

#include <memory>

namespace riders {

/// A row of the rider list: of a rider only what the list shows, sorts and filters by. Members are
/// named as the columns.
struct ListedRider {
    int id = 0;
    QString copa;
    int orden = 0;
    int dorsal = 0;
    QString nom;
    QString cognom1;
    QString cognom2;
    QString categoria;
    QString nacio;
    QString llicencia;
    QString DNI;
    QString copiaDNI;
    QString codiUCI;
    QString abrClub;
    QString club;
    QString publicitat;
    QString clas1;
    QString clas2;
    QString clas3;
    QString clas4;
    QString fecha;
    QString hora;
    QString nTransponder;
    int nCurtTransponder = 0;
    QString caducitat;
    QString federado;
    QString competicion;
    QString preinscrito;
    QString pagat;
    QString federacio;
    QString eMail;
    QString mobil;
    QString sexe;
    QString talla;
    QString difTemps;
    int idOCI = 0;
    QString codiPagament;
    int numCursa = 0;
    int puntsUCI = 0;
    int llocsUCI = 0;
    int puntsUCIM = 0;
    int llocsUCIM = 0;
    int puntsTORV = 0;
    int puntsVK = 0;
    int tarvenca = 0;

    QString key; ///< surnames and name as they are sorted, a tab behind each

    bool operator==(const ListedRider&) const = default;
};

using ListRow = std::shared_ptr<const ListedRider>;
using ListRows = std::vector<ListRow>;

/// Calls `take(rider)` for each, as long as `reached` lets it go on; false when it was stopped.
template <class Take>
bool walk(const ListRows& riders, const platform::Reached& reached, Take take)
{
    for (size_t row = 0; row < riders.size(); ++row) {
        if (platform::isGivenUp(reached, qint64(row), qint64(riders.size())))
            return false;
        take(*riders[row]);
    }
    return true;
}

/// These riders of a table in the order of their names.
ListRows readByNames(const platform::Database& database, const QString& table, const racedata::Condition& riders = {});
/// That order; namesakes stand as they were entered.
bool standsBefore(const ListRow& one, const ListRow& other);

}

namespace racedata {
template <>
const std::vector<ColumnOf<riders::ListedRider>>& columnsOf<riders::ListedRider>();
}
