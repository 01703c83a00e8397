#pragma once
#include "challenge/lists/team_lists.h"
#include "challenge/reports/lot_informes_challenge.h"

/// The teams in the reports of a series. They are named by their sponsor, however the race prints riders' teams.
namespace challenge {

/// The first team classification, which has prizes, a podium and a jersey.
void llistatEquips(LotInformesChallenge& lot, const StandingsPaper& paper);
void llistatEquips2(LotInformesChallenge& lot, const StandingsPaper& paper);

/// One of the two by itself, with its heading.
QStringList teamBlock(const StandingsPaper& paper, TeamTable table);

/// The clubs in the order of their best rider, which is that of their cars in the next stage.
QStringList llistatOrdreEquips(const StandingsPaper& paper);

/// Under the headings of teams and of special classifications.
QString ruleOfTeamMode(const StandingsPaper& paper);

}
