#include "riders/exchange/rider_files.h"

#include "common/values/names.h"
#include "platform/failure.h"
#include "platform/tables/workbook_reader.h"
#include "racedata/backups.h"
#include "racedata/categories/category_of_rider.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/transponders.h"
#include "riders/entry/entry_rules.h"
#include "riders/exchange/export_files.h"
#include "riders/exchange/identity_numbers.h"
#include "riders/exchange/rider_lines.h"
#include "riders/texts.h"

#include <QRegularExpression>

namespace riders::imports {

using racedata::Condition;
using racedata::Rider;
using Refusal = Import::Refusal;

namespace {

/// What every rider from outside needs.
void complete(Rider& rider)
{
    fillIn(rider.club, rider.publicitat);
    fillIn(rider.club, QStringLiteral("NO CLUB"));
    fillIn(rider.publicitat, rider.club);
    fillIn(rider.abrClub, rider.publicitat.left(3));
    fillIn(rider.caducitat, racedata::inactiveTransponder);
}

bool holds(const Form& form, const char* column)
{
    return std::ranges::find(form, racedata::findColumn<Rider>(column)) != form.end();
}

/// Letters in its place would be stored as no bib.
bool hasSoundBib(const ImportLine& line, const Form& form)
{
    const auto bib = std::ranges::find(form, racedata::findColumn<Rider>("dorsal"));
    return bib == form.end() || isBibField(line.field(int(bib - form.begin()) + 1));
}

// ---- The federation's registration

void storeRegistration(Import& intake)
{
    static const Form form = formOf({"", "dorsal", "nom", "cognom1", "cognom2", "", "categoria", "nacio", "",
        "llicencia", "DNI", "", "codiUCI", "", "", "", "club", "publicitat", "nTransponder", "", "clas1", "clas2",
        "clas3", "clas4", "federado", "competicion", "preinscrito", "eMail", "mobil", "sexe"});
    constexpr int upToIdentity = 11;
    IdentityNumbers identities(intake);
    intake.each(
        [&](const ImportLine& line) -> Refusal {
            if (line.isCut && line.fields.size() < qsizetype(form.size()))
                return text::lineIsCut;
            if (line.fields.size() < upToIdentity)
                return text::lineHasOtherForm;
            if (!hasSoundBib(line, form))
                return text::lineHasWrongBib;
            Rider rider = riderOf(line, form);
            rider.sexe = letterOfSex(rider.sexe);
            fillIn(rider.nacio, rider.codiUCI.left(3));
            complete(rider);
            rider.numCursa = intake.target.numCursa;
            return identities.add(rider, intake, line);
        },
        1);
}

// ---- Rows of a spreadsheet

/// "Fecha", "Data naixement", "Fecha de nacimiento"
const QRegularExpression birthHeading("^(data|fecha)((de)?(naixement|nacimiento))?$");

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

QString pastedColumn(const QString& heading)
{
    static const std::vector<PastedHeading> others = {{"provincia", "federacio"}, {"tarvenca"}};
    const QString key = common::titleKey(heading);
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

/// At the second blank, or at the only one; behind the first word that is a name, if that comes later.
void splitSurnames(Rider& rider)
{
    const QStringList words = rider.cognom1.simplified().split(u' ');
    const auto name = std::ranges::find_if_not(words, isParticle);
    const qsizetype first = std::max<qsizetype>(words.size() > 2 ? 2 : 1, name - words.begin() + 1);
    rider.cognom1 = words.mid(0, first).join(u' ');
    rider.cognom2 = words.mid(first).join(u' ');
}

/// Where the first row says that everything stands.
class PastedForm {
public:
    explicit PastedForm(const ImportLine& headings)
    {
        QStringList names, keys;
        for (const QString& heading : headings.fields) {
            names.append(pastedColumn(heading));
            keys.append(common::titleKey(heading));
        }
        surnames_ = int(keys.indexOf("cognoms")) + 1;
        // Beside it "Fecha" alone is that of something else.
        static const QRegularExpression wholeHeading("^(data|fecha)(de)?(naixement|nacimiento)$");
        const qsizetype named = keys.indexOf(wholeHeading);
        birth_ = int(named >= 0 ? named : keys.indexOf(birthHeading)) + 1;
        form_ = formOf(names);
    }

    const Form& form() const { return form_; }
    QString birthOf(const ImportLine& line) const { return line.field(birth_); }
    Rider riderOf(const ImportLine& line) const
    {
        Rider rider = imports::riderOf(line, form_);
        if (!line.field(surnames_).isEmpty())
            splitSurnames(rider);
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

/// By the first letters of "Hombre" and "Mujer". Without an "H" the "M" is a man's, as in our own lists.
bool tellsWomenByM(const ImportLines& lines, const Form& form)
{
    const int place = int(std::ranges::find(form, racedata::findColumn<Rider>("sexe")) - form.begin()) + 1;
    const auto isMan = [place](const ImportLine& line) { return line.field(place).toUpper() == u'H'; };
    const auto isWoman = [place](const ImportLine& line) { return letterOfSex(line.field(place)) == u'F'; };
    return std::ranges::any_of(lines, isMan) && std::ranges::none_of(lines, isWoman);
}

/// Of whom neither his category nor his age is known.
const QString usualCategory = "ELITE";

bool tellsCategories(const Form& form)
{
    return holds(form, "categoria") || holds(form, "codiUCI");
}

void storePastedRows(Import& intake)
{
    const PastedForm form(intake.lines.front());
    checkHeadings(intake.lines.front().fields, form.form());
    nameUnknown(intake, form.form());
    const bool womenAreM = tellsWomenByM(intake.lines, form.form());
    const racedata::CategoryNames categories(intake.transaction);
    const EntryOffer& offer = intake.target.offer;
    IdentityNumbers identities(intake);

    intake.each(
        [&](const ImportLine& line) -> Refusal {
            if (!hasSoundBib(line, form.form()))
                return text::lineHasWrongBib;
            Rider rider = form.riderOf(line);
            rider.sexe = womenAreM && rider.sexe.toUpper() == u'M' ? "F" : letterOfSex(rider.sexe);
            fillIn(rider.nacio, QStringLiteral("ESP"));
            if (const QString date = form.birthOf(line); !date.isEmpty()) {
                const QString digits = birthDigits(date, QDate::currentDate().year());
                if (digits.isEmpty())
                    return text::lineHasNoDate;
                rider.codiUCI = rider.nacio.left(3) + digits;
            }
            fillIn(
                rider.categoria, categoryOfAge(offer.categories, rider.codiUCI, offer.season, rider.sexe, offer.raced));
            const bool isUnknown = rider.categoria.isEmpty();
            fillIn(rider.categoria, usualCategory);
            rider.categoria = categories.codeOf(rider.categoria);
            complete(rider);
            if (rider.DNI.isEmpty())
                rider.DNI = identities.placeholderFor(rider);
            fillIn(rider.llicencia, rider.DNI);
            rider.DNI = racedata::withoutLastLetters(rider.DNI);
            fillIn(rider.codiUCI, rider.DNI);
            const Refusal refusal = identities.add(rider, intake, line);
            if (refusal.isEmpty() && isUnknown && tellsCategories(form.form()))
                intake.remark(line, text::enteredWithoutCategory.with(usualCategory));
            return refusal;
        },
        1);
}

// ---- Our own copies

/// The titles of our own files name the columns.
Form formOfTitles(QStringList titles)
{
    for (QString& title : titles)
        if (title == "UCI-ID")
            title = "llicencia";
    return formOf(titles);
}

/// What these files do not hold, and a rider who comes back from them keeps.
const QStringList keptFields = {"fecha", "hora", "difTemps", "copiaDNI", "nomUCI", "llocsUCI", "llocsUCIM", "tarvenca"};

/// "0" is how the files say that there is no transponder.
Rider copiedRider(const ImportLine& line, const Form& form)
{
    Rider rider = riderOf(line, form);
    if (rider.nTransponder == u'0')
        rider.nTransponder.clear();
    return rider;
}

/// `before` is his row as it was, in this table or in its backup.
void keepTheRest(const Import& intake, const Rider& rider, const QString& table, int before)
{
    const QString columns = keptFields.join(u',');
    intake.transaction.run(QString("UPDATE %1 SET (%2)=(SELECT %2 FROM %3 WHERE id=?) WHERE id=?")
                               .arg(platform::quotedName(intake.table), columns, platform::quotedName(table)),
        {before, rider.id});
}

void storeTextCopy(Import& intake)
{
    backUp(intake);
    static const Form form = formOfTitles(platform::csvTitles(textCopyColumns()).front().split(u','));
    constexpr int shortForm = 23, order = 3, bib = 4;

    QHash<QString, int> first;
    ImportLines once;
    for (const ImportLine& line : intake.lines)
        if (!first.contains(line.text)) {
            first.insert(line.text, line.number);
            once.push_back(line);
        }
    const auto riderOfLine = [](const ImportLine& line) { return copiedRider(line, form); };
    const auto pairs
        = pairedWith(intake.transaction, intake.table, once, riderOfLine, racedata::PairedRiders::Lists::ofOneRace);
    const racedata::IdentityIndex before = rowsByIdentity(intake.transaction, intake.table);

    intake.each([&](const ImportLine& line) -> Refusal {
        if (line.isCut)
            return text::lineIsCut;
        if (line.fields.size() < shortForm || line.fields.size() > qsizetype(form.size())
            || !isBibField(line.field(order)) || !isBibField(line.field(bib)))
            return text::lineHasOtherForm;
        if (first[line.text] != line.number)
            return text::lineRepeats.with(first[line.text]);

        Rider rider = riderOfLine(line);
        const auto row = pairs.rowOf(line.number);
        if (row) {
            const Rider listed = *racedata::findRider(intake.transaction, intake.table, *row);
            keepNumbers(rider, listed, {&Rider::llicencia, &Rider::DNI});
            keepLetters(rider, listed);
        }
        if (const Refusal fault = intake.add(rider); !fault.isEmpty())
            return fault;
        if (row) {
            keepTheRest(intake, rider, intake.table, *row);
            racedata::esborra(intake.transaction, intake.table, Condition::rider(*row));
        }
        if (std::ranges::any_of(before.of(rider.DNI), [&](int id) { return !pairs.isSomebodys(id); }))
            intake.remark(line, text::lineRepeatsIdentity.with(rider.DNI));
        return {};
    });
}

ImportLines readSheet(const QString& path)
{
    ImportLines lines;
    for (platform::WorkbookRow& row : platform::readWorkbook(path)) {
        for (QString& cell : row.cells)
            cell = cell.trimmed();
        lines.push_back({row.number, row.cells.join(u',').simplified(), row.cells});
    }
    return lines;
}

void storeWorkbook(Import& intake)
{
    const QStringList& titles = intake.lines.front().fields;
    for (const char* needed : {"Dorsal", "Cognom1"})
        if (!titles.contains(QLatin1String(needed), Qt::CaseInsensitive))
            throw platform::Failure(text::headingMissing.with(needed));
    const Form form = formOfTitles(titles);
    nameUnknown(intake, form);
    const auto riderOfLine = [&](const ImportLine& line) { return copiedRider(line, form); };
    const bool hasBackup = intake.transaction.database().hasTable(racedata::automaticBackup);
    const QString before = hasBackup ? racedata::automaticBackup : intake.table;
    const auto pairs
        = pairedWith(intake.transaction, before, intake.lines, riderOfLine, racedata::PairedRiders::Lists::ofOneRace);
    IdentityNumbers identities(intake);
    intake.each(
        [&](const ImportLine& line) {
            Rider rider = riderOfLine(line);
            rider.sexe = letterOfSex(rider.sexe);
            if (rider.copa == u'*') // the legs of a relay stay
                rider.copa.clear();
            const Refusal refusal = identities.add(rider, intake, line);
            // He was in the list before, and stays there.
            if (refusal.isEmpty() && !hasSoundBib(line, form))
                intake.remark(line, text::lineHasWrongBib);
            if (const auto row = pairs.rowOf(line.number); row && refusal.isEmpty())
                keepTheRest(intake, rider, before, *row);
            return refusal;
        },
        1);
}

}

int pastedAgain(const platform::Database& database, const QString& table, const ImportLines& lines)
{
    if (lines.empty())
        return 0;
    const PastedForm form(lines.front());
    const auto riderOfLine = [&](const ImportLine& line) { return form.riderOf(line); };
    const IdentityNumbers identities(database, table);
    const auto pairs = pairedWith(database, table, lines, riderOfLine, racedata::PairedRiders::Lists::ofAnyRaces);
    return int(std::count_if(lines.begin() + 1, lines.end(),
        [&](const ImportLine& line) { return pairs.rowOf(line.number) || identities.has(riderOfLine(line).DNI); }));
}

QStringList lostByPasting(const ImportLines& lines)
{
    if (lines.empty())
        return {};
    const PastedForm form(lines.front());
    QStringList lost;
    if (const QStringList unknown = unknownHeadings(lines.front(), form.form()); !unknown.isEmpty())
        lost.append(text::pastedColumnsLeftOut.with(quoted(unknown)));
    QStringList missing;
    for (const char* name : {"nom", "cognom1"})
        if (!holds(form.form(), name))
            missing.append(name);
    if (!missing.isEmpty())
        lost.append(text::pastedWithoutNames.with(quoted(missing)));
    if (!tellsCategories(form.form()))
        lost.append(text::pastedWithoutCategories.with(usualCategory));
    return lost;
}

// clang-format off
const ImportFormat registration{.store = storeRegistration, .separator = u';', .question = {{text::inscripcioDeLaZkr, text::estaOpcioLlegueixFitxerCsvGenerat}}};
const ImportFormat pastedRows{.store = storePastedRows, .separator = u'\t', .question = {{text::ampegarDadesExcel, text::continuesCarregarasDadesAmpegades, {}, toldHeadings()}}};
const ImportFormat textCopy{.store = storeTextCopy, .filter = "Texto (*.txt *.TXT)", .resetsResults = true};
const ImportFormat workbook{.store = storeWorkbook, .filter = "Excel (*.xlsx *.XLSX)", .fileName = "inscripcio.xlsx", .reader = readSheet, .replaces = true};
// clang-format on
}
