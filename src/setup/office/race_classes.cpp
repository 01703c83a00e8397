#include "setup/office/race_classes.h"

#include "platform/files/files.h"

#include <algorithm>

namespace setup {

namespace {
// All programs look here, wherever the folder table leads.
constexpr auto settingFile = "C:\\Brunvel\\datos\\clase.txt";
}

QString RaceClass::text() const
{
    return clave.leftJustified(7, u' ', true) + "/ " + titulo;
}

QString llegeixNormativa()
{
    const QString stored = platform::linesIn(settingFile).value(0).trimmed();
    const bool known = std::find(normatives.begin(), normatives.end(), stored) != normatives.end();
    return known ? stored : normatives.front();
}

void desaNormativa(const QString& table)
{
    platform::writeLines(settingFile, {table});
}

QString tablaClases(const QString& caracter)
{
    if (caracter == caracters[1])
        return "Normativa_Española";
    if (caracter == caracters[2])
        return "Normativa_UCI";
    return llegeixNormativa();
}

std::vector<RaceClass> carregaClases(const platform::Database& masters, const QString& table)
{
    return masters.read("SELECT id, clave, titulo FROM " + platform::quotedName(table) + " ORDER BY orden, id", {},
        [](const platform::Row& row) {
            return RaceClass{row.number("id"), row.text("clave"), row.text("titulo")};
        });
}

void desaClase(platform::Transaction& transaction, const QString& table, const RaceClass& raceClass)
{
    transaction.run("UPDATE " + platform::quotedName(table) + " SET clave=?, titulo=? WHERE id=?",
        {raceClass.clave, raceClass.titulo, raceClass.id});
}

}
