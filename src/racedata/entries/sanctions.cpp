#include "racedata/entries/sanctions.h"

namespace racedata {

std::optional<QDate> fiSancio(const QString& hora)
{
    const QDate end = QDate::fromString(hora.trimmed(), "dd/MM/yyyy");
    return end.isValid() ? std::optional(end) : std::nullopt;
}

void posaSancio(
    platform::Transaction& transaction, const QString& table, const Condition& riders, std::optional<QDate> end)
{
    posaCamp(transaction, table, "hora", end ? end->toString("dd/MM/yyyy") : "00:00:0000", riders);
}

}
