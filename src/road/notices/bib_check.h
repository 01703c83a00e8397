#pragma once
#include "platform/text/text.h"
#include "racedata/arrivals/arrivals.h"

namespace road {

class ArrivalBook;

/// Why a bib, carried by these riders, cannot be entered; nothing when it can. Whether it has arrived already is
/// for the official to say.
const platform::Text* faultOfBib(const racedata::Arrivals::Rows& riders);

/// The same for a finish, with its time.
const platform::Text* faultOfFinish(const racedata::Arrivals& race, int dorsal);

/// The same for a finish that may take the place of an earlier one: who came too late is held against the limit anew.
const platform::Text* faultOfReplacement(const racedata::Arrivals& race, int dorsal);

/// Why this bib is not among the riders of the book: nobody is registered with it, or he rides elsewhere.
QString whyAbsent(const ArrivalBook& book, int dorsal);
/// The same of a bib that rides in no race of the event.
QString whyInNoRace(const common::Race& event, int dorsal);

/// "El dorsal 57 no està inscrit."
QString aboutBib(int dorsal, const platform::Text& what);

}
