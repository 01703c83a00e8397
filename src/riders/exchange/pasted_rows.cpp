// Rows of a spreadsheet, under a row of headings that tells what they hold.
#include "common/values/names.h"
#include "platform/failure.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/find_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/tidied.h"
#include "riders/entry/entry_rules.h"
#include "riders/exchange/identity_numbers.h"
#include "riders/exchange/rider_files.h"
#include "riders/exchange/rider_lines.h"
#include "riders/texts.h"

#include <QRegularExpression>

#include <algorithm>
#include <ranges>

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

QString pastedColumn(const QString& key)
{
    // Our own workbooks have these, too. Whoever comes in from one starts anew, whatever "Retirat" says.
    static const std::vector<PastedHeading> others = {{"codigo UCI", "codiUCI"}, {"provincia", "federacio"},
        {"tarvenca"}, {"puntsUCIM"}, {"puntsTORV"}, {"puntsVK"}, {"retirat"}};
    for (const auto* headings : {&pastedHeadings(), &others})
        for (const PastedHeading& each : *headings)
            if (key == common::titleKey(each.heading))
                return each.column.isEmpty() ? each.heading : each.column;
    return birthHeading.match(key).hasMatch() ? "codiUCI" : QString();
}

/// What federations, clubs, online registrations and our lists of results write above their columns, and the heading of
/// ours that it means: the first whose column is not among those `taken`.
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
        {QRegularExpression("^(sexo|sex|genere|genero|gender)$"), "sexe"},
        {QRegularExpression("^(equipo?|team|clubequipo?|equipo?club)$"), "club"},
        {QRegularExpression("^publicidad$"), "publicitat"},
        {QRegularExpression("^cat(egory)?$"), "categoria"},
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
        if (synonym.match(key).hasMatch() && !taken.contains(pastedColumn(own)))
            return own;
    return {};
}

