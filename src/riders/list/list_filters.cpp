#include "riders/list/list_filters.h"

#include "capture/texts.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/sanctions.h"
#include "riders/texts.h"
#include "setup/texts.h"

#include <QHash>

#include <algorithm>

namespace riders {

namespace {

using R = ListedRider;

bool same(const QString& one, QStringView other)
{
    return one.compare(other, Qt::CaseInsensitive) == 0;
}

template <QString R::*column, char16_t mark>
bool is(const Candidate& c)
{
    constexpr char16_t sign = mark;
    return same(c.rider.*column, QStringView(&sign, 1));
}

/// Whoever was unmarked has a blank, all others nothing.
template <QString R::*column>
bool isUnmarked(const Candidate& c)
{
    return QStringView(c.rider.*column).trimmed().isEmpty();
}

template <QString R::*column>
bool isAsChosen(const Candidate& c)
{
    return same(c.rider.*column, c.value);
}

template <int origin>
bool comesFrom(const Candidate& c)
{
    return c.rider.tarvenca == origin;
}

/// Somebody else has the same two surnames, or with three parts also the same name.
template <int parts>
bool hasNamesake(const Candidate& c)
{
    qsizetype length = 0;
    for (int part = 0; part < parts; ++part)
        length = c.rider.key.indexOf(u'\t', length) + 1;
    const QStringView names = QStringView(c.rider.key).left(length);
    return (c.before && c.before->key.startsWith(names)) || (c.behind && c.behind->key.startsWith(names));
}

bool hasBib(const Candidate& c)
{
    return c.rider.dorsal > 0;
}

bool isWanted(const Candidate& c)
{
    return !c.choice.nomesPreinscrits || is<&R::preinscrito, u'X'>(c);
}

bool isNotFederated(const Candidate& c)
{
    return is<&R::federado, u'N'>(c) || isUnmarked<&R::federado>(c);
}

bool isWoman(const Candidate& c)
{
    return racedata::isWoman(c.rider);
}

bool isMan(const Candidate& c)
{
    return is<&R::sexe, u'M'>(c) && !isWoman(c);
}

bool hasTheLetters(const Candidate& c)
{
    return same(c.value, QStringView(c.rider.llicencia).left(2));
}

bool isOfTheProvinces(const Candidate& c)
{
    return c.choice.provinces.contains(c.rider.federacio, Qt::CaseInsensitive);
}

bool isNotAdmitted(const Candidate& c)
{
    return !c.choice.admitted.isEmpty() && !c.choice.admitted.contains(c.rider.categoria);
}

bool hasTransponder(const Candidate& c)
{
    return !c.rider.nTransponder.isEmpty() && c.rider.nTransponder != u"0";
}

bool hasExpired(const Candidate& c)
{
    return !c.rider.caducitat.isEmpty() && QString(c.rider.caducitat).replace(u'/', u'-') < c.value;
}

bool isSanctioned(const Candidate& c)
{
    // Nearly everybody has no date there, which is seen faster than it is read.
    return c.rider.hora.contains(u'/') && racedata::fiSancio(c.rider.hora) >= QDate::currentDate();
}

}

// clang-format off
const std::vector<ListFilter>& listFilters()
{
    using W = When;
    using N = FilterNeed;
    constexpr auto filtro = "menuEdicioFiltro", special = "FilEsp2", homes = "homes";
    constexpr auto inCup = is<&R::copa, u'*'>;
    constexpr auto notInCup = isUnmarked<&R::copa>;
    const ListOrder *byBib = orderOf(Col::dorsal), *byName = orderOf(Col::nomCognom), *bySanction = orderOf(Col::hora), *byTeam = &byTeams();
    static const std::vector<ListFilter> filters = {
        {0, filtro, 0, text::filtrarNomesCorredorsAmbDorsal, W::master, N::nothing, hasBib, text::ambDorsalAssignat, byBib},
        {1, filtro, 1, text::filtrarPerUnGrupDeCategories, W::always, N::categoriesAndPreRegistered, isWanted, text::categoria, byBib, true},
        {2, filtro, 2, text::filtrarMarcatsPuntuarCopa, W::masterOrNotOneDay, N::nothing, inCup, text::elsMarcatsAmbPerAlgunaCopa, byBib},
        {3, filtro, 3, text::filtrarNoMarcatsPuntuarCopa, W::always, N::nothing, notInCup, text::filtrarNoMarcatsPuntuarCopa, byBib},
        {4, filtro, 4, text::filtrarNomesEquipCorredorSeleccionat, W::always, N::club, isAsChosen<&R::club>, text::equip, byBib},
        {5, filtro, 5, text::filtrarNomesCategoriaCorredorSeleccionat, W::always, N::categoria, isAsChosen<&R::categoria>, text::categoria, byBib},
        {6, filtro, 6, text::filtrarNomesLetraLlicenciaCorredor, W::always, N::letters, hasTheLetters, text::uciId, byBib},
        {7, filtro, 7, text::filtrar12CognomsRepetitsMaster, W::always, N::nothing, hasNamesake<2>, text::generalPrimerISegonCognomsDuplicats, byName, true},
        {8, filtro, 8, text::filtrar12CognomsNomRepetits, W::always, N::nothing, hasNamesake<3>, text::generalPrimerSegonCognomNomDuplicats, byName, true},
        {9, filtro, 9, text::filtrarPerClassificacio, W::clas1, N::nothing, is<&R::clas1, u'*'>, text::filtrarPerClassificacio, byBib},
        {10, filtro, 10, text::filtrarPerClassificacio, W::clas2, N::nothing, is<&R::clas2, u'*'>, text::filtrarPerClassificacio, byBib},
        {11, filtro, 11, text::filtrarPerClassificacio, W::clas3, N::nothing, is<&R::clas3, u'*'>, text::filtrarPerClassificacio, byBib},
        {12, filtro, 12, text::filtrarPerClassificacio, W::clas4, N::nothing, is<&R::clas4, u'*'>, text::filtrarPerClassificacio, byBib},
        {13, filtro, 13, text::filtrarCorredorsSancionats, W::master, N::nothing, isSanctioned, text::corredorsSancionats, bySanction, false, ColumnSet::sancions},
        {14, filtro, 14, text::filtrarElsMarcatsPerACopes, W::masterOrSeries, N::nothing, inCup, text::elsMarcatsAmbPerAlgunaCopa, byBib},
        {15, filtro, 15, text::filtrarNoMarcatsCopes, W::series, N::nothing, notInCup, text::filtrarNoMarcatsCopes, byBib},
        {16, filtro, 16, text::filtrarCorredorsMarcatsPerEquips, W::always, N::nothing, is<&R::fecha, u'*'>, text::marcatsPuntuarEquips, byTeam},
        {17, filtro, 17, text::filtraPerCategoriesAmbDorsalAsignat, W::always, N::categories, hasBib, text::ambDorsalAssignat, byBib, true},
        {18, filtro, 18, text::filtrarNomesCorredrorsTransponderAsignat, W::always, N::nothing, hasTransponder, text::filtrarNomesCorredrorsTransponderAsignat, byBib},
        {19, filtro, 19, text::filtarPerProvincies, W::always, N::provinces, isOfTheProvinces, text::federacio, byBib, true},
        {34, filtro, 20, text::filterNotAdmitted, W::race, N::nothing, isNotAdmitted, text::notAdmitted, byName, true},

        {33, special, 0, text::corredorsFederads, W::always, N::nothing, is<&R::federado, u'F'>, text::corredorsFederads, byBib},
        {20, special, 1, text::corredorsNoFederads, W::always, N::nothing, isNotFederated, text::corredorsNoFederads, byBib},
        {21, special, 2, text::corredorsDeCompeticio, W::always, N::nothing, is<&R::competicion, u'C'>, text::corredorsDeCompeticio, byBib},
        {22, special, 3, text::corredorsPopulars, W::always, N::nothing, is<&R::competicion, u'P'>, text::corredorsPopulars, byBib},
        {23, special, 4, text::corredorsPreInscrits, W::always, N::nothing, is<&R::preinscrito, u'X'>, text::corredorsPreInscrits, byBib},
        {24, special, 5, text::corredorsNoPreInscrits, W::always, N::nothing, isUnmarked<&R::preinscrito>, text::corredorsNoPreInscrits, byBib},

        {26, homes, 0, text::filtraSolsHomes, W::always, N::nothing, isMan, text::homes, byBib},
        {27, homes, 1, text::filtrarSolsDones, W::always, N::nothing, isWoman, text::dones, byBib},
        {25, homes, 2, text::filtrarCorredorsTransponderCaducat, W::always, N::raceDay, hasExpired, text::corredoresConTransponderCaducado, byBib, false, ColumnSet::transponders},
        {28, homes, 3, text::corredorsMasterFederacioLlicencia, W::always, N::nothing, comesFrom<2>, text::corredorsMasterFederacioLlicencia, byBib},
        {29, homes, 4, text::corredorsMasterFederacioLlicenciaAltra, W::always, N::nothing, comesFrom<3>, text::corredorsMasterFederacioLlicenciaAltra, byBib},
    };
    return filters;
}
// clang-format on

namespace {

QString valueOf(const ListFilter& filter, const FilterChoice& choice)
{
    switch (filter.need) {
    case FilterNeed::club:
        return choice.rider.club;
    case FilterNeed::categoria:
        return choice.rider.categoria;
    case FilterNeed::letters:
        return choice.rider.llicencia.left(2);
    case FilterNeed::raceDay:
        return choice.raceDay.toString(Qt::ISODate);
    default:
        return {};
    }
}

}

ListRows filtered(const ListRows& byNames, const ListFilter& filter, const FilterChoice& choice)
{
    const QString value = valueOf(filter, choice);
    ListRows riders;
    for (size_t place = 0; place < byNames.size(); ++place)
        if (filter.passes({*byNames[place], place > 0 ? byNames[place - 1].get() : nullptr,
                place + 1 < byNames.size() ? byNames[place + 1].get() : nullptr, choice, value}))
            riders.push_back(byNames[place]);
    keepCategories(riders, choice.categories);
    return riders;
}

void keepCategories(ListRows& riders, const common::CategorySet& categories)
{
    if (categories.isEmpty())
        return;
    QHash<QString, bool> isAmong;
    std::erase_if(riders, [&](const ListRow& rider) {
        auto known = isAmong.constFind(rider->categoria);
        if (known == isAmong.constEnd())
            known = isAmong.insert(rider->categoria, categories.contains(rider->categoria));
        return !*known;
    });
}

QString captionOf(const ListFilter& filter, const ListSetting& setting)
{
    return QString(filter.caption.trimmed() + u' ' + setting.clasOf(filter.when)).trimmed();
}

QString shownText(const ListFilter& filter, const FilterChoice& choice, const ListSetting& setting)
{
    const QString text = QString(filter.shown.trimmed() + u' ' + setting.clasOf(filter.when)).trimmed();
    QStringList values = filter.need == FilterNeed::provinces ? choice.provinces : choice.categories.codes();
    if (filter.needsRider())
        values = {valueOf(filter, choice)};
    return values.isEmpty() ? text : text + ": " + values.join(", ");
}

}
