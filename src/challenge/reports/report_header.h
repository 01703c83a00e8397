#pragma once
#include "challenge/reports/lot_informes_challenge.h"

/// The first lines of the reports of a series.
namespace challenge {

/// Its name, the races held, the last one's date and, by time, distance and average speed.
void impCapsal(LotInformesChallenge& lot, const StandingsPaper& paper);

/// The races of a series by points, with what each gave its winner.
QStringList escriuLlistaProves(const StandingsPaper& paper);

}