/// "15/03/1990", "1990-03-15", "15/3/90" or "1990" as a UCI code has it: "19900315", "19900000". Empty for anything
/// else.
QString birthDigits(QString date)
{
    static const QRegularExpression hour("[ T]\\d\\d?:.*"); // of midnight, as databases write dates
    static const QRegularExpression yearFirst(R"(^(\d{4})[/.-](\d\d?)[/.-](\d\d?)$)");
    static const QRegularExpression form(R"(^(?:(\d\d?)[/.-](\d\d?)[/.-])?(\d{4}|\d\d)$)");
    const auto match = form.match(date.remove(hour).replace(yearFirst, "\\3/\\2/\\1"));
    if (!match.hasMatch())
        return {};
    int year = match.captured(3).toInt();
    if (match.capturedLength(3) == 2)
        year += 2000 + year <= QDate::currentDate().year() ? 2000 : 1900;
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

/// From where to where surnames stand in "Pau Mas Puig": the last two, with what stands before them. In "MAS PUIG Pau"
/// they are those in capitals.
std::pair<qsizetype, qsizetype> surnamesAmong(const QStringList& words)
{
    static const QRegularExpression capitals("^\\P{Ll}*\\p{Lu}{2}\\P{Ll}*$");
    qsizetype first = words.indexOf(capitals);
    const qsizetype end = words.lastIndexOf(capitals) + 1;
    while (first > 0 && isParticle(words[first - 1]))
        --first;
    if (first >= 0 && end - first < words.size())
        return {first, end};
    first = words.size();
    for (int surname = 0; surname < 2 && first > 1; ++surname)
        do
            --first;
        while (first > 1 && isParticle(words[first - 1]));
    return {first, words.size()};
}

/// Of somebody whose whole name stands in one cell.
void takeFirstNames(Rider& rider)
{
    QStringList words = rider.cognom1.simplified().split(u' ');
    const auto [first, end] = surnamesAmong(words);
    rider.cognom1 = words.mid(first, end - first).join(u' ');
    words.remove(first, end - first);
    rider.nom = words.join(u' ');
}

/// "ESP" for "España" or "ES", too.
QString nationOf(const QString& written)
{
    static constexpr std::pair<const char*, const char*> ofTwoLetters[]
        = {{"ad", "AND"}, {"ar", "ARG"}, {"at", "AUT"}, {"au", "AUS"}, {"be", "BEL"}, {"bg", "BUL"}, {"bo", "BOL"},
            {"br", "BRA"}, {"ca", "CAN"}, {"ch", "SUI"}, {"cl", "CHI"}, {"cn", "CHN"}, {"co", "COL"}, {"cr", "CRC"},
            {"cu", "CUB"}, {"cz", "CZE"}, {"de", "GER"}, {"dk", "DEN"}, {"do", "DOM"}, {"dz", "ALG"}, {"ec", "ECU"},
            {"ee", "EST"}, {"es", "ESP"}, {"fi", "FIN"}, {"fr", "FRA"}, {"gb", "GBR"}, {"gr", "GRE"}, {"gt", "GUA"},
            {"hn", "HON"}, {"hr", "CRO"}, {"hu", "HUN"}, {"ie", "IRL"}, {"it", "ITA"}, {"jp", "JPN"}, {"lt", "LTU"},
            {"lu", "LUX"}, {"lv", "LAT"}, {"ma", "MAR"}, {"md", "MDA"}, {"mx", "MEX"}, {"nl", "NED"}, {"no", "NOR"},
            {"nz", "NZL"}, {"pe", "PER"}, {"pl", "POL"}, {"pt", "POR"}, {"py", "PAR"}, {"ro", "ROU"}, {"rs", "SRB"},
            {"ru", "RUS"}, {"se", "SWE"}, {"si", "SLO"}, {"sk", "SVK"}, {"tr", "TUR"}, {"ua", "UKR"}, {"uk", "GBR"},
            {"us", "USA"}, {"uy", "URU"}, {"ve", "VEN"}, {"za", "RSA"}};
    // Beginnings of names that do not begin as their code.
    static constexpr std::pair<const char*, const char*> others[] = {{"alem", "GER"}, {"argel", "ALG"},
        {"austri", "AUT"}, {"brit", "GBR"}, {"granbret", "GBR"}, {"regneuni", "GBR"}, {"reinouni", "GBR"},
        {"checa", "CZE"}, {"chequia", "CZE"}, {"republicache", "CZE"}, {"republicatxe", "CZE"}, {"txe", "CZE"},
        {"china", "CHN"}, {"xina", "CHN"}, {"costar", "CRC"}, {"dinamar", "DEN"}, {"danesa", "DEN"}, {"eeuu", "USA"},
        {"estadosun", "USA"}, {"estadoun", "USA"}, {"estatsun", "USA"}, {"eslovac", "SVK"}, {"eslovaq", "SVK"},
        {"eslov", "SLO"}, {"holand", "NED"}, {"neerland", "NED"}, {"paisesba", "NED"}, {"paisosba", "NED"},
        {"japo", "JPN"}, {"leton", "LAT"}, {"lituan", "LTU"}, {"novazel", "NZL"}, {"nuevazel", "NZL"},
        {"republicadom", "DOM"}, {"roman", "ROU"}, {"ruman", "ROU"}, {"serbi", "SRB"}, {"sudafr", "RSA"},
        {"suec", "SWE"}, {"suis", "SUI"}, {"suiz", "SUI"}, {"ucrai", "UKR"}, {"ucran", "UKR"}, {"xile", "CHI"}};
    const QString name = common::titleKey(written);
    if (name.isEmpty())
        return usualNation;
    for (const auto& [letters, code] : ofTwoLetters)
        if (name == QLatin1String(letters))
            return code;
    for (const auto& [beginning, code] : others)
        if (name.startsWith(QLatin1String(beginning)))
            return code;
    return name.left(3).toUpper();
}

/// "28/12/2026" is when he entered, "2026/2027" the season that "Any" means: whoever rides was born before.
bool isOfLateYears(const QString& date)
{
    const QString digits = birthDigits(date);
    return (digits.isEmpty() ? date : digits).left(4).toInt() >= QDate::currentDate().year() - 1;
}

/// Where the headings, which are the first of the lines, say that everything stands.
class PastedForm {
public:
    /// Riders whose rows name no race ride in `numCursa`.
    explicit PastedForm(const ImportLines& lines, int numCursa = 0)
        : numCursa_(numCursa)
    {
        const auto cellsBelow = [&](qsizetype place) {
            QStringList cells;
            for (const ImportLine& line : lines | std::views::drop(1))
                cells.append(line.fields.value(place));
            cells.removeAll({});
            return cells;
        };
        QStringList names, keys;
        for (const QString& heading : lines.front().fields) {
            QString key = common::titleKey(heading);
            if (pastedColumn(key) == "codiUCI" && std::ranges::any_of(cellsBelow(keys.size()), racedata::isUciId))
                key = "uciid";
            keys.append(key);
            names.append(pastedColumn(key));
        }
        // "Licencia" beside "UCI-ID" is another number.
        for (qsizetype place = 0; place < keys.size(); ++place)
            if (const QString own = ownKeyOf(keys[place], names); !own.isEmpty()) {
                keys[place] = own;
                names[place] = pastedColumn(own);
            }
        surnames_ = int(keys.indexOf("cognoms")) + 1;
        if (const qsizetype name = keys.indexOf("name");
            name >= 0 && names.contains("cognom1") && !names.contains("nom"))
            names[name] = "nom";
        static const QRegularExpression wholeName("^(nom|nombre)([iy]?(cognoms?|apellidos?)|complet|completo)$"
                                                  "|^(corredor|ciclista|participante?|(full)?name)$");
        if (const qsizetype whole = keys.indexOf(wholeName);
            whole >= 0 && !names.contains("nom") && !names.contains("cognom1")) {
            names[whole] = "cognom1";
            wholeName_ = int(whole) + 1;
        }
        static const QRegularExpression anyDate("^(data|fecha)$");
        const qsizetype named = keys.indexOf(birthHeading), date = keys.indexOf(anyDate);
        const QStringList dates = cellsBelow(date);
        const bool isOfBirth = named < 0 && (dates.isEmpty() || !std::ranges::all_of(dates, isOfLateYears));
        birth_ = int(isOfBirth ? date : named) + 1;
        if (date >= 0 && !isOfBirth)
            names[date].clear(); // of something else, such as his entry
        form_ = formOf(names);
    }

    const Form& form() const { return form_; }
    bool hasNames() const { return holds(form_, "nom") || holds(form_, "cognom1"); }
    bool hasSoundBirth(const ImportLine& line) const
    {
        const QString& birth = line.field(birth_);
        return birth.isEmpty() || !birthDigits(birth).isEmpty();
    }

    Rider riderOf(const ImportLine& line) const
    {
        Rider rider = imports::riderOf(line, form_);
        const bool isWhole = !line.field(wholeName_).isEmpty(), hasComma = divideWholeName(rider);
        if (isWhole && !hasComma)
            takeFirstNames(rider);
        if ((isWhole || hasComma || !line.field(surnames_).isEmpty()) && rider.cognom2.isEmpty())
            splitSurnames(rider);
        if (rider.numCursa == 0)
            rider.numCursa = numCursa_;
        rider.nacio = nationOf(rider.nacio);
        if (const QString& birth = line.field(birth_); !birth.isEmpty())
            rider.codiUCI = rider.nacio + birthDigits(birth);
        for (const auto number : {&Rider::DNI, &Rider::llicencia, &Rider::codiUCI, &Rider::mobil})
            if (hasCutNumber(rider.*number))
                (rider.*number).clear();
        if (!racedata::isOwnNumber(rider.DNI) && !racedata::isMakeshift(rider.DNI)) // "PENDENT", "00000000T"
            rider.DNI.clear();
        fillIn(rider.llicencia, rider.DNI);
        rider.DNI = racedata::withoutLastLetters(rider.DNI);
        return rider;
    }

private:
    int numCursa_;
    int surnames_ = 0;
    int wholeName_ = 0;
    int birth_ = 0;
    Form form_;
};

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

bool tellsCategories(const Form& form)
{
    return holds(form, "categoria") || holds(form, "codiUCI");
}

/// Sheets that tell the sex beside the category have "Cadete" for girls, too. True when she goes to the women's one,
/// which not every event admits.
bool joinsWomen(Rider& rider, const EntryOffer& offer)
{
    const QString womens = rider.sexe == u'F' ? racedata::womensCategoryBeside(rider.categoria) : QString();
    if (womens.isEmpty() || (!offer.raced.isEmpty() && !offer.raced.contains(womens))
        || std::ranges::count(offer.categories, womens, &racedata::Category::categoria) == 0)
        return false;
    rider.categoria = womens;
    return true;
}

void completeNumbers(Rider& rider, IdentityNumbers& identities)
{
    if (rider.DNI.isEmpty())
        rider.DNI = identities.placeholderFor(rider);
    fillIn(rider.llicencia, rider.DNI);
    fillIn(rider.codiUCI, rider.DNI);
}

/// Who of the pasted riders is in the table already. Who rides in several races of an event stands there for each.
class ListedAlready {
public:
    ListedAlready(
        const platform::Database& database, const QString& table, const ImportLines& lines, const PastedForm& form)
        : database_(database)
        , table_(table)
        , form_(form)
        , categories_(database)
        , pairs_(pairedWith(
              database, table, lines, [this](const ImportLine& line) { return storedRider(line); },
              racedata::PairedRiders::Lists::ofAnyRaces))
    {
    }

    bool has(const ImportLine& line) const
    {
        const racedata::KnownRider rider(storedRider(line));
        return std::ranges::any_of(pairs_.allRowsOf(line.number), [&](int id) {
            const racedata::KnownRider row(*racedata::findRider(database_, table_, id));
            return (rider.numCursa == 0 || row.numCursa == rider.numCursa) && !areRelatives(rider, row);
        });
    }

private:
    /// With one identity number: it may be a parent's, and twins have one birth date, too. "Pep" and "Josep" are told
    /// from them by their bib or licence.
    static bool areRelatives(const racedata::KnownRider& one, const racedata::KnownRider& other)
    {
        const auto wordsOf = [](const racedata::KnownRider& rider) {
            QStringList words = rider.name.split(u' ');
            words.sort();
            return words;
        };
        const bool haveOneBib = one.dorsal > 0 && one.dorsal == other.dorsal;
        const bool haveOneLicence = racedata::isUciId(one.llicencia) && one.llicencia == other.llicencia;
        return !haveOneBib && !haveOneLicence && !racedata::areLikeFirstNames(one.firstName, other.firstName)
            && wordsOf(one) != wordsOf(other); // else only the columns were exchanged
    }

    /// As the table would have him, which cuts long names.
    Rider storedRider(const ImportLine& line) const
    {
        Rider rider = form_.riderOf(line);
        rider.categoria = categories_.codeOf(rider.categoria);
        return tidied(rider);
    }

    const platform::Database& database_;
    const QString& table_;
    const PastedForm& form_;
    racedata::CategoryNames categories_;
    racedata::PairedRiders pairs_;
};

/// The rows that stand above once more, and the number of that one. Namesakes differ in some column; where only first
/// names are known, they may differ in none.
QHash<int, int> repeatedRows(const ImportLines& lines, const PastedForm& form)
{
    QHash<QStringList, int> first;
    QHash<int, int> repeated;
    for (const ImportLine& line : lines) {
        const Rider rider = form.riderOf(line);
        const bool hasNumber = rider.dorsal > 0 || racedata::isOwnNumber(rider.llicencia);
        const bool isSomebody = hasNumber || !(rider.cognom1.isEmpty() || racedata::isUnknown(rider));
        if (first.contains(line.fields) && isSomebody)
            repeated.insert(line.number, first[line.fields]);
        else
            first.insert(line.fields, line.number);
    }
    return repeated;
}

enum class Pasted { all, newcomers };

template <Pasted whom>
void storePastedRows(Import& intake)
{
    const ImportLine& headings = intake.lines.front();
    const PastedForm form(intake.lines, intake.target.numCursa);
    nameUnknown(intake, form.form());
    const bool womenAreM = tellsWomenByM(intake.lines, form.form());
    const racedata::CategoryNames categories(intake.transaction);
    IdentityNumbers identities(intake);
    const ListedAlready listed(intake.transaction.database(), intake.table, intake.lines, form);
    const QHash<int, int> repeated = repeatedRows(intake.lines, form);
    int women = 0;

    intake.each(
        [&](const ImportLine& line) -> Refusal {
            const bool isListed = listed.has(line), isRepeated = repeated.contains(line.number);
            if (isListed && whom == Pasted::newcomers)
                return text::lineIsEntered;
            if (isRepeated && whom == Pasted::newcomers)
                return text::lineRepeats.with(repeated[line.number]);
            if (!hasSoundBib(line, form.form()))
                return text::lineHasWrongBib;
            if (!form.hasSoundBirth(line))
                return text::lineHasNoDate;
            Rider rider = form.riderOf(line);
            rider.sexe = womenAreM && rider.sexe.toUpper() == u'M' ? "F" : letterOfSex(rider.sexe);
            rider.categoria = categories.codeOf(rider.categoria);
            const bool isWomanAmongMen = joinsWomen(rider, intake.target.offer);
            const bool isCategoryKnown = takeCategory(rider, intake.target.offer);
            takeMarks(rider);
            takeEndOfChip(intake, line, rider);
            complete(rider);
            completeNumbers(rider, identities);
            const size_t remarks = intake.report().remarks.size();
            const Refusal refusal = identities.add(rider, intake, line);
            if (!refusal.isEmpty())
                return refusal;
            women += isWomanAmongMen;
            if ((isListed || isRepeated) && intake.report().remarks.size() == remarks) // else his number was named
                intake.remark(line, text::lineIsListedTwice);
            if (!isCategoryKnown && tellsCategories(form.form()))
                intake.remark(line, text::enteredWithoutCategory.with(rider.categoria));
            return {};
        },
        1);
    if (women > 0)
        intake.remark(headings, text::womenOfMensCategories.with(women));
}

}

