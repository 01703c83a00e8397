#pragma once
#include "racedata/bibs/bib_moves.h"

#include <map>

/// Places at passes and sprints follow their riders to other bibs.
namespace racedata {

/// The former bibs at each pass or sprint whose places are empty now.
struct EmptiedPlaces {
    using ByPass = std::map<QString, QStringList>;
    ByPass ofRidersWithoutBib;
    ByPass ofNobody;
};

void movePasses(platform::Transaction& riders, const BibMoves& moves, EmptiedPlaces& emptied);
void moveSprints(platform::Transaction& riders, const QString& file, const BibMoves& moves, EmptiedPlaces& emptied);

}
