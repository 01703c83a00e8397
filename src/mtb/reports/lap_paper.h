#pragma once
#include "common/office/print_titles.h"
#include "mtb/classification/standings.h"

/// What the reports of a lap race share.
namespace mtb {

using common::Title;

inline const QString noLapTime = QStringLiteral("--:--:--");

struct LapPaper {
    const LapRace& race;
    common::PrintTitles titles;
    bool withoutDayRiders = false;

    const common::RegistreCursa& record() const { return race.race().record(); }
    bool leavesOut(const Rider& rider) const { return withoutDayRiders && rider.codiUCI.startsWith(u"DIA"); }
    /// " : 25   Kms  -  Mitjana   21,4  Km/h", behind the word for the distance.
    QString distanceAndSpeed(const QString& km, double speed) const;
};

/// That of the first group which rides in this race of the event.
double kmOfRace(const racedata::LapSetup& setup, int race);
double kmOfRace(const TimedRace& timed);
/// That of the rider's own group; 0 when it is not known.
double kmOf(const TimedRace& timed, const Rider& rider);

/// At the right of so many characters; no figure is ever cut.
QString rightIn(int width, int number);
/// "VIDAL,Oriol" in 20 characters.
QString nameCell(const Rider& rider);
/// "N" for a bib that is not registered, "E" for a repeated read, else a blank.
QChar markOf(const DadesPas& pass);

}
