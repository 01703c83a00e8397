#include "challenge/standings/standings.h"

#include "challenge/standings/inherited_columns.h"

#include <algorithm>

namespace challenge {

int RiderStanding::timesPlaced(int place, Strand strand) const
{
    const auto isThere = [&](const RiderResult& result) { return result.in(strand).place == place; };
    return place <= lastCountedPlace ? int(std::ranges::count_if(results, isThere)) : 0;
}

bool Standings::lackTheLastFinish() const
{
    const auto isPlaced = [](const RiderStanding& rider) { return rider.results.back().isPlaced(); };
    return std::ranges::any_of(races, &CountedRace::senseArribada) || std::ranges::none_of(riders, isPlaced);
}

bool Standings::pays(double racedata::Rider::*prize) const
{
    return std::ranges::any_of(riders, [&](const RiderStanding& rider) { return rider.*prize > 0; });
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
    static const auto columns = challenge::inheritedColumns<Rider, R>(
        {"retirat", "etapaRet", "copa", "dorsal", "nom", "cognom1", "cognom2", "categoria", "nacio", "llicencia", "DNI",
            "copiaDNI", "codiUCI", "club", "abrClub", "publicitat", "clas1", "clas2", "clas3", "clas4", "fecha",
            "nTransponder", "nCurtTransponder", "caducitat", "federado", "competicion", "federacio", "eMail", "mobil",
            "sexe", "puntsUCI", "numCursa", "nVoltes", "clasificacio", "exequo", "clasChallenge", "clasChallengeCat",
            "clasChallengeVolta", "premiGeneral", "premiCategoria", "premiRegularitat", "premiMuntaya",
            "premiMetesVolants", "premiEsprintEspecial", "premiInterVolta", "premiClasEspecial", "premiClas1",
            "premiClas2", "premiDieta", "premiDieta2", "totalPremis"},
        {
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
        });
    return columns;
}

template <>
const std::vector<ColumnOf<challenge::TeamStanding>>& columnsOf<challenge::TeamStanding>()
{
    using T = challenge::TeamStanding;
    static const auto columns = challenge::inheritedColumns<Team, T>(
        {"club", "publicitat", "nomDirector", "cognomDirector", "llicencia", "mobilDirector", "numeroCorredors",
            "numeroClas", "retirat", "copa", "clasificacio", "exequo", "primerClas", "premiClub", "dietas"},
        {
            {"tempsTotal", &T::tempsTotal},
            {"centesimesTotals", &T::centesimesTotals},
            {"puntometre", &T::puntometre},
            {"punts", &T::punts},
            {"llocs", &T::llocs},
            {"ultimaClas", &T::ultimaClas},
        });
    return columns;
}

}
