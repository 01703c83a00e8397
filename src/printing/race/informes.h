#pragma once
#include "printing/race/lot_informes.h"

/// The reports of a classification: made in memory, then put in place together, so that a
/// failure leaves the former ones.
///
///     race.store(Change::places, [&](Transaction& t) {
///         races = run.classify(t);
///         remarks = escriureInformes(races, folders);
///     });
namespace printing {

/// All lines of all reports of one race.
LotInformes informesDe(const ClassifiedRace& race);

/// Writes the reports of an event's races, which share most files: the last one of `races` is in
/// them afterwards. What an earlier run left and this one does not write is removed, but for the
/// numbered files of other races of the event. Returns what the operator should know.
QStringList escriureInformes(const std::vector<ClassifiedRace>& races, const common::Folders& folders);

}
