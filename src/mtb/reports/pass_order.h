#pragma once
#include "mtb/reports/lap_paper.h"

/// The bibs in the order in which they passed, with their marks.
namespace mtb {

/// One lap on paper, in columns of 55.
QStringList llistatVolta(const LapPaper& paper, int lap);
/// All laps so far side by side, a row for each place.
QStringList mostraOrdrePassos(const LapRace& race);

}
