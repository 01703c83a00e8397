#include "riders/list/list_columns.h"

#include "capture/texts.h"
#include "common/office/list_format.h"
#include "common/values/names.h"
#include "racedata/entries/sanctions.h"
#include "riders/texts.h"
#include "setup/texts.h"

#include <map>

namespace riders {

namespace {

constexpr unsigned bit(ColumnSet set)
{
    return 1u << unsigned(set);
}

// clang-format off
constexpr unsigned F = bit(ColumnSet::format), R = bit(ColumnSet::transponders), T = bit(ColumnSet::all),
                   U = bit(ColumnSet::punts), S = bit(ColumnSet::sancions);
constexpr auto left = Qt::AlignLeft, right = Qt::AlignRight, middle = Qt::AlignHCenter;
// clang-format on

QString clubAndSponsor(const ListedRider& rider)
{
    return rider.publicitat.isEmpty() || rider.publicitat == rider.club ? rider.club
                                                                        : rider.club + ", " + rider.publicitat;
}

QString endOfSanction(const ListedRider& rider)
{
    return racedata::fiSancio(rider.hora) ? rider.hora : QString();
}

}

const std::vector<ListColumn>& listColumns()
{
    using W = When;
    constexpr auto always = W::always;
    // clang-format off
    static const std::vector<ListColumn> columns = {
        {Col::copa, text::asterisc, 1, middle, F|R|T|U|S, always, always, "copa"},
        {Col::orden, text::ordre, 5, right, T|U, always, always, "orden"},
        {Col::dorsal, text::dorsal, 5, right, F|R|T|U, always, always, "dorsal"},
        {Col::nomCognom, text::cognomsNom, -26, left, F|R|T|U|S, always, always, nullptr, common::fullName<ListedRider>},
        {Col::categoria, text::categ, 6, left, F|R|T|U|S, always, always, "categoria"},
        {Col::nacio, text::nacio, 5, left, F|T|U|S, always, always, "nacio"},
        {Col::llicencia, text::uciId, 13, left, T|U|S, always, always, "llicencia"},
        {Col::DNI, text::numero, 13, left, T|S, always, always, "DNI"},
        {Col::codiUCI, text::codiUci, 13, left, T, always, always, "codiUCI"},
        {Col::abrClub, text::abr, 4, left, T, always, always, "abrClub"},
        {Col::club, text::club, -19, left, S, always, always, "club"},
        {Col::publicitat, text::publicitat, -19, left, R|U, always, always, "publicitat"},
        {Col::clubPubli, text::clubPublicitat, -34, left, T, always, always, nullptr, clubAndSponsor},
        {Col::clas1, text::clas1, 1, middle, F|T, always, W::clas1, "clas1"},
        {Col::clas2, text::clas2, 1, middle, F|T, always, W::clas2, "clas2"},
        {Col::clas3, text::clas3, 1, middle, F|T, always, W::clas3, "clas3"},
        {Col::clas4, text::clas4, 1, middle, F|T, always, W::clas4, "clas4"},
        {Col::fecha, text::columnTeams, 1, middle, F|T, W::teamMarksOrMaster, always, "fecha"},
        {Col::hora, text::finalSancion, 11, left, S, always, always, "hora", endOfSanction},
        {Col::nTransponder, text::transponder, 19, left, R|T, always, always, "nTransponder"},
        {Col::nCurtTransponder, text::columnShortNumber, 5, right, R|T, always, always, "nCurtTransponder"},
        {Col::federado, text::columnFederated, 3, middle, F|T, always, W::dayLicences, "federado"},
        {Col::competicion, text::columnCompetition, 3, middle, F|T, always, W::dayLicences, "competicion"},
        {Col::preinscrito, text::columnPreRegistered, 3, middle, F|T, always, W::race, "preinscrito"},
        {Col::federacio, text::federacio, 20, left, T, always, always, "federacio"},
        {Col::eMail, text::email, 28, left, T, always, always, "eMail"},
        {Col::mobil, text::mobil, 12, left, T, always, always, "mobil"},
        {Col::caducitat, text::dataCaducitat, 11, left, R|T, always, always, "caducitat"},
        {Col::sexe, text::columnSex, 4, middle, T, always, always, "sexe"},
        {Col::pagat, text::columnPaid, 5, middle, T, always, always, "pagat"},
        {Col::talla, text::columnSize, 5, middle, T, always, always, "talla"},
        {Col::puntsUCI, text::columnUciXc, 6, right, T|U, always, always, "puntsUCI"},
        {Col::puntsUCIM, text::columnUciM, 6, right, T|U, always, always, "puntsUCIM"},
        {Col::numCursa, text::columnRace, 2, middle, F|R|T, W::repeatedCategories, always, "numCursa"},
        {Col::copiaDNI, text::columnDniCopy, 13, left, T, always, always, "copiaDNI"},
        {Col::puntsTORV, text::columnTorv, 6, right, T|U, always, always, "puntsTORV"},
        {Col::puntsVK, text::columnVk, 6, right, T|U, always, always, "puntsVK"},
        {Col::difTemps, text::columnOffset, 8, right, T|U, always, always, "difTemps"},
        {Col::idOCI, text::columnIdOci, 7, right, T, always, always, "idOCI"},
        {Col::codiPagament, text::codiPagament, 14, left, T, always, always, "codiPagament"},
    };
    // clang-format on
    return columns;
}

const std::vector<ColumnChoice>& identityChoices()
{
    static const std::vector<ColumnChoice> choices
        = {{text::uciId, {Col::llicencia}}, {text::numero, {Col::DNI}}, {text::codiUci, {Col::codiUCI}}};
    return choices;
}

const std::vector<ColumnChoice>& teamChoices()
{
    static const std::vector<ColumnChoice> choices = {{text::club, {Col::club}}, {text::publicitat, {Col::publicitat}},
        {text::clubPublicitat, {Col::clubPubli}}, {text::abrClubPublicitat, {Col::abrClub, Col::publicitat}}};
    return choices;
}

ColumnView savedView(const common::Folders& folders)
{
    const common::ListFormat format = common::readListFormat(folders);
    ColumnView view;
    if (format.identity >= 0 && format.identity < int(identityChoices().size()))
        view.identity = format.identity;
    if (format.team >= 0 && format.team < int(teamChoices().size()))
        view.team = format.team;
    return view;
}

std::vector<const ListColumn*> columnsShown(const ColumnView& view, const ListSetting& setting)
{
    std::vector<Col> chosen;
    if (view.set == ColumnSet::format)
        for (const ColumnChoice& choice :
            {identityChoices().at(size_t(view.identity)), teamChoices().at(size_t(view.team))})
            chosen.insert(chosen.end(), choice.columns.begin(), choice.columns.end());
    std::vector<const ListColumn*> shown;
    for (const ListColumn& column : listColumns()) {
        const bool inSet = (column.sets & bit(view.set)) && holds(column.when, setting)
            && (view.set != ColumnSet::format || holds(column.inFormat, setting));
        if (inSet || std::find(chosen.begin(), chosen.end(), column.column) != chosen.end())
            shown.push_back(&column);
    }
    return shown;
}

QString cellText(const ListedRider& rider, const ListColumn& column)
{
    if (column.text)
        return column.text(rider);
    const auto& member = racedata::findColumn<ListedRider>(column.field)->member;
    if (const auto* words = std::get_if<QString ListedRider::*>(&member))
        return rider.*(*words);
    const int number = rider.*std::get<int ListedRider::*>(member);
    // A bib 0 is looked for; in other columns it only says that there is nothing.
    return number == 0 && column.column != Col::dorsal ? QString() : QString::number(number);
}

QString titleOf(const ListColumn& column, const ListSetting& setting)
{
    const QString clas = setting.clasOf(column.inFormat);
    return clas.isEmpty() ? column.title.trimmed() : clas.left(1);
}

QString tipOf(const ListColumn& column, const ListSetting& setting)
{
    static const std::map<Col, platform::Text> tips = {{Col::copa, text::puntuaPerALaCopa},
        {Col::fecha, text::puntuaClassificacioEquips}, {Col::federado, text::corredorFederat},
        {Col::competicion, text::competicio3060}, {Col::preinscrito, text::preinscrit},
        {Col::numCursa, text::triaLaCursaQueCorrera}, {Col::nCurtTransponder, text::nCurtTransponder}};
    const auto tip = tips.find(column.column);
    return tip == tips.end() ? setting.clasOf(column.inFormat) : tip->second.caption();
}

}
