#pragma once
#include "racedata/bibs/pass_bibs.h"

namespace racedata {

/// Riders enter the events of a track meeting under their registered bibs. When these change, whoever still carries his
/// in an event gets the new one there, with all that is filed under it. Who was given a bib of his own keeps it, and so
/// do the pairs of a Madison.
///
/// `list` holds who is registered now. Says who got yet another bib, as somebody else has the new one there, and who
/// has his registered one again, as it is free.
QStringList moveEntrants(
    platform::Transaction& riders, const BibMoves& registered, const Starters& list, MovedPlaces& places);

/// Whoever is entered while somebody else has his bib there gets it once it is free.
void awaitRegisteredBib(platform::Transaction& riders, const QString& DNI, int dorsal, int registered);

/// What is filed by the event's bibs.
void moveFilesOfEvent(platform::Transaction& riders, const QString& event, const BibMoves& moves, MovedPlaces& places);

}
