#include "riders/exchange/pasting/pasted_headings.h"

#include "common/values/names.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/tidied.h"
#include "riders/exchange/pasting/nation_and_birth.h"

#include <QRegularExpression>

#include <algorithm>
#include <ranges>

namespace riders::imports {

namespace {

/// "Data naixement", "Fecha nac.", "Año de nacimiento", "Naixement (dd/mm/aaaa)"
const QRegularExpression birthHeading("^((data|fecha|[df]|any|ano)(de)?(naix|nac)|(data|fecha|[df]|any|ano)?(de)?"
                                      "(naixement|nacimiento)|dateofbirth|birthdate)(ddmm[ay]+)?$");

/// What the operator is told that he can paste, and where it goes unless to the column of that name.
struct KnownHeading {
    QString heading;
    QString column = {};
};
const std::vector<KnownHeading>& ownHeadings()
{
    static const std::vector<KnownHeading> headings = {{"orden"}, {"Copa", "copa"}, {"dorsal"}, {"nom"}, {"cognom1"},
        {"cognom2"}, {"cognoms", "cognom1"}, {"categoria"}, {"nacio"}, {"UCI-ID", "llicencia"}, {"DNI"},
        {"DNI-lletra", "DNI"}, {"codiUCI"}, {"fecha", "codiUCI"}, {"data", "codiUCI"}, {"club"}, {"abrClub"},
        {"publicitat"}, {"nTransponder"}, {"nCurtTransponder"}, {"clas1"}, {"clas2"}, {"clas3"}, {"clas4"},
        {"federado"}, {"competicion"}, {"preinscrito"}, {"Federacio", "federacio"}, {"eMail"}, {"mobil"}, {"caducitat"},
        {"sexe"}, {"talla"}, {"pagat"}, {"puntsUCI"}, {"numCursa"}, {"idOCI"}, {"codiPagament"}};
    return headings;
}

QString columnUnder(const QString& key)
{
    // Our own workbooks have these, too. Whoever comes in from one starts anew, whatever "Retirat" says.
    static const std::vector<KnownHeading> others = {{"codigo UCI", "codiUCI"}, {"provincia", "federacio"},
        {"tarvenca"}, {"puntsUCIM"}, {"puntsTORV"}, {"puntsVK"}, {"retirat"}};
    for (const auto* headings : {&ownHeadings(), &others})
        for (const KnownHeading& each : *headings)
            if (key == common::titleKey(each.heading))
                return each.column.isEmpty() ? each.heading : each.column;
    return birthHeading.match(key).hasMatch() ? "codiUCI" : QString();
}

/// The key of our own heading that means the same as one of federations, clubs, online registrations or our lists of
/// results: the first whose column is not among those `taken`.
QString ownKeyOf(const QString& key, const QStringList& taken)
{
    static const std::pair<QRegularExpression, QString> synonyms[] = {
        {QRegularExpression("^(nombre|firstname|givenname)$"), "nom"},
        {QRegularExpression("^(1e?r|primer)(cognom|apellido)$|^apellido1$"), "cognom1"},
        {QRegularExpression("^(2on|2n|2o|segon|segundo)(cognom|apellido)$|^apellido2$"), "cognom2"},
        {QRegularExpression("^(cognom|apellidos?|surname|lastname|(cognoms|apellidos)[iy]?(nom|nombre))$"), "cognoms"},
        {QRegularExpression("^(no?|num|numero)?(de)?(llicencia|licencia)(uci)?$|^licen[cs]e$|^iduci$|^codi(go)?uciid$"),
            "uciid"},
        {QRegularExpression("^(nif|nie|dni(nie|nif)?(passaport|pasaporte)?)$"), "dni"},
        {QRegularExpression("^(sex[eo]?|genere|genero|gender)[dfhmv]*$"), "sexe"},
        {QRegularExpression("^(equipo?|team|clubequipo?|equipo?club)$"), "club"},
        {QRegularExpression("^publicidad$"), "publicitat"},
        {QRegularExpression("^cat(eg|egory)?$"), "categoria"},
        {QRegularExpression("^(nacion|nation|nacionalitat|nacionalidad|pais)$"), "nacio"},
        {QRegularExpression("^federacion$"), "federacio"},
        {QRegularExpression("^(any|ano)$"), "data"},
        {QRegularExpression("^(no?|num|numero)(de)?dorsal$|^bib$"), "dorsal"},
        {QRegularExpression("^(movil|telefono?(mobil|movil)?)$"), "mobil"},
        {QRegularExpression("^(correu|correo|correuelectronic|correoelectronico)$"), "email"},
        {QRegularExpression("^transponder$"), "ntransponder"},
        {QRegularExpression("^transpondercorto$"), "ncurttransponder"},
        {QRegularExpression("^caducidad(trans)?$"), "caducitat"},
    };
    for (const auto& [synonym, own] : synonyms)
        if (synonym.match(key).hasMatch() && !taken.contains(columnUnder(own)))
            return own;
    return {};
}

/// "28/12/2026" is when he entered, "2026/2027" the season that "Any" means: whoever rides was born before.
bool isOfLateYears(const QString& date)
{
    const QString digits = birthDigits(date);
    return (digits.isEmpty() ? date : digits).left(4).toInt() >= QDate::currentDate().year() - 1;
}

/// What stands in one column, but for empty cells.
QStringList cellsBelow(const ImportLines& lines, qsizetype place)
{
    QStringList cells;
    for (const ImportLine& line : lines | std::views::drop(1))
        cells.append(line.fields.value(place));
    cells.removeAll({});
    return cells;
}

/// The keys of the headings, of our own ones where others mean the same, and the columns of the rider list.
struct Titles {
    QStringList keys;
    QStringList columns;
};
Titles titlesOf(const ImportLines& lines)
{
    Titles titles;
    for (const QString& heading : lines.front().fields) {
        QString key = common::titleKey(heading);
        const auto isUciId = [](const QString& cell) { return racedata::isUciId(racedata::withoutGroups(cell)); };
        if (columnUnder(key) == "codiUCI" && std::ranges::any_of(cellsBelow(lines, titles.keys.size()), isUciId))
            key = "uciid";
        titles.keys.append(key);
        titles.columns.append(columnUnder(key));
    }
    // "Licencia" beside "UCI-ID" is another number.
    for (qsizetype place = 0; place < titles.keys.size(); ++place)
        if (const QString own = ownKeyOf(titles.keys[place], titles.columns); !own.isEmpty()) {
            titles.keys[place] = own;
            titles.columns[place] = columnUnder(own);
        }
    return titles;
}

/// The field of the whole name. "Name" is one where no other heading names him, and his first name beside a surname.
int takeWholeName(Titles& titles)
{
    auto& [keys, columns] = titles;
    static const QRegularExpression wholeName("^(nom|nombre)([iy]?(cognoms?|apellidos?)|complet|completo)$"
                                              "|^(corredor|ciclista|participante?|(full)?name)$");
    if (columns.contains("nom"))
        return 0;
    if (columns.contains("cognom1")) {
        if (const qsizetype name = keys.indexOf("name"); name >= 0)
            columns[name] = "nom";
        return 0;
    }
    const qsizetype whole = keys.indexOf(wholeName);
    if (whole >= 0)
        columns[whole] = "cognom1";
    return int(whole) + 1;
}

/// The field of the birth. A "Data" beside it, or of late years only, is of something else, such as the entry.
int takeBirth(Titles& titles, const ImportLines& lines)
{
    static const QRegularExpression anyDate("^(data|fecha)$");
    const qsizetype named = titles.keys.indexOf(birthHeading), date = titles.keys.indexOf(anyDate);
    const QStringList dates = cellsBelow(lines, date);
    if (named < 0 && (dates.isEmpty() || !std::ranges::all_of(dates, isOfLateYears)))
        return int(date) + 1;
    if (date >= 0)
        titles.columns[date].clear();
    return int(named) + 1;
}

}

QString toldHeadings()
{
    constexpr QChar mayBreak = u'\u200B';
    QStringList told;
    for (const KnownHeading& each : ownHeadings())
        told.append(u'"' + each.heading + u'"');
    return told.join(QString(u'-') + mayBreak);
}

PastedHeadings::PastedHeadings(const ImportLines& lines)
{
    Titles titles = titlesOf(lines);
    surnames = int(titles.keys.indexOf("cognoms")) + 1;
    wholeName = takeWholeName(titles);
    birth = takeBirth(titles, lines);
    form = formOf(titles.columns);
}

}
