#pragma once
#include "road/arrivals/arrival_book.h"

/// Who started behind the gun has an offset, which is taken off his time once he has arrived.
namespace road {

/// The bibs of those who have arrived, and whose start offset is still to be taken off their time.
QStringList dorsalsWithOffset(const ArrivalBook& book);
/// The other races of the event in which such riders are left.
QStringList otherRacesWithOffset(const ArrivalBook& book);
/// The bibs of those who have another one than the rest of their category or race, perhaps by mistake.
QStringList dorsalsWithOtherOffset(const ArrivalBook& book);
/// "CADET 0:00:00; JUNIO 0:05:00"
QString offsetsByCategory(const ArrivalBook& book);
/// Takes it off. Gives how many riders have another time now.
int restaDifTemps(ArrivalBook& book);

}
