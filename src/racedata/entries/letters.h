#pragma once
#include "racedata/conditions.h"

/// Names, clubs and codes arrive in mixed forms: this makes those of a table alike.
namespace racedata {

/// The forms of the letter menu.
enum class Letters {
    majuscules, ///< everything in capitals
    nomsEnMinuscules, ///< the same, but first names as "Joan Maria"
    minuscules, ///< names and surnames: "Joan Maria", "De la fuente"
    abreviaturaPublicitat, ///< the abbreviation from the sponsor
    abreviaturaClub, ///< or from the club
};
void formataLletres(platform::Transaction& transaction, const QString& table, Letters form);

/// "Joan Maria": a capital at the beginning and behind each blank.
QString withCapitals(const QString& name);

/// The nation from the UCI code, where that begins with one; the number of riders.
int posaNacioUCI(platform::Transaction& transaction, const QString& table);

/// An empty UCI code or licence takes the identity number.
void completaCodisAmbDNI(platform::Transaction& transaction, const QString& table);
/// The identity number becomes the licence, where there is one.
int posaDNIIgualLlicencia(platform::Transaction& transaction, const QString& table);

int copiaColumna(
    platform::Transaction& transaction, const QString& table, const QString& target, const QString& source);

}
