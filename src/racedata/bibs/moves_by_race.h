#pragma once
#include "common/race/registre_cursa.h"
#include "racedata/bibs/bib_moves.h"
#include "racedata/rider.h"

namespace racedata {

/// Riders of an event may wear the same bibs in several of its races. What was entered in one of these follows its own.
class MovesByRace {
public:
    MovesByRace(const BibMoves& moves, const common::RegistreCursa& event)
        : moves_(moves)
        , event_(event)
    {
    }

    /// By the number that a race has at the finish; 0 for what concerns the whole event.
    BibMoves of(int race) const;
    /// By the number that it has at the start, where several may ride together.
    BibMoves ofStart(int race) const;
    /// 0 for whoever rides in none.
    int raceOf(const Rider& rider) const;

private:
    const BibMoves& moves_;
    const common::RegistreCursa& event_;
};

}
