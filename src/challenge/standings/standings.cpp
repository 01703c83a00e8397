#include "challenge/standings/standings.h"

#include <algorithm>

namespace challenge {

int RiderStanding::timesPlaced(int place, Strand strand) const
{
    const auto isThere = [&](const RiderResult& result) { return result.in(strand).place == place; };
    return place <= lastCountedPlace ? int(std::ranges::count_if(results, isThere)) : 0;
}

bool Standings::lackTheLastFinish() const
{
    return std::ranges::all_of(riders, [](const RiderStanding& rider) { return rider.ultimaClas == noPlace; });
}

bool isHeld(const common::RegistreChallenge& settings, racedata::Special kind)
{
    using R = common::RegistreChallenge;
    constexpr std::array marks = {&R::marcaRegularitat, &R::marcaMuntanya, &R::marcaMetesVolants, &R::marcaEsprints,
        &R::marcaInterVolta, &R::marcaEspecial};
    return settings.*marks[size_t(kind)] == u"S";
}

std::vector<double> ordenaMillorsResultats(
    const RiderStanding& rider, const std::vector<CountedRace>& races, Strand strand)
{
    std::vector<double> points;
    points.reserve(races.size());
    for (size_t race = races.size(); race-- > 0;)
        if (races[race].hasPriority)
            points.push_back(rider.results[race].in(strand).points);
    const auto withPriority = long(points.size());
    for (size_t race = 0; race < races.size(); ++race)
        if (!races[race].hasPriority)
            points.push_back(rider.results[race].in(strand).points);
    std::sort(points.begin() + withPriority, points.end(), std::greater());
    return points;
}

}

namespace racedata {

template <>
const std::vector<ColumnOf<challenge::RiderStanding>>& columnsOf<challenge::RiderStanding>()
{
    using R = challenge::RiderStanding;
    static const std::vector<ColumnOf<R>> columns = {
        {"retirat", &R::retirat, 1},
        {"etapaRet", &R::etapaRet},
        {"copa", &R::copa, 1},
        {"dorsal", &R::dorsal},
        {"nom", &R::nom, 20},
        {"cognom1", &R::cognom1, 25},
        {"cognom2", &R::cognom2, 25},
        {"categoria", &R::categoria, 5},
        {"nacio", &R::nacio, 3},
        {"llicencia", &R::llicencia, 12},
        {"DNI", &R::DNI, 12},
        {"copiaDNI", &R::copiaDNI, 12},
        {"codiUCI", &R::codiUCI, 12},
        {"club", &R::club, 25},
        {"abrClub", &R::abrClub, 3},
        {"publicitat", &R::publicitat, 25},
        {"clas1", &R::clas1, 1},
        {"clas2", &R::clas2, 1},
        {"clas3", &R::clas3, 1},
        {"clas4", &R::clas4, 1},
        {"fecha", &R::fecha, 1},
        {"nTransponder", &R::nTransponder, 50},
        {"nCurtTransponder", &R::nCurtTransponder},
        {"caducitat", &R::caducitat, 10},
        {"federado", &R::federado, 1},
        {"competicion", &R::competicion, 1},
        {"federacio", &R::federacio, 25},
        {"eMail", &R::eMail, 43},
        {"mobil", &R::mobil, 15},
        {"sexe", &R::sexe, 1},
        {"puntsUCI", &R::puntsUCI},
        {"numCursa", &R::numCursa},
        {"nVoltes", &R::nVoltes},

        {"clasificacio", &R::clasificacio},
        {"exequo", &R::exequo, 1},
        {"clasChallenge", &R::clasChallenge},
        {"clasChallengeCat", &R::clasChallengeCat},
        {"clasChallengeVolta", &R::clasChallengeVolta},
        {"tempsTotal", &R::tempsTotal},
        {"centesimesTotals", &R::centesimesTotals},
        {"puntometre", &R::puntometre},
        {"punts", &R::punts},
        {"puntsCat", &R::puntsCat},
        {"puntsVolta", &R::puntsVolta},
        {"llocs", &R::llocs},
        {"llocsCat", &R::llocsCat},
        {"llocsVolta", &R::llocsVolta},
        {"ultimaClas", &R::ultimaClas},
        {"UltimaclasCat", &R::UltimaclasCat},
        {"UltimaclasVol", &R::UltimaclasVol},

        {"puntsReg", &R::puntsReg},
        {"puntsMunt", &R::puntsMunt},
        {"llocsMunt", &R::llocsMunt},
        {"llocsCatPort", &R::llocsCatPort},
        {"ultimpasMunt", &R::ultimpasMunt},
        {"puntsMV", &R::puntsMV},
        {"llocsMV", &R::llocsMV},
        {"ultimpasMV", &R::ultimpasMV},
        {"puntsES", &R::puntsES},
        {"llocsES", &R::llocsES},
        {"ultimpasES", &R::ultimpasES},
        {"puntsIV", &R::puntsIV},
        {"llocsIV", &R::llocsIV},
        {"ultimpasIV", &R::ultimpasIV},
        {"puntsCS", &R::puntsCS},
        {"llocsCS", &R::llocsCS},
        {"ultimpasCS", &R::ultimpasCS},

        {"premiGeneral", &R::premiGeneral},
        {"premiCategoria", &R::premiCategoria},
        {"premiRegularitat", &R::premiRegularitat},
        {"premiMuntaya", &R::premiMuntaya},
        {"premiMetesVolants", &R::premiMetesVolants},
        {"premiEsprintEspecial", &R::premiEsprintEspecial},
        {"premiInterVolta", &R::premiInterVolta},
        {"premiClasEspecial", &R::premiClasEspecial},
        {"premiClas1", &R::premiClas1},
        {"premiClas2", &R::premiClas2},
        {"totalPremis", &R::totalPremis},
    };
    return columns;
}

template <>
const std::vector<ColumnOf<challenge::TeamStanding>>& columnsOf<challenge::TeamStanding>()
{
    using T = challenge::TeamStanding;
    static const std::vector<ColumnOf<T>> columns = {
        {"club", &T::club, 25},
        {"publicitat", &T::publicitat, 25},
        {"nomDirector", &T::nomDirector, 20},
        {"cognomDirector", &T::cognomDirector, 25},
        {"llicencia", &T::llicencia, 12},
        {"mobilDirector", &T::mobilDirector, 15},
        {"numeroCorredors", &T::numeroCorredors},
        {"numeroClas", &T::numeroClas},
        {"retirat", &T::retirat, 1},
        {"copa", &T::copa, 1},
        {"clasificacio", &T::clasificacio},
        {"exequo", &T::exequo, 1},
        {"primerClas", &T::primerClas},
        {"tempsTotal", &T::tempsTotal},
        {"centesimesTotals", &T::centesimesTotals},
        {"puntometre", &T::puntometre},
        {"punts", &T::punts},
        {"llocs", &T::llocs},
        {"ultimaClas", &T::ultimaClas},
        {"premiClub", &T::premiClub},
        {"dietas", &T::dietas},
    };
    return columns;
}

}
