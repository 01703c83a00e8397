#pragma once
#include "mtb/reports/lap_paper.h"

/// The time of every lap of every rider. A relay gets a block for each team, with a line for each leg.
namespace mtb {

enum class LapTimes {
    ofEachLap, ///< and the total
    atEachPass,
};

/// A report of its own; no lines for a list without riders.
QStringList llistatTempsVoltesBTT(const LapPaper& paper, const Standings& standings, LapTimes mode);
/// The list as one of several in a report.
QStringList lapTimesBlock(const LapPaper& paper, const Standings& standings, const QString& heading, LapTimes mode);

/// The legs of each listed relay team in one short text, by bib, as the screens show them.
std::vector<std::pair<int, QString>> legTimes(const LapPaper& paper, const Standings& standings, LapTimes mode);

/// The passes of each bib by lap, the first lap at index 0, and none where a lap has no pass of it. Where one list
/// holds all passes, each pass is the rider's next lap. They point into the race's book.
QHash<int, std::vector<const DadesPas*>> passesByLap(const LapRace& race);
/// How long the rider had been riding at the pass, in whole seconds; nothing without a pass or its time.
std::optional<common::RaceTime> riddenAt(const DadesPas* pass, const Rider& rider);

}
