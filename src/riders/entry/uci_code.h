#pragma once
#include <QString>

#include <optional>

/// A UCI code is made of nation and birth date, as "ESP19980521". Riders without one have another number in its place.
namespace riders {

inline constexpr qsizetype lengthOfNation = 3;
/// Of most riders; proposed to whoever has none.
inline const QString usualNation = "ESP";

/// The nation of a UCI code that is whole, ends in the year, or is the nation alone. Another number in its place tells
/// none.
std::optional<QString> nationIn(const QString& codiUCI);
/// The birth date in a UCI code, as it was typed: "20080131". Riders without such a code have another number there.
std::optional<QString> birthIn(const QString& codiUCI);
/// A birth date without a nation, however it is written, or a year gets this one.
QString withNation(const QString& codiUCI, const QString& nation);
/// "ESP21/05/1998", with the date as the identity card has it, becomes "ESP19980521".
QString withBirthInOrder(const QString& codiUCI);
/// Such a date that is not complete, or without its century.
std::optional<QString> unreadableBirthIn(const QString& codiUCI);

}
