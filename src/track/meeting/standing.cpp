#include "track/meeting/standing.h"

template <>
const std::vector<racedata::ColumnOf<track::Standing>>& racedata::columnsOf<track::Standing>()
{
    using S = track::Standing;
    // clang-format off
    static const std::vector<ColumnOf<S>> columns = {
        {"DNI", &S::DNI}, {"dorsal", &S::dorsal}, {"nom", &S::nom}, {"cognom1", &S::cognom1}, {"cognom2", &S::cognom2},
        {"categoria", &S::categoria}, {"publicitat", &S::publicitat}, {"codiUCI", &S::codiUCI}, {"copa", &S::copa},
        {"retirat", &S::retirat}, {"clasificacio", &S::clasificacio}, {"exequo", &S::exequo},
        {"clasChallenge", &S::clasChallenge},
        {"puntsTotals", &S::puntsTotals}, {"llocsTotals", &S::llocsTotals},
        {"puntsFondo", &S::puntsFondo}, {"llocsFondo", &S::llocsFondo},
        {"puntsVelocidad", &S::puntsVelocidad}, {"llocsVelocidad", &S::llocsVelocidad},
        {"puntsCategoria", &S::puntsCategoria}, {"llocsCategoria", &S::llocsCategoria},
        {"puntsChallenge", &S::puntsChallenge}, {"llocsChallenge", &S::llocsChallenge},
        {"puntos", &S::puntos},
    };
    // clang-format on
    return columns;
}
