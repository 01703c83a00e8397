#pragma once
#include "racedata/rows.h"

namespace racedata {

/// A team of the race: its club, its director, its results.
struct Team {
    int id = 0; ///< 0 until stored
    QString club;
    QString publicitat; ///< sponsor
    int numeroCorredors = 0; ///< riders of the club
    int dorsal = 0; ///< bib of the team
    Status retirat = Status::arrived;
    QString copa; ///< cup mark '*'
    QString nom; ///< empty here, as the next three: windows that show riders or teams ask for them
    QString cognom1;
    QString cognom2;
    QString categoria;
    QString nomDirector; ///< sports director
    QString cognomDirector;
    QString llicencia;
    QString mobilDirector;
    int clasificacio = 0; ///< place
    int clasificacio2 = 0; ///< place in the second team classification
    QString exequo; ///< '*' tied
    QString temps; ///< team time 'hh:mm:ss'
    int centesimes = 0; ///< its thousandths
    QString temps2;
    int centesimes2 = 0;
    double puntometro = 0; ///< sum of the places, or of the points
    double puntometro2 = 0;
    int primerClas = 0; ///< place of the team's first rider
    int primerClas2 = 0;
    int numeroClas = 0; ///< riders counted
    int numeroClas2 = 0;
    double puntsChallenge = 0; ///< challenge points of this race
    double puntsChallenge2 = 0; ///< the same by the second classification
    double puntsAdicionals = 0;
    double premiClub = 0; ///< prize
    double dietas = 0; ///< allowance
    int orden = 0;
    int orden2 = 0;
    int numCursa = 0;
    QString tempsSortida;
    QString tempsSortida2;
    QString tempsArribada;
    QString tempsArribada2;
    QString sortit1;
    QString sortit2;
    QString tempsInter1;
    QString tempsInter2;
    QString tempsInter3;
    QString tempsInter4;
    QString totalInter1;
    QString totalInter2;
    QString totalInter3;
    QString totalInter4;
    QString tempsTotal;
    int centesimesTotals = 0;
    int arribada = 0;
    QString exequoArr;
    int voltes = 0;
    int voltesG = 0;
    int voltesP = 0;
    int nVoltes = 0;
    QString bonifTemps;
    QString penalTemps;
    QString diferencia;
    QString Unitats;
    QString diferencia2;
    QString Unitats2;
    int ClasCat = 0;

    bool operator==(const Team&) const = default;
};

template <>
const std::vector<ColumnOf<Team>>& columnsOf<Team>();

}
