#pragma once
#include "challenge/standings/standings.h"
#include "common/series/series.h"

namespace challenge {

/// The stages of a stage race behind those of the standings get the entries of the last one counted. Who is out of the
/// standings does not start in them; who is back in, after a correction, does. Results that a stage has stay as they
/// are. Gives the stages that could not be changed, with the reasons, and those in which places at passes and sprints
/// are nobody's now; does nothing in a challenge. `stages` says how many of them are told, -1 all.
QStringList traspassaInscritsEtapes(const common::Series& series, const Standings& standings, int stages = -1);

}
