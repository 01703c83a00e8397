#pragma once
#include "riders/listings/listing_source.h"

/// The registration list, or a master, with a line for each rider.
namespace riders {

/// What stands at the end of each line, or in place of identity and team.
enum class ListVariant { plain, federated, preRegistered, uciPoints, sizeAndPaid, scoring, transponders, uci };

/// With the identity and the team that the list shows.
QStringList registrationList(const ListingSource& list, ListVariant variant = ListVariant::plain);
/// "Inscripció-DNI-Club.txt"
QString triaFormatLlistat(const ListingSource& list);
/// Only names, categories and teams.
QStringList narrowList(const ListingSource& list);
inline constexpr auto narrowListFile = "inscripcion-comprimida.txt";

/// The lists that lie ready in the print folder when the registration has been left, with their names; in races on the
/// UCI's calendar also those of its categories.
std::vector<std::pair<QString, QStringList>> listsOnLeaving(const ListingSource& list);

}
