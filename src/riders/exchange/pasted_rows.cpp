// Rows of a spreadsheet, under a row of headings that tells what they hold.
#include "common/values/names.h"
#include "platform/failure.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/tidied.h"
#include "riders/entry/entry_rules.h"
#include "riders/exchange/identity_numbers.h"
#include "riders/exchange/rider_files.h"
#include "riders/exchange/rider_lines.h"
#include "riders/texts.h"

#include <QRegularExpression>

namespace riders::imports {

using racedata::fillIn;
using racedata::Rider;
using Refusal = Import::Refusal;

namespace {

bool holds(const Form& form, const char* column)
{
    return std::ranges::find(form, racedata::findColumn<Rider>(column)) != form.end();
}

/// "Data naixement", "Fecha nac.", "Año de nacimiento", "Naixement (dd/mm/aaaa)"
const QRegularExpression birthHeading("^((data|fecha|f|any|ano)(de)?(naix|nac)|(data|fecha|f|any|ano)?(de)?"
                                      "(naixement|nacimiento)|dateofbirth|birthdate)(ddmm[ay]+)?$");

/// What the operator is told that he can paste, and where it goes unless to the column of that name.
struct PastedHeading {
    QString heading;
    QString column = {};
};
const std::vector<PastedHeading>& pastedHeadings()
{
    static const std::vector<PastedHeading> headings = {{"orden"}, {"Copa", "copa"}, {"dorsal"}, {"nom"}, {"cognom1"},
        {"cognom2"}, {"cognoms", "cognom1"}, {"categoria"}, {"nacio"}, {"UCI-ID", "llicencia"}, {"DNI"},
        {"DNI-lletra", "DNI"}, {"codiUCI"}, {"fecha", "codiUCI"}, {"data", "codiUCI"}, {"club"}, {"abrClub"},
        {"publicitat"}, {"nTransponder"}, {"nCurtTransponder"}, {"clas1"}, {"clas2"}, {"clas3"}, {"clas4"},
        {"federado"}, {"competicion"}, {"preinscrito"}, {"Federacio", "federacio"}, {"eMail"}, {"mobil"}, {"caducitat"},
        {"sexe"}, {"talla"}, {"pagat"}, {"puntsUCI"}, {"numCursa"}, {"idOCI"}, {"codiPagament"}};
    return headings;
}

QString toldHeadings()
{
    constexpr QChar mayBreak = u'\u200B';
    QStringList told;
    for (const PastedHeading& each : pastedHeadings())
        told.append(u'"' + each.heading + u'"');
    return told.join(QString(u'-') + mayBreak);
}

QString quoted(const QStringList& headings)
{
    return u'"' + headings.join("\", \"") + u'"';
}

/// What federations, clubs and online registrations write above their columns, and the heading of ours that it means.
QString ownKeyOf(const QString& key)
{
    static const std::pair<QRegularExpression, QString> synonyms[] = {
        {QRegularExpression("^(nombre|firstname|givenname)$"), "nom"},
        {QRegularExpression("^(1e?r|primer)(cognom|apellido)$|^apellido1$"), "cognom1"},
        {QRegularExpression("^(2on|2n|2o|segon|segundo)(cognom|apellido)$|^apellido2$"), "cognom2"},
        {QRegularExpression("^(cognom|apellidos?|surname|lastname|(cognoms|apellidos)[iy]?(nom|nombre))$"), "cognoms"},
        {QRegularExpression("^(no?|num|numero)?(de)?(llicencia|licencia)$|^licen[cs]e$|^codi(go)?uciid$"), "uciid"},
        {QRegularExpression("^(nif|nie|dni(nie|nif)?(passaport|pasaporte)?)$"), "dni"},
        {QRegularExpression("^(sexo|sex|genere|genero|gender)$"), "sexe"},
        {QRegularExpression("^(equipo?|team|clubequipo?)$"), "club"},
        {QRegularExpression("^category$"), "categoria"},
        {QRegularExpression("^bib$"), "dorsal"},
        {QRegularExpression("^(movil|telefono?(mobil|movil)?)$"), "mobil"},
        {QRegularExpression("^(correu|correo|correuelectronic|correoelectronico)$"), "email"},
    };
    for (const auto& [synonym, own] : synonyms)
        if (synonym.match(key).hasMatch())
            return own;
    return key;
}

QString pastedColumn(const QString& key)
{
    static const std::vector<PastedHeading> others = {{"provincia", "federacio"}, {"tarvenca"}};
    for (const auto* headings : {&pastedHeadings(), &others})
        for (const PastedHeading& each : *headings)
            if (key == common::titleKey(each.heading))
                return each.column.isEmpty() ? each.heading : each.column;
    return birthHeading.match(key).hasMatch() ? "codiUCI" : QString();
}

/// "15/03/1990", "1990-03-15", "15/3/90" or "1990" as a UCI code has it: "19900315", "19900000". Empty for anything
/// else.
QString birthDigits(QString date, int thisYear)
{
    static const QRegularExpression yearFirst(R"(^(\d{4})[/.-](\d\d?)[/.-](\d\d?)$)");
    static const QRegularExpression form(R"(^(?:(\d\d?)[/.-](\d\d?)[/.-])?(\d{4}|\d\d)$)");
    const auto match = form.match(date.replace(yearFirst, "\\3/\\2/\\1"));
    if (!match.hasMatch())
        return {};
    int year = match.captured(3).toInt();
    if (match.capturedLength(3) == 2)
        year += 2000 + year <= thisYear ? 2000 : 1900;
    if (match.hasCaptured(1) && !QDate::isValid(year, match.captured(2).toInt(), match.captured(1).toInt()))
        return {};
    return QString::number(year) + match.captured(2).rightJustified(2, u'0')
        + match.captured(1).rightJustified(2, u'0');
}

/// What stands before a surname and is none, as in "de la Torre" and "van der Berg".
bool isParticle(const QString& word)
{
    static const QStringList particles = {
        "de", "del", "la", "las", "los", "les", "el", "i", "y", "d'", "dels", "da", "dos", "van", "von", "der", "den"};
    return particles.contains(word, Qt::CaseInsensitive);
}

/// At the second blank, or at the only one; behind the first word that is a name, if that comes later, and before what
/// stands in front of the second name.
void splitSurnames(Rider& rider)
{
    const QStringList words = rider.cognom1.simplified().split(u' ');
    const qsizetype behindName = std::ranges::find_if_not(words, isParticle) - words.begin() + 1;
    qsizetype first = std::max<qsizetype>(words.size() > 2 ? 2 : 1, behindName);
    while (first > behindName && isParticle(words[first - 1]))
        --first;
    rider.cognom1 = words.mid(0, first).join(u' ');
    rider.cognom2 = words.mid(first).join(u' ');
}

/// "Mas Puig, Pau" in one cell. False when he has none such.
bool divideWholeName(Rider& rider)
{
    const QString whole = rider.nom.isEmpty() ? rider.cognom1 : rider.cognom1.isEmpty() ? rider.nom : QString();
    const qsizetype comma = whole.indexOf(u',');
    if (comma <= 0)
        return false;
    rider.cognom1 = whole.first(comma);
    rider.nom = whole.sliced(comma + 1).trimmed();
    return true;
}

/// Of a number that is wider than its column a sheet copies what it shows: "1,00482E+10" or "####".
bool isCutNumber(const QString& cell)
{
    static const QRegularExpression shown(R"(^(\d([.,]\d+)?E\+\d+|##+)$)");
    return shown.match(cell).hasMatch();
}

/// Where the first row says that everything stands.
class PastedForm {
public:
    explicit PastedForm(const ImportLine& headings)
    {
        QStringList names, keys;
        for (const QString& heading : headings.fields) {
            keys.append(common::titleKey(heading));
            names.append(pastedColumn(keys.back()));
        }
        // "Licencia" beside "UCI-ID" is another number.
        for (qsizetype place = 0; place < keys.size(); ++place)
            if (const QString own = ownKeyOf(keys[place]); !names.contains(pastedColumn(own))) {
                keys[place] = own;
                names[place] = pastedColumn(own);
            }
        surnames_ = int(keys.indexOf("cognoms")) + 1;
        static const QRegularExpression anyDate("^(data|fecha)$");
        const qsizetype named = keys.indexOf(birthHeading), date = keys.indexOf(anyDate);
        birth_ = int(named >= 0 ? named : date) + 1;
        if (named >= 0 && date >= 0)
            names[date].clear(); // of something else, such as his entry
        form_ = formOf(names);
    }