ImportLines rowsToPaste(const QString& copied)
{
    constexpr size_t mostTitles = 5;
    ImportLines lines = linesOf(copied, copied.contains(u'\t') ? u'\t' : separatorOf(copied));
    const auto end = lines.begin() + qsizetype(std::min(lines.size(), mostTitles));
    const auto headings
        = std::find_if(lines.begin(), end, [](const ImportLine& line) { return PastedForm({line}).hasNames(); });
    if (headings == end && !lines.empty())
        throw platform::Failure(text::noHeadingOfNames.with(lines.front().fields.join(", ")));
    lines.erase(lines.begin(), headings);
    return lines;
}

int pastedAgain(const platform::Database& database, const QString& table, const ImportLines& lines, int numCursa)
{
    if (lines.empty())
        return 0;
    const PastedForm form(lines, numCursa);
    const ListedAlready listed(database, table, lines, form);
    return int(std::count_if(lines.begin() + 1, lines.end(), [&](const ImportLine& line) { return listed.has(line); }));
}

QStringList lostByPasting(const ImportLines& lines, const EntryOffer& offer, int numCursa)
{
    if (lines.empty())
        return {};
    const PastedForm form(lines);
    QStringList lost;
    if (const QStringList unknown = unknownHeadings(lines.front(), form.form()); !unknown.isEmpty())
        lost.append(text::pastedColumnsLeftOut.with(quoted(unknown)));
    QStringList narrow;
    for (qsizetype place = 0; place < lines.front().fields.size(); ++place)
        if (form.form()[size_t(place)] && std::ranges::any_of(lines, [&](const ImportLine& line) {
                return hasCutNumber(line.fields.value(place));
            }))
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
    if (!offer.races.isEmpty() && numCursa == 0 && !holds(form.form(), "numCursa"))
        lost.append(text::pastedWithoutRace);
    return lost;
}

// clang-format off
const ImportFormat pastedRows{.store = storePastedRows<Pasted::all>, .separator = u'\t', .question = {{text::ampegarDadesExcel, text::continuesCarregarasDadesAmpegades, {}, toldHeadings()}}};
const ImportFormat pastedNewcomers{.store = storePastedRows<Pasted::newcomers>, .separator = u'\t'};
// clang-format on
}
