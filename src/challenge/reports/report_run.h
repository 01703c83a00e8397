#pragma once
#include "challenge/reports/lot_informes_challenge.h"
#include "printing/report_set.h"

/// From ranked standings to all their reports.
namespace challenge {

/// The lines of every report. The standings hold one race at least, and `rankStandings` has ranked them.
LotInformesChallenge classificaGeneral(const StandingsPaper& paper);

/// The same as files, none of which is written before `putInPlace()`.
printing::ReportSet classificaGeneral(
    const common::Series& series, const Standings& standings, const ReportOptions& options = {});

}
