#pragma once
#include "racedata/rows.h"

namespace racedata {

/// A category of riders, such as JUNIO, with the kinds of race that it is open to. Every
/// database with riders has them in its table `categorias`.
struct Category {
    int id = 0; ///< 0 until stored
    int orden = 0;
    QString categoria; ///< the code, five letters
    QString titulo;
    int Edad_Inicial = 0;
    int Edad_Final = 0;
    QString INFANTILES; ///< '*' open to this kind of race, as all that follow
    QString ESCUELAS;
    QString CADETES;
    QString JUNIORS;
    QString ELITES_SUB23;
    QString ELITES_UCI;
    QString OPENS;
    QString MASTERS_CS;
    QString VETERANOS;
    QString SOCIAL;
    QString MOUNTAIN_BIKE;
    QString MOUNTAIN_BIKE_KIDs_CUP;
    QString CICLOCROSS;
    QString DESCENSO;
    QString FEMINAS;
    QString TANDEMS;
    QString CICLOTURISMO;
    QString ARBITROS;
    QString GENERALES;
    QString ACREDITADOS;
    QString ATLETISMO;
    QString PISTA;
    QString TRIATLON;
    QString DUATLON;

    bool operator==(const Category&) const = default;
};

template <>
const std::vector<ColumnOf<Category>>& columnsOf<Category>();

/// In their order, with code, title and ages only. `raceCategory` is the word of a kind of
/// race, which is also the name of its column; without one, or with an unknown one, all.
std::vector<Category> categoriesOpenTo(const platform::Database& database, const QString& raceCategory);

}
