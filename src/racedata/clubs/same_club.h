#pragma once
#include <QString>

/// The one rule for "the same club", from registration to the standings of a series: capitals
/// and accents make no difference ("CC Penedès", "CC PENEDES"), nor do dots and blanks ("C.C. Penedès"),
/// nor what goes beyond the 25 characters that are stored. Ñ is a letter of its own.
/// In a statement the rule is `Condition::club(name)`.
namespace racedata {

/// Of a club and of a sponsor.
inline constexpr int clubWidth = 25;

/// Stands in place of the club of a rider who has none.
inline const QString noClub = QStringLiteral("NO CLUB");

/// A club or sponsor as it is stored, whatever was typed.
QString clubName(const QString& typed);

/// The same for all spellings of a club: the key of a map. It is not shown, and lists are sorted by `nameKey`.
QString clubKey(const QString& club);

bool sameClub(const QString& a, const QString& b);

}
