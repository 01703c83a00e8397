#pragma once
#include "racedata/conditions.h"
#include "racedata/rider.h"

#include <QDate>

/// Leaving and staying in a table of riders: deletions, sanctions, the numbers that say who
/// somebody is, and lists of them. Riders picked from a list are told by their id; an empty
/// number reaches nobody.
namespace racedata {

int esborra(platform::Transaction& transaction, const QString& table, const Condition& riders);
/// "Not pre-registered" is whoever has no mark, be it empty or blank.
Condition noPreinscrits();

/// Sets the last day of a sanction, or lifts it.
void posaSancio(
    platform::Transaction& transaction, const QString& table, const Condition& riders, std::optional<QDate> end);

/// An empty UCI code or licence takes the identity number.
void completaCodisAmbDNI(platform::Transaction& transaction, const QString& table);
/// The identity number becomes the licence, where there is one.
int posaDNIIgualLlicencia(platform::Transaction& transaction, const QString& table);

/// Marks the riders whose identity number stands in a line; a letter at the end of either
/// does not count. `riders` are those among whom they are sought.
struct NotFound {
    int line; ///< from 1
    QString DNI;
};
std::vector<NotFound> marcaPreinscritsFitxer(
    platform::Transaction& transaction, const QString& table, const QStringList& lines, const Condition& riders = {});

}
