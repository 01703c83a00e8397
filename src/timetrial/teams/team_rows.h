#pragma once
#include "common/race/race.h"
#include "racedata/timing/starter.h"

/// The teams of a team time trial. Their table follows the registration list; their bibs, orders and times outlive it
/// in "ravodEquips.dat".
namespace timetrial {

QString fileOfTeams(const common::Race& race);
/// A row for each club, with what the file knows of it.
void preparaTaulaEquips(common::Race& race);

/// The classification of the race ranks the teams that have a time, however the timing window was left.
void marcaEquipsClassificats(platform::Transaction& transaction);
/// Where a team's time has changed: its riders get the new one, and the own times of those who were dropped follow. A
/// team that has lost its time takes theirs with it. Gives the bibs whose own time has changed.
QStringList passaTempsAlsCorredors(platform::Transaction& transaction, const common::RegistreCursa& record,
    const racedata::Starters& before, const racedata::Starters& after);
/// The bibs of teams that have a time, but whose riders' order nobody has entered yet; who arrived first comes first.
std::vector<int> teamsWithoutRidersOrder(const common::Race& race, const racedata::Starters& teams);

}
