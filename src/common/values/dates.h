#pragma once
#include <QDate>

#include <optional>

/// Days as people type them, and as races and lists have them.
namespace common {

/// Race dates are typed as "1/5/2024", "01-05-24" and the like, and stored as "01/05/24",
/// so they lie in this century.
std::optional<QDate> parseDate(const QString& text);
/// A day of any century as lists from outside write it: "1/2/2025", "01-02-25" or "2025-02-01". A year of two figures
/// is the last one up to `latestYear`.
std::optional<QDate> parseForeignDate(QString text, int latestYear = 2099);
QString storedDate(QDate date);
/// "Dilluns - 05 - maig - 2025"
QString dayText(QDate day);

}
