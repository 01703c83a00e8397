#pragma once
#include "challenge/reports/lot_informes_challenge.h"

/// The first lines of the reports of a series.
namespace challenge {

/// Its name, the races held, the last one's date and, by time, distance and average speed.
void impCapsal(LotInformesChallenge& lot, const StandingsPaper& paper);

/// How many races count: "Puntuen : 2  curses".
QString scoringLine(const StandingsPaper& paper, int races);

/// The races of a series by points, with what each gave its winner, under the number of those that count for a rider.
QStringList escriuLlistaProves(const StandingsPaper& paper);

}
