#pragma once
#include "challenge/paper/list_row.h"
#include "challenge/reports/lot_informes_challenge.h"

/// How a list of riders looks in each report. The titles do not always stand exactly over their columns, so each has a
/// table of its own.
namespace challenge {

/// For the six general reports, the summary, the official report and the prize list. Lists other than the general are
/// narrower in some.
ListColumns listColumns(Report report, const StandingsPaper& paper, Strand strand, bool isGeneral);
/// Of the prize list, for those who have an allowance but no place.
ListColumns columnsWithoutPlace(const StandingsPaper& paper);

/// What stands above those columns.
QStringList listHeading(Report report, const StandingsPaper& paper, const QString& title);

/// " Classificació : ELITES"
QString titleLine(const StandingsPaper& paper, common::Title label, const QString& title);

}
