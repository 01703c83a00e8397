#pragma once
#include "racedata/timing/start_order.h"
#include "racedata/timing/start_order_file.h"
#include "timetrial/trial.h"

/// A new start order for the first or only run. Each takes all times, places and captured arrivals away.
namespace timetrial {

/// Those who may start in a run: in a stage race nobody who has withdrawn, and in a second run nobody who had withdrawn
/// when its order was made.
racedata::StartList entrantsOf(const Trial& trial, Starters& starters, int serie);
inline racedata::StartList entrantsOf(const Trial& trial, Starters& starters)
{
    return entrantsOf(trial, starters, trial.serieActual());
}

/// Riders outside the race's categories get no order.
std::function<bool(const Starter&)> admittedTo(const Trial& trial);

/// Whether a new order would take anything away.
bool replacesAnything(const Trial& trial);
/// Whether a tournament that has been ridden would go with the former order.
bool endsTournament(const Trial& trial);
/// Who would lose his result, and captured times that still wait for their bibs.
QStringList resultsToLose(const Trial& trial);

/// The first of the predetermined bibs starts last. Riders outside the race's categories get no order.
void ferSorteig(Trial& trial, const std::vector<int>& predetermined, std::mt19937& lot);
/// The highest bib starts first.
void ordreInversDelDorsal(Trial& trial);

enum class OrderSource {
    race, ///< a ".cri" file, whose orders are numbered again from 1
    classification, ///< a CSV file, whose orders stay
};
/// The standings leave the ".cri" files for the next race in the folder of the race before it.
QString folderOfOrders(const common::Race& race);
/// A file that names nobody changes nothing, and throws a Failure.
racedata::OrderImport importaOrdreSortida(Trial& trial, const QString& path, OrderSource source);

/// Nobody is left in the start list; the captured arrivals stay.
void esborraOrdre(Trial& trial);

/// The bibs that were set beforehand at the last draw.
std::vector<int> predeterminedBibs(const Trial& trial);
/// None leave the former ones.
void keepPredeterminedBibs(const Trial& trial, const std::vector<int>& bibs);

}
