#pragma once
#include "riders/rider_table.h"

/// The folder of this year's race is often a copy of last year's, with all that was entered there.
namespace riders {

/// Whether it has more than the list: something of the day of a race, or a stage behind it has.
bool hasFormerRace(const RiderTable& table);

/// Packs the race, or the stage race whose riders are registered here. Gives the archive, from which all can be
/// unpacked again.
QString packRace(const RiderTable& table);
/// Packs it, and empties it for another one: only what is set up before stays. After a Failure it can be repeated.
QString clearFormerRace(const RiderTable& table);

}
