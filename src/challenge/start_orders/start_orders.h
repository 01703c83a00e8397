#pragma once
#include "challenge/paper/standings_paper.h"
#include "common/race/race.h"
#include "platform/files/file_set.h"
#include "racedata/timing/start_order_file.h"

#include <map>

/// The orders in which the next race can start, as the standings give them. In those for time trials (".cri") the last
/// starts first and the leader last. The race that takes one finds its riders by identity number, its teams by club.
namespace challenge {

inline constexpr auto generalOrderFile = "Orden CRI general.cri";

/// The lines of each file, by its name in the last race's folder.
using StartOrders = std::map<QString, QStringList>;

/// From ranked standings. Who has left a stage race is in none of them.
StartOrders ordresSortida(const StandingsPaper& paper);

/// The same as files in the folder of the last race that counts, where the next one looks for them.
platform::FileSet ordresSortida(const common::Series& series, const Standings& standings);

/// The name of the race that has to be added to the standings again before this order holds for the next one: it was
/// classified after the file was made. Empty for an order that is up to date, or does not come from the same series.
QString missingInOrder(const common::Race& next, const QString& path, racedata::OrderFile kind);

}
