#include "riders/listed_rider.h"

namespace racedata {

template <>
const std::vector<ColumnOf<riders::ListedRider>>& columnsOf<riders::ListedRider>()
{
    using R = riders::ListedRider;
    static const std::vector<ColumnOf<R>> columns = {
        {"copa", &R::copa},
        {"orden", &R::orden},
        {"dorsal", &R::dorsal},
        {"nom", &R::nom},
        {"cognom1", &R::cognom1},
        {"cognom2", &R::cognom2},
        {"categoria", &R::categoria},
        {"nacio", &R::nacio},
        {"llicencia", &R::llicencia},
        {"DNI", &R::DNI},
        {"copiaDNI", &R::copiaDNI},
        {"codiUCI", &R::codiUCI},
        {"abrClub", &R::abrClub},
        {"club", &R::club},
        {"publicitat", &R::publicitat},
        {"clas1", &R::clas1},
        {"clas2", &R::clas2},
        {"clas3", &R::clas3},
        {"clas4", &R::clas4},
        {"fecha", &R::fecha},
        {"hora", &R::hora},
        {"nTransponder", &R::nTransponder},
        {"nCurtTransponder", &R::nCurtTransponder},
        {"caducitat", &R::caducitat},
        {"federado", &R::federado},
        {"competicion", &R::competicion},
        {"preinscrito", &R::preinscrito},
        {"pagat", &R::pagat},
        {"federacio", &R::federacio},
        {"eMail", &R::eMail},
        {"mobil", &R::mobil},
        {"sexe", &R::sexe},
        {"talla", &R::talla},
        {"difTemps", &R::difTemps},
        {"idOCI", &R::idOCI},
        {"codiPagament", &R::codiPagament},
        {"numCursa", &R::numCursa},
        {"puntsUCI", &R::puntsUCI},
        {"llocsUCI", &R::llocsUCI},
        {"puntsUCIM", &R::puntsUCIM},
        {"llocsUCIM", &R::llocsUCIM},
        {"puntsTORV", &R::puntsTORV},
        {"puntsVK", &R::puntsVK},
    };
    return columns;
}

}
