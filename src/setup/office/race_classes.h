#pragma once
#include "platform/tables/database.h"

#include <array>

/// Every race has a class by a regulation: the regional federation's, the national one or the
/// international one. Each is a table of the masters database.
namespace setup {

/// The character of a race, in the order in which it is offered and as records hold it.
inline constexpr std::array caracters = {"Autonomica", "Nacional", "Internacional"};

struct RaceClass {
    int id = 0;
    QString clave; ///< its code
    QString titulo;

    /// As it is offered and stored: the code in seven letters, "/ " and the title.
    QString text() const;
};

/// Which regional regulation is in force on this computer; the first one until another is chosen.
inline constexpr std::array normatives = {"Normativa_Tarvenca", "Normativa_Vasca"};
QString llegeixNormativa();
void desaNormativa(const QString& table);

/// The table of classes for a character; unknown ones count as regional.
QString tablaClases(const QString& caracter);
std::vector<RaceClass> carregaClases(const platform::Database& masters, const QString& table);

/// Stores code and title of a class under its id.
void desaClase(platform::Transaction& transaction, const QString& table, const RaceClass& raceClass);

}
