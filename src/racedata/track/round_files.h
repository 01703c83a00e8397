#pragma once
#include "racedata/bibs/bib_moves.h"
#include "racedata/track/event_kinds.h"

#include <set>

/// The rounds of a track tournament, a file for each beside the race: "Velocidad_1serie2A.txt".
namespace racedata {

/// With what the names of an event's files begin.
inline QString roundsOf(const QString& event)
{
    return event + "serie";
}
/// A file of a sprint's matches holds only ticks; the one with this ending says whose they are.
inline const QString bibsOfMatches = QStringLiteral("_dorsals");

/// In a file of heats three lines for each rider follow the state: his bib, his name, and the bib that finished there.
inline constexpr int linesOfState = 6;
inline constexpr int linesOfHeatRider = 3;
/// Of a pursuit: bib, name, time, and 1 for the faster of the two.
inline constexpr int linesOfPursuer = 4;

/// Where the tournament stands.
inline QString tournamentStateOf(const QString& event)
{
    return event + "_cami.txt";
}

QStringList filesOfRounds(const QString& folder, const QString& event);
/// Who has a result in a round of the event.
std::set<int> bibsInRiddenRounds(const QString& folder, const QString& event);
/// The tournament goes with all its rounds if the transaction is committed.
void removeTournament(platform::Transaction& riders, const QString& event);

/// What the riders of the event have ridden follows them to other bibs. Who was deleted leaves the races to come; a
/// Failure when he has ridden one, as the next with his bib would get his results.
void moveRounds(platform::Transaction& riders, const QString& event, const BibMoves& moves);

}
