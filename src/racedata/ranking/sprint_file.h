#pragma once
#include <QStringList>

#include <array>
#include <optional>
#include <vector>

/// The sprints of a points race, as a file in the race's folder holds them. Points are always worked out from it.
namespace racedata {

inline constexpr size_t scoringPlaces = 4;
/// The bibs of the first four; 0 for an empty place.
using Sprint = std::array<int, scoringPlaces>;

struct Sprints {
    /// One for each that the race has, nothing until it is stored. Empty while their number is not set.
    std::vector<std::optional<Sprint>> esprints;
    int esprintsEntrats = 0; ///< the highest that is stored
    bool ultimDoble = false;

    int numEsprints() const { return int(esprints.size()); }
    /// Somebody has a place in one of them.
    bool haveScorers() const;
    /// By what the points of a sprint are multiplied; sprints count from 1.
    int weightOf(int number) const { return ultimDoble && number == numEsprints() ? 2 : 1; }
    /// "  12-   7-   3-  21" for each, empty for one that is not stored.
    QStringList texts() const;
};

/// No sprints without the file.
Sprints llegeixEsprints(const QString& path);
void gravaEsprints(const QString& path, const Sprints& sprints);

/// The file's name for a race of the day, and for the event of a track meeting that has this table.
QString sprintFileOf(int race);
QString sprintFileOf(const QString& eventTable);

/// The lap console leaves the first four of a lap here, a bib a line.
inline const QString lapLeadersFile = QStringLiteral("cuartre_primers.txt");

}