    const Form& form() const { return form_; }
    QString birthOf(const ImportLine& line) const { return line.field(birth_); }
    Rider riderOf(const ImportLine& line) const
    {
        Rider rider = imports::riderOf(line, form_);
        if ((divideWholeName(rider) || !line.field(surnames_).isEmpty()) && rider.cognom2.isEmpty())
            splitSurnames(rider);
        for (const auto number : {&Rider::DNI, &Rider::llicencia, &Rider::mobil})
            if (isCutNumber(rider.*number))
                (rider.*number).clear();
        return rider;
    }

private:
    int surnames_ = 0;
    int birth_ = 0;
    Form form_;
};

/// Without names every rider would be refused, one by one.
void checkHeadings(const QStringList& headings, const Form& form)
{
    if (std::ranges::all_of(form, [](const auto* column) { return !column; }))
        throw platform::Failure(text::noKnownHeading);
    const Form names = formOf({"nom", "cognom1"});
    if (std::ranges::find_first_of(form, names) == form.end())
        throw platform::Failure(text::noHeadingOfNames.with(headings.join(", ")));
}

/// By the first letters of "Hombre" or "Varón" and "Mujer". Without an "H" or "V" the "M" is a man's, as in our own
/// lists.
bool tellsWomenByM(const ImportLines& lines, const Form& form)
{
    const int place = int(std::ranges::find(form, racedata::findColumn<Rider>("sexe")) - form.begin()) + 1;
    const auto isMan = [place](const ImportLine& line) {
        return line.field(place).toUpper() == u'H' || line.field(place).toUpper() == u'V';
    };
    const auto isWoman = [place](const ImportLine& line) { return letterOfSex(line.field(place)) == u'F'; };
    return std::ranges::any_of(lines, isMan) && std::ranges::none_of(lines, isWoman);
}

/// Of whom neither his category nor his age is known. Not every event admits elite riders.
QString usualCategory(const EntryOffer& offer, const QString& sexe = {})
{
    const QString elite = "ELITE";
    const bool isAdmitted = std::ranges::count(offer.categories, elite, &racedata::Category::categoria) > 0;
    const QString first = isAdmitted ? elite : offer.firstCategory({}, sexe);
    return first.isEmpty() ? elite : first;
}

bool tellsCategories(const Form& form)
{
    return holds(form, "categoria") || holds(form, "codiUCI");
}

/// False for a date that is none.
bool takeBirth(Rider& rider, const QString& date)
{
    if (date.isEmpty())
        return true;
    static const QRegularExpression hour("[ T]\\d\\d?:.*"); // of midnight, as databases write dates
    const QString digits = birthDigits(QString(date).remove(hour), QDate::currentDate().year());
    rider.codiUCI = rider.nacio.left(3) + digits;
    return !digits.isEmpty();
}

/// The one of his row, else that of his age. False when neither is known.
bool takeCategory(Rider& rider, const racedata::CategoryNames& names, const EntryOffer& offer)
{
    fillIn(rider.categoria, categoryOfAge(offer.categories, rider.codiUCI, offer.season, rider.sexe, offer.raced));
    const bool isKnown = !rider.categoria.isEmpty();
    fillIn(rider.categoria, usualCategory(offer, rider.sexe));
    rider.categoria = names.codeOf(rider.categoria);
    return isKnown;
}

void takeNumbers(Rider& rider, IdentityNumbers& identities)
{
    if (rider.DNI.isEmpty())
        rider.DNI = identities.placeholderFor(rider);
    fillIn(rider.llicencia, rider.DNI);
    rider.DNI = racedata::withoutLastLetters(rider.DNI);
    fillIn(rider.codiUCI, rider.DNI);
}

/// Who of the pasted riders is in the table already. Who rides in several races of an event stands there for each.
class ListedAlready {
public:
    ListedAlready(const platform::Database& database, const QString& table, const ImportLines& lines,
        const PastedForm& form, int numCursa)
        : form_(form)
        , numCursa_(numCursa)
        , pairs_(pairedWith(
              database, table, lines, [&](const ImportLine& line) { return form.riderOf(line); },
              racedata::PairedRiders::Lists::ofAnyRaces))
        , identities_(rowsByIdentity(database, table))
    {
        database.each("SELECT id,numCursa FROM " + platform::quotedName(table), {},
            [this](const platform::Row& row) { races_.insert(row.number(0), row.number(1)); });
    }

