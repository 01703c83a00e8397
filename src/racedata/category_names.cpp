#include "racedata/category_names.h"

namespace racedata {

QString canviaNomCategoria(const QString& category)
{
    static const struct {
        const char* code; ///< "PRB*": every code that begins so
        const char* name;
    } names[] = {
        {"PRB*", "PREBENJAMIN"},
        {"BEN*", "BENJAMIN"},
        {"PRO*", "PROMESA"},
        {"PRI*", "PRINCIPIANTE"},
        {"ALE*", "ALEVIN"},
        {"INF*", "INFANTIL"},
        {"JUNIO", "JUNIOR"},
        {"CADET", "CADETE"},
        {"SUB23", "SUB-23"},
        {"MA-30", "MASTER 30"},
        {"MA-40", "MASTER 40"},
        {"MA-50", "MASTER 50"},
        {"MA-60", "MASTER 60"},
        {"FPRB*", "PREBENJAMIN FEM."},
        {"FPRO*", "PROMESA FEM."},
        {"FPRI*", "PRINCIPIANTE FEM."},
        {"FAL*", "ALEVIN FEM."},
        {"FIN*", "INFANTIL FEM."},
        {"FBEN*", "BENJAMIN FEM."},
        {"F-CAD", "CADETE FEM."},
        {"F-JUN", "JUNIOR FEM."},
        {"F-ELI", "ELITE FEM."},
        {"F-S23", "ELITE FEM."},
        {"F-M30", "MASTER 30 FEM."},
        {"F-M40", "MASTER 40 FEM."},
        {"F-M50", "MASTER 50 FEM."},
        {"F-M60", "MASTER 60 FEM."},
        {"CLTUR", "CICLOTURISTA MASCULINO"},
        {"FCLTU", "CICLOTURISTA FEMENINA"},
        {"CTOPE", "CICLOTURISTA OPEN"},
    };
    for (const auto& [code, name] : names) {
        const QString wanted = code;
        if (wanted.endsWith(u'*') ? category.startsWith(wanted.chopped(1)) : category == wanted)
            return name;
    }
    return category;
}

QString canviaDocument(const QString& identity)
{
    return identity.startsWith("ESP") ? "999" + identity.mid(3) : identity;
}

}
