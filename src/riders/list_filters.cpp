#include "riders/list_filters.h"

#include "platform/database.h"
#include "printing/texts.h"
#include "riders/texts.h"

#include <algorithm>

namespace riders {

using racedata::Condition;

// clang-format off
const std::vector<ListFilter>& listFilters()
{
    using W = When;
    using N = FilterNeed;
    constexpr auto filtro = "menuEdicioFiltro", special = "FilEsp2", homes = "homes";
    // Whoever was unmarked has a blank, all others nothing: both are not marked.
    constexpr auto inCup = "copa='*'", notInCup = "trim(copa)=''";
    // The last day of a sanction is stored as "dd/mm/yyyy".
    constexpr auto sanctioned = "substr(hora,7,4)||'-'||substr(hora,4,2)||'-'||substr(hora,1,2)>?";
    constexpr auto sameSurnames = "(cognom1,cognom2) IN (SELECT cognom1,cognom2 FROM %1 GROUP BY cognom1,cognom2 HAVING count(*)>1)";
    constexpr auto sameNames = "(cognom1,cognom2,nom) IN (SELECT cognom1,cognom2,nom FROM %1 GROUP BY cognom1,cognom2,nom HAVING count(*)>1)";

    const ListOrder *byBib = orderOf(Col::dorsal), *byName = orderOf(Col::nomCognom), *bySanction = orderOf(Col::hora), *byTeam = &byTeams();
    static const std::vector<ListFilter> filters = {
        {0, filtro, 0, text::filtrarNomesCorredorsAmbDorsal, W::master, N::nothing, "dorsal>0", text::ambDorsalAssignat, byBib},
        {1, filtro, 1, text::filtrarPerUnGrupDeCategories, W::always, N::categoriesAndPreRegistered, "", text::categoria, byBib, true},
        {2, filtro, 2, text::filtrarMarcatsPuntuarCopa, W::masterOrNotOneDay, N::nothing, inCup, text::elsMarcatsAmbPerAlgunaCopa, byBib},
        {3, filtro, 3, text::filtrarNoMarcatsPuntuarCopa, W::always, N::nothing, notInCup, text::filtrarNoMarcatsPuntuarCopa, byBib},
        {4, filtro, 4, text::filtrarNomesEquipCorredorSeleccionat, W::always, N::club, "club=?", text::equip, byBib},
        {5, filtro, 5, text::filtrarNomesCategoriaCorredorSeleccionat, W::always, N::categoria, "categoria=?", text::categoria, byBib},
        {6, filtro, 6, text::filtrarNomesLetraLlicenciaCorredor, W::always, N::letters, "substr(llicencia,1,2)=?", text::uciId, byBib},
        {7, filtro, 7, text::filtrar12CognomsRepetitsMaster, W::always, N::nothing, sameSurnames, text::generalPrimerISegonCognomsDuplicats, byName, true},
        {8, filtro, 8, text::filtrar12CognomsNomRepetits, W::always, N::nothing, sameNames, text::generalPrimerSegonCognomNomDuplicats, byName, true},
        {9, filtro, 9, text::filtrarPerClassificacio, W::clas1, N::nothing, "clas1='*'", text::filtrarPerClassificacio, byBib},
        {10, filtro, 10, text::filtrarPerClassificacio, W::clas2, N::nothing, "clas2='*'", text::filtrarPerClassificacio, byBib},
        {11, filtro, 11, text::filtrarPerClassificacio, W::clas3, N::nothing, "clas3='*'", text::filtrarPerClassificacio, byBib},
        {12, filtro, 12, text::filtrarPerClassificacio, W::clas4, N::nothing, "clas4='*'", text::filtrarPerClassificacio, byBib},
        {13, filtro, 13, text::filtrarCorredorsSancionats, W::master, N::today, sanctioned, text::corredorsSancionats, bySanction, false, ColumnSet::sancions},
        {14, filtro, 14, text::filtrarElsMarcatsPerACopes, W::masterOrSeries, N::nothing, inCup, text::elsMarcatsAmbPerAlgunaCopa, byBib},
        {15, filtro, 15, text::filtrarNoMarcatsCopes, W::series, N::nothing, notInCup, text::filtrarNoMarcatsCopes, byBib},
        {16, filtro, 16, text::filtrarCorredorsMarcatsPerEquips, W::always, N::nothing, "fecha='*'", text::marcatsPuntuarEquips, byTeam},
        {17, filtro, 17, text::filtraPerCategoriesAmbDorsalAsignat, W::always, N::categories, "dorsal>0", text::ambDorsalAssignat, byBib, true},
        {18, filtro, 18, text::filtrarNomesCorredrorsTransponderAsignat, W::always, N::nothing, "nTransponder NOT IN ('','0')", text::filtrarNomesCorredrorsTransponderAsignat, byBib},
        {19, filtro, 19, text::filtarPerProvincies, W::always, N::provinces, "", text::federacio2993, byBib, true},

        {33, special, 0, text::corredorsFederads, W::always, N::nothing, "federado='F'", text::corredorsFederads, byBib},
        {20, special, 1, text::corredorsNoFederads, W::always, N::nothing, "trim(federado) IN ('N','')", text::corredorsNoFederads, byBib},
        {21, special, 2, text::corredorsDeCompeticio, W::always, N::nothing, "competicion='C'", text::corredorsDeCompeticio, byBib},
        {22, special, 3, text::corredorsPopulars, W::always, N::nothing, "competicion='P'", text::corredorsPopulars, byBib},
        {23, special, 4, text::corredorsPreInscrits, W::always, N::nothing, "preinscrito='X'", text::corredorsPreInscrits, byBib},
        {24, special, 5, text::corredorsNoPreInscrits, W::always, N::nothing, "trim(preinscrito)=''", text::corredorsNoPreInscrits, byBib},

        {26, homes, 0, text::filtraSolsHomes, W::always, N::nothing, "sexe='M'", text::homes, byBib},
        {27, homes, 1, text::filtrarSolsDones, W::always, N::nothing, "sexe='F'", text::dones, byBib},
        {25, homes, 2, text::filtrarCorredorsTransponderCaducat, W::always, N::raceDay, "caducitat<>'' AND replace(caducitat,'/','-')<?", text::corredoresConTransponderCaducado, byBib, false, ColumnSet::transponders},
        {28, homes, 3, text::corredorsMasterFederacioLlicencia, W::always, N::nothing, "tarvenca=2", text::corredorsMasterFederacioLlicencia, byBib},
        {29, homes, 4, text::corredorsMasterFederacioLlicenciaAltra, W::always, N::nothing, "tarvenca=3", text::corredorsMasterFederacioLlicenciaAltra, byBib},
    };
    return filters;
}
// clang-format on

namespace {

/// The name of the special classification that the filter is about, if it is about one.
QString clasOf(const ListFilter& filter, const ListSetting& setting)
{
    return filter.when >= When::clas1 ? setting.clas()[size_t(filter.when) - size_t(When::clas1)] : QString();
}

/// What stands for the "?" of its condition.
QString valueOf(const ListFilter& filter, const FilterChoice& choice)
{
    switch (filter.need) {
    case FilterNeed::club:
        return choice.rider.club;
    case FilterNeed::categoria:
        return choice.rider.categoria;
    case FilterNeed::letters:
        return choice.rider.llicencia.left(2);
    case FilterNeed::today:
        return QDate::currentDate().toString(Qt::ISODate);
    case FilterNeed::raceDay:
        return choice.raceDay.toString(Qt::ISODate);
    default:
        return {};
    }
}

}

const ListFilter& listFilter(int number)
{
    const auto& filters = listFilters();
    return *std::find_if(
        filters.begin(), filters.end(), [&](const ListFilter& filter) { return filter.number == number; });
}

Condition conditionOf(const ListFilter& filter, const FilterChoice& choice, const QString& table)
{
    Condition condition{QString(filter.condition).replace("%1", platform::quotedName(table)), {}};
    if (condition.text.contains(u'?'))
        condition.values.push_back(valueOf(filter, choice));
    if (choice.nomesPreinscrits)
        condition = condition && Condition{"preinscrito='X'", {}};
    if (filter.need == FilterNeed::provinces)
        return {"federacio IN (" + QStringList(choice.provinces.size(), "?").join(u',') + u')',
            {choice.provinces.begin(), choice.provinces.end()}};
    return Condition::categories(choice.categories) && condition;
}

QString captionOf(const ListFilter& filter, const ListSetting& setting)
{
    return QString(filter.caption.trimmed() + u' ' + clasOf(filter, setting)).trimmed();
}

QString shownText(const ListFilter& filter, const FilterChoice& choice, const ListSetting& setting)
{
    const QString text = QString(filter.shown.trimmed() + u' ' + clasOf(filter, setting)).trimmed();
    QStringList values = filter.need == FilterNeed::provinces ? choice.provinces : choice.categories.codes();
    if (filter.needsRider())
        values = {valueOf(filter, choice)};
    return values.isEmpty() ? text : text + ": " + values.join(", ");
}

}
