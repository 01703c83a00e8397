#pragma once
#include "racedata/bibs/moves_by_race.h"

#include <map>
#include <set>
#include <vector>

/// Places at passes and sprints follow their riders to other bibs.
namespace racedata {

/// At passes and sprints, and with captured times.
std::set<int> enteredBibs(const QString& folder);

/// A place that somebody has left.
struct KeptPlace {
    QString file;
    int sprint = 0; ///< of a file of sprints, from 0; else 0
    int place = 0; ///< from 0
    int rider = 0; ///< his id, which no other rider gets
};

/// What became of the places at each pass or sprint. Where they are empty now, the former bibs.
struct MovedPlaces {
    using ByPass = std::map<QString, QStringList>;
    ByPass followed; ///< "6 (abans 3)"; so have captured times
    ByPass ofRidersWithoutBib;
    ByPass ofNobody;
    std::vector<KeptPlace> ofLeavers; ///< whom the list lacks now

    void addFollowed(const QString& pass, int former, int now);
};
/// "Meta volant de : Puigdaura: 3, 1; Pas de muntanya 2ª : Coll: 4"
QString listed(const MovedPlaces::ByPass& passes);

/// Nobody has a place at a pass any more: another race begins in this folder. Says which bibs stood where.
QString emptyPasses(platform::Transaction& riders);
void movePasses(platform::Transaction& riders, const MovesByRace& movesByRace, MovedPlaces& places);
void moveSprints(platform::Transaction& riders, const QString& file, const BibMoves& moves, MovedPlaces& places);

}
