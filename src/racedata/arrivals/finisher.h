#pragma once
#include "common/values/times.h"
#include "racedata/rows.h"
#include "racedata/status.h"
#include "racedata/timing/start_offsets.h"

namespace racedata {

/// A rider as the finish needs him. Members are named as the columns of the registration list.
struct Finisher {
    int id = 0;
    Status retirat = Status::arrived;
    QString copa;
    int dorsal = 0;
    QString nom;
    QString cognom1;
    QString cognom2;
    QString categoria;
    QString llicencia;
    QString club;
    QString publicitat;
    QString clas1;
    QString clas2;
    QString clas3;
    QString clas4;
    int arribada = 0;
    QString exequoArr;
    int orden2 = 0; ///< how many crossed ahead of him of those who share his `arribada`
    double puntometro = 0;
    QString temps;
    int centesimes = 0;
    QString difTemps; ///< start offset 'h:mm:ss'
    QString tempsSortida;
    QString tempsArribada; ///< by the race's clock, where the time was worked out from it and the rider's own start
    QString temps2;
    int centesimes2 = 0;
    QString tempsTotal;
    int centesimesTotals = 0;
    int voltes = 0;
    int voltesG = 0; ///< lap races: laps done
    int voltesP = 0;
    int etapaRet = 0;
    QString IRM; ///< 'DNS' of who did not start
    QString bonifTemps;
    QString bonifMeta;
    QString bonifMV;
    QString bonifMont;
    QString bonifES;
    QString bonifManual;
    QString penalTemps;
    QString exequo;
    int puntos = 0;
    int Pllocs = 0;
    int Sllocs = 0;
    int Tllocs = 0;
    int clasificacio = 0;
    int ClasCat = 0;

    bool operator==(const Finisher&) const = default;

    /// What he has ridden when the clock of all starts shows `crossed`. An offset that is larger cannot be his.
    common::RaceTime riddenAt(common::RaceTime crossed) const
    {
        const common::RaceTime ridden = crossed - offsetOf(*this);
        return ridden.isNegative() ? crossed : ridden;
    }
    bool hasArrived() const { return hasCrossedTheLine(retirat); }
    bool isOnTheRoad() const { return retirat == Status::notArrived; }
    bool hasWithdrawn() const { return retirat == Status::withdrawn; }
    bool didNotStart() const { return hasWithdrawn() && IRM == u"DNS"; }
};

template <>
const std::vector<ColumnOf<Finisher>>& columnsOf<Finisher>();

}
