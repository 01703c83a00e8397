#include "track/meeting/groups.h"

#include "track/texts.h"

#include <algorithm>

namespace track {

using E = racedata::Entrant;
using S = Standing;

// clang-format off
const std::array<Group, 4>& groups()
{
    static const std::array<Group, 4> all = {{
        {{&S::puntsTotals, &S::llocsTotals, text::classificacioGeneralTodos, text::sumePuntsTotesProvesTodas,
             text::groupOfAll, "P-Tot", "(TODOS LOS GRUPOS)", "Total"},
            0, &E::puntsTotals, &E::puntsTotalsAd},
        {{&S::puntsFondo, &S::llocsFondo, text::classificacioGeneralFondistas, text::sumePuntsTotesProvesFondistas,
             text::groupOfEndurance, "P-Fon", "(FONDISTAS)", "Fondo"},
            1, &E::puntsFondo, &E::puntsFondoAd},
        {{&S::puntsVelocidad, &S::llocsVelocidad, text::classificacioGeneralVelocistas, text::sumePuntsTotesProvesVelocistas,
             text::groupOfSprinters, "P-Vel", "(VELOCISTAS)", "Velo"},
            2, &E::puntsVelocidad, &E::puntsVelocidadAd},
        {{&S::puntsCategoria, &S::llocsCategoria, text::classificacioGeneralFeminas, text::sumePuntsTotesProvesFeminas,
             text::groupOfWomen, "P-Fem", "(FEMINAS)", "Cat"},
            3, &E::puntsCategoria, &E::puntsCategoriaAd},
    }};
    return all;
}
// clang-format on

const Group* firstGroupOf(const racedata::TrackEvent& event)
{
    const auto first = std::ranges::find_if(groups(), [&](const Group& each) { return each.scoresIn(event); });
    return first == groups().end() ? nullptr : &*first;
}

const Tally& generalTotal()
{
    static const Tally total{&S::puntsChallenge, &S::llocsChallenge, text::allGroupsTogether,
        text::sumeTotesPuntuacionsGrupsFaClassificacio, text::allGroupsTogether, "P-0", "", ""};
    return total;
}

}
