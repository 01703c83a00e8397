#pragma once
#include "road/arrivals/arrival_book.h"

/// In which order the riders of a whole event have crossed the line, whichever race they ride in. The numbers of its
/// races do not tell that, so the event keeps the places of those who are entered while all races are seen together.
namespace road {

/// As far as their times tell: in each of the two somebody crossed before the last one of the other did.
bool mayHaveOneClock(const ArrivalBook::Arrivals& one, const ArrivalBook::Arrivals& other);

/// The ids of those who have arrived. Whoever has no place of his own stands behind those who had crossed before him,
/// and in the same second as in `earlier`. Where not all have one clock, `earlier` alone tells: else he is left out.
std::vector<int> orderAtLine(const ArrivalBook& event, const std::vector<int>& earlier = {});

/// These riders cross as one, in front of the first of `behind` who has a place; else last of all.
void storePlaceAtLine(platform::Transaction& event, const QList<int>& riders, std::span<const int> behind);
/// They cross once more, and nobody sees among whom.
void forgetPlacesAtLine(platform::Transaction& event, const QList<int>& riders);

}
