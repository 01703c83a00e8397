#pragma once
#include "challenge/lists/special_lists.h"
#include "challenge/reports/lot_informes_challenge.h"

/// What follows the general and the teams in the reports of a series: the special classifications, in the order of
/// their jerseys.
namespace challenge {

/// Those that are switched on, each handing out its jersey; the winner of the last stage gets his last.
void escriuClassificacionsEspecials(LotInformesChallenge& lot, const StandingsPaper& paper);

/// One of them as the screen lists it, in one of the layouts of the general.
QStringList specialBlock(
    Report layout, const StandingsPaper& paper, Special kind, const QString& title, const RiderList& list);

/// The list of categories that has a jersey of its own, and is printed among the special classifications: the first of
/// the series' selection. Nothing while that jersey is off.
std::optional<setup::CategoryEntry> categoryWithJersey(const StandingsPaper& paper);

}
