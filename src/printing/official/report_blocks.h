#pragma once
#include "printing/official/acta.h"
#include "printing/official/report_sheets.h"
#include "racedata/ranking/special.h"
#include "racedata/team.h"

/// The parts of a race's official report, set straight onto its sheets. Each goes on where the one before has ended.
/// No window uses them yet: the official report is `Report::acta`.
namespace printing {

enum class WithPrizes { no, yes };

void imprimirActaEquips(ReportSheets& sheets, const std::vector<racedata::Team>& teams, WithPrizes prizes);

/// A new sheet for the other classifications and the remarks; `bodySize` is the type of the general classification.
void imprimirActaCapcalera(ReportSheets& sheets, double bodySize);

struct PointsBlock {
    QString name; ///< " La Muntanya"
    std::optional<racedata::Special> points = {}; ///< none for the first riders of some classification
    int most = 0; ///< riders from the top, 0 for all
    WithPrizes prizes = WithPrizes::no;
};
/// Nothing at all when there are no riders.
void imprimirClassificacioPunts(
    ReportSheets& sheets, const std::vector<racedata::Rider>& riders, const PointsBlock& block);

/// Remarks, commissaires, and room for the signatures.
void imprimirActaSignatures(ReportSheets& sheets, const Acta& acta);

}
