#pragma once
#include "racedata/rows.h"

namespace track {

/// A registered rider with what he has won in the meeting. Members are named as the columns of the registration list.
struct Standing {
    int id = 0;
    QString DNI;
    int dorsal = 0;
    QString nom;
    QString cognom1;
    QString cognom2;
    QString categoria;
    QString publicitat;
    QString codiUCI;
    QString copa;
    racedata::Status retirat = racedata::Status::arrived;

    int clasificacio = 0;
    QString exequo;
    int clasChallenge = 0; ///< his place in the whole meeting
    double puntsTotals = 0;
    double puntsFondo = 0;
    double puntsVelocidad = 0;
    double puntsCategoria = 0;
    double puntsChallenge = 0; ///< the four groups together, or the whole meeting
    int puntos = 0; ///< of the whole meeting, as the lists of the race print them
    /// How often he came first, second ... fiftieth, in two digits each: the greater text wins the countback.
    QString llocsTotals;
    QString llocsFondo;
    QString llocsVelocidad;
    QString llocsCategoria;
    QString llocsChallenge;
};
using Standings = std::vector<Standing>;

}

template <>
const std::vector<racedata::ColumnOf<track::Standing>>& racedata::columnsOf<track::Standing>();
