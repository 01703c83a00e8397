#pragma once
#include "racedata/rider.h"

#include <array>

/// The classifications beside the general one: the regularity, and five that are won at
/// passes on the way. Each has its own columns in a rider's row.
namespace racedata {

enum class Special {
    regularitat,
    muntanya,
    metesVolants,
    esprintsEspecials,
    interVolta,
    especial, ///< named by the race itself
};

/// The columns of one that is won at passes.
struct PassColumns {
    Special kind;
    const char* code; ///< begins the names of its pass files
    int Rider::*punts;
    QString Rider::*llocs; ///< counters of the places won, a digit each
    QString Rider::*ultimPas; ///< pass and points of the last one that counted
    double Rider::*premi;
};

inline constexpr std::array<PassColumns, 5> passColumns = {{
    {Special::muntanya, "MU", &Rider::puntsMunt, &Rider::llocsCatPort, &Rider::ultimpasMunt, &Rider::premiMuntaya},
    {Special::metesVolants, "MV", &Rider::puntsMV, &Rider::llocsMV, &Rider::ultimpasMV, &Rider::premiMetesVolants},
    {Special::esprintsEspecials, "ES", &Rider::puntsES, &Rider::llocsES, &Rider::ultimpasES,
        &Rider::premiEsprintEspecial},
    {Special::interVolta, "IV", &Rider::puntsIV, &Rider::llocsIV, &Rider::ultimpasIV, &Rider::premiInterVolta},
    {Special::especial, "CS", &Rider::puntsCS, &Rider::llocsCS, &Rider::ultimpasCS, &Rider::premiClasEspecial},
}};

/// Nothing for the regularity, which has neither passes nor prizes.
inline const PassColumns* passColumnsOf(Special kind)
{
    for (const PassColumns& columns : passColumns)
        if (columns.kind == kind)
            return &columns;
    return nullptr;
}

inline double pointsOf(const Rider& rider, Special kind)
{
    const PassColumns* columns = passColumnsOf(kind);
    return columns ? rider.*columns->punts : rider.puntsRegularitat;
}

}
