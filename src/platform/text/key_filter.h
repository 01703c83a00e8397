#pragma once
#include <QString>

#include <optional>

namespace platform {

/// Which characters an entry box accepts, and in which case it puts letters.
enum class EntryKind {
    any = 0,
    letters = 1, ///< without accents: codes
    text = 2,
    capitals = 3,
    whole = 4, ///< digits, and ":" for times
    decimal = 5, ///< with one "," or "."
    signedDecimal = 6,
    name = 7, ///< capital at the beginning and behind a blank
    digits = 8,
    signedDigits, ///< with one "-" in front
    minutes, ///< whatever is typed between them and the seconds: without it 9'15 would be 915
};

/// The character as it reaches the box, or nothing when the box does not take it. `text` is what
/// the box holds already.
std::optional<QChar> comprovaTecla(QChar typed, EntryKind kind, const QString& text);

/// Why Enter is refused; empty when the text is in order. Only numbers have limits.
QString faultOfEntry(const QString& text, EntryKind kind, double minimum, double maximum);

}
