#pragma once
#include "racedata/rows.h"

#include <memory>

namespace riders {

/// A row of the rider list: of a rider only what the list shows and sorts by. Members are named
/// as the columns. Of a hundred thousand licence holders not even all of these are read.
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

    /// "VIDAL ROCA, Oriol"
    QString nomCognom() const { return QString(cognom1 + u' ' + cognom2).trimmed() + ", " + nom; }

    bool operator==(const ListedRider&) const = default;
};

using ListRow = std::shared_ptr<const ListedRider>;
using ListRows = std::vector<ListRow>;

}

namespace racedata {
template <>
const std::vector<ColumnOf<riders::ListedRider>>& columnsOf<riders::ListedRider>();
}
