#include "riders/exchange/rider_files.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/tables/workbook_reader.h"
#include "platform/text/codepage.h"
#include "platform/text/numbers.h"
#include "platform/texts.h"
#include "racedata/backups.h"
#include "racedata/entries/identities.h"
#include "racedata/entries/transponders.h"
#include "racedata/masters/passed_riders.h"
#include "riders/exchange/export_files.h"
#include "riders/texts.h"

#include <QRegularExpression>
#include <QtEndian>

namespace riders::imports {

using racedata::Condition;
using racedata::Rider;
using Refusal = Import::Refusal;

namespace {

/// The column of each field of a line, from the first on; none for a field that is not read.
using Form = racedata::Columns<Rider>;

Form formOf(const QStringList& names)
{
    Form form;
    for (const QString& name : names)
        form.push_back(racedata::findColumn<Rider>(name));
    return form;
}

/// Columns whose heading says nothing to us are left out, and the operator reads which.
void nameUnknown(Import& intake, const Form& form)
{
    const ImportLine& headings = intake.lines.front();
    for (size_t place = 0; place < form.size(); ++place)
        if (const QString& heading = headings.fields[qsizetype(place)]; !form[place] && !heading.isEmpty())
            intake.remark(headings, text::headingNotKnown.with(heading));
}

/// An empty field leaves its column as it is.
Rider riderOf(const ImportLine& line, const Form& form)
{
    constexpr double largest = 1e9;
    Rider rider;
    for (size_t i = 0; i < std::min(form.size(), size_t(line.fields.size())); ++i) {
        const QString& field = line.fields[qsizetype(i)];
        if (!form[i] || field.isEmpty())
            continue;
        if (const auto* words = std::get_if<QString Rider::*>(&form[i]->member))
            rider.** words = field;
        else if (const auto* number = std::get_if<int Rider::*>(&form[i]->member))
            rider.** number = qRound(std::clamp(platform::leadingNumber(field), -largest, largest));
    }
    return rider;
}

void fillIn(QString& field, const QString& otherwise)
{
    if (field.isEmpty())
        field = otherwise;
}

/// What every rider from outside needs.
void complete(Rider& rider)
{
    fillIn(rider.club, rider.publicitat);
    fillIn(rider.club, QStringLiteral("NO CLUB"));
    fillIn(rider.publicitat, rider.club);
    fillIn(rider.abrClub, rider.publicitat.left(3));
    fillIn(rider.caducitat, racedata::inactiveTransponder);
}

bool isBibField(const QString& field)
{
    return field.isEmpty() || platform::parseWhole(field);
}

/// Riders who are replaced lose their results.
void backUp(Import& intake)
{
    if (!intake.transaction.database().isEmpty(intake.table))
        racedata::copiaSeguretatTaula(intake.transaction, intake.table, racedata::automaticBackup);
}

/// Those of the table, whoever its list shows, and of the lines read so far; the letter at the end may be missing.
/// Riders who bring none get one that nobody has.
class IdentityNumbers {
public:
    IdentityNumbers(const platform::Database& database, const QString& table)
    {
        database.each("SELECT DNI FROM " + platform::quotedName(table), {},
            [this](const platform::Row& row) { taken_.insert(keyOf(row.text(0))); });
    }
    explicit IdentityNumbers(const Import& intake)
        : IdentityNumbers(intake.transaction.database(), intake.table)
    {
    }

    bool has(const QString& DNI) const { return !DNI.isEmpty() && taken_.contains(keyOf(DNI)); }

    /// Two riders with one number are stored, but the operator reads it: whatever finds one by it finds both.
    /// Who rides in several races of an event stands there once for each.
    void take(const Rider& rider, Import& intake, const ImportLine& line)
    {
        if (rider.numCursa == 0 && has(rider.DNI))
            intake.remark(line, text::lineRepeatsIdentity.with(rider.DNI));
        taken_.insert(keyOf(rider.DNI));
    }

    QString placeholderFor(const Rider& rider)
    {
        using racedata::makeshiftIdentity;
        QString number = rider.dorsal == 0 ? makeshiftIdentity(next_)
            : rider.codiUCI.isEmpty()      ? makeshiftIdentity(rider.dorsal)
                                           : rider.codiUCI;
        while (has(number))
            number = makeshiftIdentity(++next_);
        return number;
    }

    /// For who comes from another list with a number that somebody here has already.
    void renew(Rider& rider)
    {
        racedata::renewMakeshift(rider, [this](const QString& number) { return has(number); });
        taken_.insert(keyOf(rider.DNI));
    }

private:
    static QString keyOf(const QString& DNI)
    {
        const QString number = racedata::withoutLastLetters(DNI);
        return number.isEmpty() ? DNI.trimmed().toUpper() : number;
    }

