#pragma once
#include "mtb/reports/lap_paper.h"

/// A list of a lap race on paper: place, rider, laps behind, time and gap.
namespace mtb {

struct ClassificationRequest {
    bool categoryPlaces = false;
    int firstPlace = 1; ///< above 1 it goes on from an earlier sheet, without the heading
    QString typedKm = {}; ///< the operator's distance, printed as it was typed
};
/// No lines for a list without riders.
QStringList escriureClassificacioBTT(
    const LapPaper& paper, const Standings& standings, const ClassificationRequest& request);

/// The list as one of several in a report, and its first places.
QStringList classificationBlock(const LapPaper& paper, const Standings& standings, const QString& heading);
QStringList podiumBlock(const LapPaper& paper, const Standings& standings, const QString& heading, int places);

}
