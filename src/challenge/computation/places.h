#pragma once
#include "challenge/lists/generals.h"

namespace challenge {

/// Writes into the rows what is stored of the lists: `clasificacio`, `exequo`, `clasChallenge` and `clasChallengeCat`
/// of the riders, `primerClas` and the places of the teams; 0 for those in no list. The special classifications and the
/// teams break ties by these, so it comes before them. While the last race lacks its finish, `clasChallenge` also
/// has the places of its riders, for the special classifications.
void rankStandings(Standings& standings, const DividedRace& divided);

}
