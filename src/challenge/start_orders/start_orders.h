#pragma once
#include "challenge/reports/standings_paper.h"
#include "platform/files/file_set.h"

#include <map>

/// The orders in which the next race can start, as the standings give them. In those for time trials (".cri") the last
/// starts first and the leader last. The race that takes one finds its riders by identity number, its teams by club.
namespace challenge {

/// The lines of each file, by its name in the last race's folder.
using StartOrders = std::map<QString, QStringList>;

/// From ranked standings. Who has left a stage race is in none of them.
StartOrders ordresSortida(const StandingsPaper& paper);

/// The same as files in the folder of the last race that counts, where the next one looks for them.
platform::FileSet ordresSortida(const common::Series& series, const Standings& standings);

}
