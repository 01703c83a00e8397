#pragma once
#include "printing/race/lot_informes.h"

/// What each classification of a race adds to the reports, one function for each.
namespace printing {

/// The general classification begins every report.
void escriureClassificacioGeneral(LotInformes& lot, const ClassifiedRace& race);
/// The prizes of riders withdrawn or not arrived, in the list of prizes and its total.
void escriureDietes(LotInformes& lot, const ClassifiedRace& race);
/// Riders withdrawn, not arrived and outside the time limit, behind the general classification.
void escriureNoClassificats(LotInformes& lot, const ClassifiedRace& race);
/// The same in the report of one category or group.
void escriureNoClassificats(
    LotInformes& lot, const ClassifiedRace& race, const std::vector<racedata::Rider>& riders, Report report);

void escriureClassificacioCategoria(LotInformes& lot, const ClassifiedRace& race, const Classification& group);

/// The classification on screen as a report of its own; no lines when it has no riders.
struct ScreenReport {
    double km = 0; ///< as the operator gives it, for the average speed
    bool withLicences = false; ///< and with the riders not classified
    bool withGeneralTimes = false; ///< of the stage race
};
QStringList informeCategoria(const ClassifiedRace& race, const Classification& shown, const ScreenReport& wanted);

void escriureClassificacioPunts(LotInformes& lot, const ClassifiedRace& race, const PointsClassification& group);
/// The classifications by points alone, as they stand while riders are still on the road.
QStringList informeEspecials(const ClassifiedRace& race);

void escriureClassificacioEquips(LotInformes& lot, const ClassifiedRace& race);
/// By the special rules of series and stage races. The last in the stage summary.
void escriureClassificacioEquipsEtapa(LotInformes& lot, const ClassifiedRace& race);
void escriureClassificacioEquips2(LotInformes& lot, const ClassifiedRace& race);
/// One of the two reports of teams; without any it is a heading alone.
bool hasTeamsToList(const ClassifiedRace& race, Report report);
/// Who was first at each pass on the way; stage races print it with the general classification.
void escriurePassos(LotInformes& lot, const ClassifiedRace& race);
void escriureClassificacioCopa(LotInformes& lot, const ClassifiedRace& race);

}
