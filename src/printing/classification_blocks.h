#pragma once
#include "printing/lot_informes.h"

/// What each classification of a race adds to the reports, one function for each.
namespace printing {

/// The general classification begins every report.
void escriureClassificacioGeneral(LotInformes& lot, const ClassifiedRace& race);
/// Riders withdrawn, not arrived and outside the time limit, behind the general classification.
void escriureNoClassificats(LotInformes& lot, const ClassifiedRace& race);
/// The same in the report of one category or group.
void escriureNoClassificats(
    LotInformes& lot, const ClassifiedRace& race, const std::vector<racedata::Rider>& riders, Report report);

void escriureClassificacioCategoria(LotInformes& lot, const ClassifiedRace& race, const Classification& group);
void escriureClassificacioPunts(LotInformes& lot, const ClassifiedRace& race, const PointsClassification& group);
void escriureClassificacioEquips(LotInformes& lot, const ClassifiedRace& race);
void escriureClassificacioCopa(LotInformes& lot, const ClassifiedRace& race);

}