    QSet<QString> taken_;
    int next_ = racedata::highestBib + 1;
};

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
            fillIn(rider.nacio, rider.codiUCI.left(3));
            complete(rider);
            rider.numCursa = intake.target.numCursa;
            const Refusal refusal = intake.add(rider);
            if (refusal.isEmpty())
                identities.take(rider, intake, line);
            return refusal;
        },
        1);
}

// ---- Rows of a spreadsheet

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

/// A heading is known with a small letter or a capital in front.
QString pastedColumn(const QString& heading)
{
    static const std::vector<PastedHeading> others = {
        {"uci-id", "llicencia"}, {"DNI-Lletra", "DNI"}, {"provincia", "federacio"}, {"email", "eMail"}, {"tarvenca"}};
    for (const auto* headings : {&pastedHeadings(), &others})
        for (const PastedHeading& each : *headings)
            if (heading.mid(1) == each.heading.mid(1) && heading.left(1).toLower() == each.heading.left(1).toLower())
                return each.column.isEmpty() ? each.heading : each.column;
    return {};
}

/// "15/03/1990", "15/3/90" or "1990" as a UCI code has it: "19900315", "19900000". Empty for anything else.
QString birthDigits(const QString& date, int thisYear)
{
    static const QRegularExpression form(R"(^(?:(\d\d?)[/.-](\d\d?)[/.-])?(\d{4}|\d\d)$)");
    const auto match = form.match(date);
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

/// At the second blank, or at the only one.
void splitSurnames(Rider& rider)
{
    const QStringList words = rider.cognom1.simplified().split(u' ');
    const int first = words.size() > 2 ? 2 : 1;
    rider.cognom1 = words.mid(0, first).join(u' ');
    rider.cognom2 = words.mid(first).join(u' ');
}

/// Where the first row says that everything stands.
class PastedForm {
public:
    explicit PastedForm(const ImportLine& headings)
        : surnames_(placeOf(headings, "[Cc]ognoms"))
        , birth_(placeOf(headings, "[Ff]echa|[Dd]ata"))
    {
        QStringList names;
        for (const QString& heading : headings.fields)
            names.append(pastedColumn(heading));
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
    static int placeOf(const ImportLine& headings, const char* pattern)
    {
        return int(headings.fields.indexOf(QRegularExpression(pattern))) + 1;
    }

    int surnames_;
    int birth_;
    Form form_;
};

void storePastedRows(Import& intake)
{
    const PastedForm form(intake.lines.front());
    if (std::ranges::all_of(form.form(), [](const auto* column) { return !column; }))
        throw platform::Failure(text::noKnownHeading);
    nameUnknown(intake, form.form());
    IdentityNumbers identities(intake);

    intake.each(
        [&](const ImportLine& line) -> Refusal {
            if (!hasSoundBib(line, form.form()))
                return text::lineHasWrongBib;
            Rider rider = form.riderOf(line);
            fillIn(rider.nacio, QStringLiteral("ESP"));
            if (const QString date = form.birthOf(line); !date.isEmpty()) {
                const QString digits = birthDigits(date, QDate::currentDate().year());
                if (digits.isEmpty())
                    return text::lineHasNoDate;
                rider.codiUCI = rider.nacio.left(3) + digits;
            }
            fillIn(rider.categoria, QStringLiteral("ELITE"));
            complete(rider);
            if (rider.DNI.isEmpty())
                rider.DNI = identities.placeholderFor(rider);
            fillIn(rider.llicencia, rider.DNI);
            rider.DNI = racedata::withoutLastLetters(rider.DNI);
            fillIn(rider.codiUCI, rider.DNI);
            const Refusal refusal = intake.add(rider);
            if (refusal.isEmpty())
                identities.take(rider, intake, line);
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

void storeTextCopy(Import& intake)
{
    backUp(intake);
    static const Form form = formOfTitles(platform::csvTitles(textCopyColumns()).front().split(u','));
    constexpr int shortForm = 23, order = 3, bib = 4;

    // Only riders who were there before are replaced, so that no line takes another's rider away.
    QMultiHash<QString, int> byLicence, byDNI;
    QHash<int, QString> names;
    intake.transaction.database().each(
        "SELECT id,llicencia,DNI,nom||','||cognom1 FROM " + platform::quotedName(intake.table), {},
        [&](const platform::Row& row) {
            byLicence.insert(row.text(1).trimmed().toUpper(), row.number(0));
            byDNI.insert(row.text(2).trimmed().toUpper(), row.number(0));
            names.insert(row.number(0), row.text(3));
        });
    byDNI.remove(QString());
    QSet<int> replaced;
    QHash<QString, int> seen;
    const QString keep = QString("UPDATE %1 SET (%2)=(SELECT %2 FROM %1 WHERE id=?) WHERE id=?")
                             .arg(platform::quotedName(intake.table), keptFields.join(u','));

    intake.each([&](const ImportLine& line) -> Refusal {
        if (line.isCut)
            return text::lineIsCut;
        if (line.fields.size() < shortForm || line.fields.size() > qsizetype(form.size())
            || !isBibField(line.field(order)) || !isBibField(line.field(bib)))
            return text::lineHasOtherForm;
        if (const int first = seen.value(line.text))
            return text::lineRepeats.with(first);
        seen.insert(line.text, line.number);

        Rider rider = copiedRider(line, form);
        if (const Refusal fault = intake.add(rider); !fault.isEmpty())
            return fault;
        QList<int> before = rider.llicencia.isEmpty() ? byDNI.values(rider.DNI.toUpper())
                                                      : byLicence.values(rider.llicencia.toUpper());
        const auto isAnother = [&](int id) { return names[id] != rider.nom + u',' + rider.cognom1; };
        if (!std::ranges::all_of(before, isAnother))
            before.removeIf(isAnother);
        for (const int id : before)
            if (!replaced.contains(id)) { // its id may be a new rider's by now
                replaced.insert(id);
                intake.transaction.run(keep, {id, rider.id});
                racedata::esborra(intake.transaction, intake.table, Condition::rider(id));
            }
        if (std::ranges::any_of(
                byDNI.values(rider.DNI.toUpper()), [&](int id) { return !replaced.contains(id) && isAnother(id); }))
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
    IdentityNumbers identities(intake);
    intake.each(
        [&](const ImportLine& line) {
            Rider rider = copiedRider(line, form);
            if (rider.copa == u'*') // the legs of a relay stay
                rider.copa.clear();
            const Refusal refusal = intake.add(rider);
            if (refusal.isEmpty()) {
                identities.take(rider, intake, line);
                // He was in the list before, and stays there.
                if (!hasSoundBib(line, form))
                    intake.remark(line, text::lineHasWrongBib);
            }
            return refusal;
        },
        1);
    if (intake.transaction.database().hasTable(racedata::automaticBackup))
        intake.transaction.run(QString("UPDATE %1 SET (%2)=(old.%3) FROM %4 AS old WHERE old.DNI=%1.DNI AND "
                                       "old.numCursa=%1.numCursa AND old.DNI<>'' AND (old.nom||old.cognom1="
                                       "%1.nom||%1.cognom1 OR old.DNI NOT IN (SELECT DNI FROM %4 GROUP BY "
                                       "DNI,numCursa HAVING count(*)>1))")
                                   .arg(platform::quotedName(intake.table), keptFields.join(u','),
                                       keptFields.join(",old."), platform::quotedName(racedata::automaticBackup)));
}

// ---- The MS-DOS program

const QStringList oldFields = {"", "copa", "", "dorsal", "nom", "cognom1", "cognom2", "categoria", "nacio", "llicencia",
    "DNI", "codiUCI", "club", "abrClub", "publicitat", "clas1", "clas2", "clas3", "clas4", "federacio"};

/// Each record as a line of `oldFields` without the last of them, which only the text file has.
ImportLines oldRecords(const QByteArray& bytes)
{
    constexpr int length = 347, bibAt = 3;
    static constexpr std::pair<int, int> texts[] = {{5, 12}, {17, 11}, {28, 11}, {39, 5}, {137, 3}, {44, 12}, {56, 12},
        {68, 12}, {83, 25}, {80, 3}, {108, 25}, {133, 1}, {134, 1}, {135, 1}, {136, 1}};
    ImportLines lines;
    for (qsizetype at = 0; at < bytes.size(); at += length) {
        ImportLine line{int(lines.size()) + 1, {}, {}, at + length > bytes.size()};
        if (!line.isCut) {
            line.fields = {{}, {}, {}, QString::number(qFromLittleEndian<qint16>(bytes.constData() + at + bibAt))};
            for (const auto& [offset, width] : texts)
                line.fields.append(platform::fromMsDos(bytes.mid(at + offset, width).replace('\0', ' ')).trimmed());
            line.text = line.fields.join(u' ').trimmed();
        }
        lines.push_back(line);
    }
    return lines;
}

ImportLines readOldFile(const QString& path)
{
    if (!path.endsWith(".txt", Qt::CaseInsensitive))
        return oldRecords(platform::readBytes(path).value_or(QByteArray()));
    ImportLines lines = linesOf(foreignText(path, platform::fromForeignOrMsDos), u',');
    for (ImportLine& line : lines)
        line.isCut = line.fields.size() != oldFields.size();
    return lines;
}

/// "AL-14" is a child born in 2014.
void takeYouthCategory(Rider& rider, int year)
{
    static constexpr struct {
        const char* begins;
        const char* code;
        int age; ///< in its first year
    } youth[] = {{"AL", "ALE-", 11}, {"IN", "INF-", 13}, {"FA", "FAL-", 11}, {"FI", "FIN-", 13}};
    rider.sexe = "M";
    for (const auto& [begins, code, age] : youth) {
        if (!rider.categoria.startsWith(begins))
            continue;
        rider.sexe = begins[0] == 'F' ? "F" : "M";
        const QString born = rider.categoria.mid(3, 2);
        for (const int season : {1, 2})
            if (born == QString::number(year - age - season + 1).right(2))
                rider.categoria = code + QString::number(season);
        return;
    }
}

void storeOldFile(Import& intake)
{
    static const Form form = formOf(oldFields);
    static const QHash<QString, QString> renamed = {{"CS-A", "CSPOR"}, {"CT", "CLTUR"}};
    intake.each([&](const ImportLine& line) -> Refusal {
        if (line.isCut || !isBibField(line.field(4)))
            return text::lineHasOtherForm;
        Rider rider = riderOf(line, form);
        for (const auto name :
            {&Rider::nom, &Rider::cognom1, &Rider::cognom2, &Rider::club, &Rider::abrClub, &Rider::publicitat})
            (rider.*name).replace(u',', u'.');
        if (const bool isRecord = line.fields.size() < oldFields.size(); isRecord) {
            for (const auto mark : {&Rider::clas1, &Rider::clas2, &Rider::clas3, &Rider::clas4})
                if (rider.*mark != u'*')
                    (rider.*mark).clear();
            rider.categoria = renamed.value(rider.categoria, rider.categoria);
        } else {
            takeYouthCategory(rider, QDate::currentDate().year());
            fillIn(rider.publicitat, rider.club);
            fillIn(rider.nacio, rider.codiUCI.left(3));
            fillIn(rider.abrClub, rider.publicitat.left(3));
            rider.federado = "F";
            rider.competicion = "C";
        }
        return intake.add(rider);
    });
}

// ---- Other databases

/// What a rider takes along into another race.
const QStringList entryFields
    = {"dorsal", "cognom1", "cognom2", "nom", "DNI", "copa", "categoria", "nacio", "llicencia", "codiUCI", "club",
        "abrClub", "publicitat", "clas1", "clas2", "clas3", "clas4", "fecha", "nTransponder", "nCurtTransponder",
        "federado", "competicion", "preinscrito", "federacio", "eMail", "mobil", "caducitat", "sexe", "talla", "pagat",
        "puntsUCI", "puntsUCIM", "puntsTORV", "puntsVK", "numCursa", "idOCI", "codiPagament"};
const QStringList databaseFields = entryFields + QStringList{"orden", "difTemps", "retirat", "etapaRet"};

ImportLines readDatabase(const QString& path)
{
    const platform::Database database(path, platform::Database::Mode::readOnly);
    const QStringList there = database.columns(tables::riders);
    if (there.isEmpty())
        throw platform::Failure(text::databaseOfOtherKind.with(path));
    QStringList selected;
    for (const QString& column : databaseFields)
        selected.append(there.contains(column, Qt::CaseInsensitive) ? column : "''");
    int number = 0;
    return database.read(
        "SELECT " + selected.join(u',') + " FROM master ORDER BY id", {}, [&](const platform::Row& row) {
            ImportLine line{++number, {}, {}};
            for (int place = 0; place < selected.size(); ++place)
                line.fields.append(row.text(place).trimmed());
            line.text = line.fields.mid(0, 5).join(u' ');
            return line;
        });
}

Rider databaseRider(const ImportLine& line)
{
    static const Form form = formOf(databaseFields);
    return riderOf(line, form);
}

/// Those who are in the list take these columns; the others are added, or left out.
void mergeRiders(Import& intake, const QStringList& names, bool adds)
{
    const auto columns = racedata::columnsNamed<Rider>(names);
    const racedata::KnownRiders known(intake.transaction, intake.table);
    IdentityNumbers identities(intake);
    QHash<int, int> takenBy;
    intake.each([&](const ImportLine& line) -> Refusal {
        Rider rider = databaseRider(line);
        QList<int> rows = known.rowsOf(rider);
        if (rows.isEmpty() && !adds)
            return text::lineFindsNobody;
        if (rows.isEmpty()) {
            identities.renew(rider);
            return intake.add(rider);
        }
        // Who stands twice in both lists, as for two races of a day, keeps both entries.
        std::ranges::sort(rows);
        if (rows.size() > 1)
            std::ranges::stable_partition(rows, [&](int id) {
                const Rider there = *racedata::findRider(intake.transaction, intake.table, id);
                return there.cognom1 == rider.cognom1 && there.nom == rider.nom;
            });
        const auto free = std::ranges::find_if(rows, [&](int id) { return !takenBy.contains(id); });
        if (free == rows.end())
            return text::lineRepeats.with(takenBy[rows.front()]);
        takenBy.insert(rider.id = *free, line.number);
        const Rider before = *racedata::findRider(intake.transaction, intake.table, rider.id);
        changeRow(intake.transaction, intake.table, before, rider, columns);
        return {};
    });
}

QStringList mergedFields()
{
    QStringList names = entryFields;
    names.removeAll("DNI");
    return names;
}

void storeMergedRace(Import& intake)
{
    mergeRiders(intake, mergedFields(), true);
}

void storeNewRace(Import& intake)
{
    backUp(intake);
    mergeRiders(intake,
        mergedFields() << "orden"
                       << "difTemps",
        true);
    racedata::inicialitzaResultats(intake.transaction, intake.table, intake.target.resets);
}

void storeSeriesMaster(Import& intake)
{
    const int status = int(databaseFields.indexOf("retirat")) + 1;
    intake.each([&](const ImportLine& line) {
        Rider rider = databaseRider(line);
        const Refusal why = intake.add(rider);
        // Who has left a stage race does not start again.
        if (why.isEmpty() && intake.target.resets.voltes)
            intake.transaction.run(
                "UPDATE master SET retirat=?,etapaRet=? WHERE id=?", {line.field(status), rider.etapaRet, rider.id});
        return why;
    });
    racedata::tornaNoArribats(intake.transaction, intake.table, intake.target.resets);
}

template <int number>
void storeMarks(Import& intake)
{
    mergeRiders(intake, {"clas" + QString::number(number)}, false);
}

ImportFormat ofDatabase(void (*store)(Import&))
{
    return {.store = store, .filter = "ACCESS (*.mdb *.MDB)", .fileName = "cursa.mdb", .reader = readDatabase};
}
}

int pastedAgain(const platform::Database& database, const QString& table, const ImportLines& lines)
{
    if (lines.empty())
        return 0;
    const PastedForm form(lines.front());
    const IdentityNumbers identities(database, table);
    const racedata::KnownRiders known(database, table);
    return int(std::count_if(lines.begin() + 1, lines.end(), [&](const ImportLine& line) {
        const Rider rider = form.riderOf(line);
        return rider.DNI.isEmpty() ? known.findWithoutIdentity(rider).has_value() : identities.has(rider.DNI);
    }));
}

// clang-format off
const ImportFormat registration{.store = storeRegistration, .separator = u';', .question = {{text::inscripcioDeLaZkr, text::estaOpcioLlegueixFitxerCsvGenerat}}};
const ImportFormat pastedRows{.store = storePastedRows, .separator = u'\t', .question = {{text::ampegarDadesExcel, text::continuesCarregarasDadesAmpegades, {}, toldHeadings()}}};
const ImportFormat textCopy{.store = storeTextCopy, .filter = "Texto (*.txt *.TXT)", .resetsResults = true};
const ImportFormat workbook{.store = storeWorkbook, .filter = "Excel (*.xlsx *.XLSX)", .fileName = "inscripcio.xlsx", .reader = readSheet, .replaces = true};
const ImportFormat oldFile{.store = storeOldFile, .filter = "MS-DOS (*.dat *.DAT *.ins *.INS *.txt *.TXT)", .folder = &common::Folders::unitat, .within = "Gorven33", .fileName = "general.dat", .reader = readOldFile, .replaces = true};
const ImportFormat otherRaceAsNew = ofDatabase(storeNewRace);
const ImportFormat otherRaceMerged = ofDatabase(storeMergedRace);
const ImportFormat seriesMaster{.store = storeSeriesMaster, .reader = readDatabase, .replaces = true};
const std::array<ImportFormat, 4> specialMarks = {ofDatabase(storeMarks<1>), ofDatabase(storeMarks<2>), ofDatabase(storeMarks<3>), ofDatabase(storeMarks<4>)};
// clang-format on
}