    bool has(const ImportLine& line) const
    {
        const Rider rider = form_.riderOf(line);
        const int race = rider.numCursa > 0 ? rider.numCursa : numCursa_;
        const QList<int> rows = pairs_.allRowsOf(line.number) + identities_.of(rider.DNI);
        return std::ranges::any_of(rows, [&](int id) { return race == 0 || races_.value(id) == race; });
    }

private:
    const PastedForm& form_;
    int numCursa_;
    racedata::PairedRiders pairs_;
    racedata::IdentityIndex identities_;
    QHash<int, int> races_; ///< of their ids
};

enum class Pasted { all, newcomers };

template <Pasted whom>
void storePastedRows(Import& intake)
{
    const PastedForm form(intake.lines.front());
    checkHeadings(intake.lines.front().fields, form.form());
    nameUnknown(intake, form.form());
    const bool womenAreM = tellsWomenByM(intake.lines, form.form());
    const racedata::CategoryNames categories(intake.transaction);
    IdentityNumbers identities(intake);
    const ListedAlready listed(intake.transaction.database(), intake.table, intake.lines, form, intake.target.numCursa);

    intake.each(
        [&](const ImportLine& line) -> Refusal {
            const bool isListed = listed.has(line);
            if (isListed && whom == Pasted::newcomers)
                return text::lineIsEntered;
            if (!hasSoundBib(line, form.form()))
                return text::lineHasWrongBib;
            Rider rider = form.riderOf(line);
            if (rider.numCursa == 0)
                rider.numCursa = intake.target.numCursa;
            rider.sexe = womenAreM && rider.sexe.toUpper() == u'M' ? "F" : letterOfSex(rider.sexe);
            fillIn(rider.nacio, QStringLiteral("ESP"));
            if (!takeBirth(rider, form.birthOf(line)))
                return text::lineHasNoDate;
            const bool isCategoryKnown = takeCategory(rider, categories, intake.target.offer);
            takeMarks(rider);
            takeEndOfChip(intake, line, rider);
            complete(rider);
            takeNumbers(rider, identities);
            const size_t remarks = intake.report().remarks.size();
            const Refusal refusal = identities.add(rider, intake, line);
            if (refusal.isEmpty() && isListed && intake.report().remarks.size() == remarks) // else his number was named
                intake.remark(line, text::lineIsListedTwice);
            if (refusal.isEmpty() && !isCategoryKnown && tellsCategories(form.form()))
                intake.remark(line, text::enteredWithoutCategory.with(rider.categoria));
            return refusal;
        },
        1);
}

}

int pastedAgain(const platform::Database& database, const QString& table, const ImportLines& lines, int numCursa)
{
    if (lines.empty())
        return 0;
    const PastedForm form(lines.front());
    const ListedAlready listed(database, table, lines, form, numCursa);
    return int(std::count_if(lines.begin() + 1, lines.end(), [&](const ImportLine& line) { return listed.has(line); }));
}

QStringList lostByPasting(const ImportLines& lines, const EntryOffer& offer)
{
    if (lines.empty())
        return {};
    const PastedForm form(lines.front());
    QStringList lost;
    if (const QStringList unknown = unknownHeadings(lines.front(), form.form()); !unknown.isEmpty())
        lost.append(text::pastedColumnsLeftOut.with(quoted(unknown)));
    QStringList narrow;
    for (qsizetype place = 0; place < lines.front().fields.size(); ++place)
        if (std::ranges::any_of(lines, [&](const ImportLine& line) { return isCutNumber(line.fields.value(place)); }))
            narrow.append(lines.front().fields[place]);
    if (!narrow.isEmpty())
        lost.append(text::pastedColumnsTooNarrow.with(quoted(narrow)));
    QStringList missing;
    for (const auto& [name, member] : {std::pair("nom", &Rider::nom), std::pair("cognom1", &Rider::cognom1)}) {
        const auto isNamed = [&](const ImportLine& line) { return !(form.riderOf(line).*member).isEmpty(); };
        if (!holds(form.form(), name) && std::none_of(lines.begin() + 1, lines.end(), isNamed))
            missing.append(name);
    }
    if (!missing.isEmpty())
        lost.append(text::pastedWithoutNames.with(quoted(missing)));
    if (!tellsCategories(form.form()))
        lost.append(text::pastedWithoutCategories.with(usualCategory(offer)));
    return lost;
}

// clang-format off
const ImportFormat pastedRows{.store = storePastedRows<Pasted::all>, .separator = u'\t', .question = {{text::ampegarDadesExcel, text::continuesCarregarasDadesAmpegades, {}, toldHeadings()}}};
const ImportFormat pastedNewcomers{.store = storePastedRows<Pasted::newcomers>, .separator = u'\t'};
// clang-format on
}
