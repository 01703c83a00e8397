#include "racedata/arrivals/finisher.h"

namespace racedata {

template <>
const std::vector<ColumnOf<Finisher>>& columnsOf<Finisher>()
{
    using F = Finisher;
    static const std::vector<ColumnOf<F>> table = {
        {"retirat", &F::retirat, 1},
        {"copa", &F::copa, 1},
        {"dorsal", &F::dorsal},
        {"nom", &F::nom, 20},
        {"cognom1", &F::cognom1, 25},
        {"cognom2", &F::cognom2, 25},
        {"categoria", &F::categoria, 5},
        {"llicencia", &F::llicencia, 12},
        {"club", &F::club, 25},
        {"publicitat", &F::publicitat, 25},
        {"clas1", &F::clas1, 1},
        {"clas2", &F::clas2, 1},
        {"clas3", &F::clas3, 1},
        {"clas4", &F::clas4, 1},
        {"arribada", &F::arribada},
        {"exequoArr", &F::exequoArr, 1},
        {"orden2", &F::orden2},
        {"puntometro", &F::puntometro},
        {"temps", &F::temps, 12},
        {"centesimes", &F::centesimes},
        {"difTemps", &F::difTemps, 8},
        {"tempsSortida", &F::tempsSortida, 12},
        {"tempsArribada", &F::tempsArribada, 12},
        {"temps2", &F::temps2, 12},
        {"centesimes2", &F::centesimes2},
        {"tempsTotal", &F::tempsTotal, 12},
        {"centesimesTotals", &F::centesimesTotals},
        {"voltes", &F::voltes},
        {"voltesG", &F::voltesG},
        {"voltesP", &F::voltesP},
        {"etapaRet", &F::etapaRet},
        {"IRM", &F::IRM, 3},
        {"bonifTemps", &F::bonifTemps, 8},
        {"bonifMeta", &F::bonifMeta, 8},
        {"bonifMV", &F::bonifMV, 8},
        {"bonifMont", &F::bonifMont, 8},
        {"bonifES", &F::bonifES, 8},
        {"bonifManual", &F::bonifManual, 8},
        {"penalTemps", &F::penalTemps, 8},
        {"exequo", &F::exequo, 1},
        {"puntos", &F::puntos},
        {"Pllocs", &F::Pllocs},
        {"Sllocs", &F::Sllocs},
        {"Tllocs", &F::Tllocs},
        {"clasificacio", &F::clasificacio},
        {"ClasCat", &F::ClasCat},
    };
    return table;
}

}
