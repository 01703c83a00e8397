#include "riders/exchange/export_files.h"

#include "common/values/times.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/row_of.h"
#include "platform/text/numbers.h"
#include "racedata/categories/category_of_rider.h"
#include "riders/entry/nations.h"

namespace riders {

using platform::CsvColumns;
using platform::joined;
using R = ListedRider;

namespace {

/// With a blank in the place of the sign.
auto signedNumber(int R::*column)
{
    return [column](const R& rider) { return (rider.*column < 0 ? "" : " ") + QString::number(rider.*column); };
}

auto trimmed(QString R::*column)
{
    return [column](const R& rider) { return (rider.*column).trimmed(); };
}

auto uciPlace(int R::*column)
{
    return [column](const R& rider) { return rider.*column == 999 ? 0 : rider.*column; };
}

QString transponderOf(const R& rider)
{
    return rider.nTransponder.isEmpty() ? "0" : rider.nTransponder;
}

QString surnamesOf(const R& rider)
{
    return QString(rider.cognom1.trimmed() + u' ' + rider.cognom2.trimmed()).trimmed();
}

auto sexAs(const char* man, const char* woman)
{
    return [=](const R& rider) { return QString(racedata::isWoman(rider) ? woman : man); };
}

/// "15/01/1990"; nothing while only the year is known. Those who have no UCI code carry their identity number in its
/// place.
QString birthDateOf(const R& rider)
{
    const QString code = rider.codiUCI.trimmed();
    const QDate born = racedata::anyNaixement(code) ? QDate::fromString(code.mid(3), "yyyyMMdd") : QDate();
    return born.toString("dd/MM/yyyy");
}

QString birthYearOf(const R& rider)
{
    const auto year = racedata::anyNaixement(rider.codiUCI.trimmed());
    return year ? QString::number(*year) : QString();
}

QString federatedOf(const R& rider)
{
    const QString mark = rider.federado.trimmed();
    return mark.isEmpty() || mark == u'F' ? "SI" : mark == u'N' ? "NO" : "";
}

QString nacionalitat(const R& rider, const QHash<QString, QString>& names)
{
    QString code = rider.codiUCI.left(3);
    if (!std::ranges::all_of(code, [](QChar sign) { return sign.isLetter(); }))
        code = rider.nacio.trimmed();
    return names.value(code, code.isEmpty() || code == "ESP" ? "ESPAÑOLA" : code);
}

// clang-format off
CsvColumns<R> federationColumns(const QString& raceCategory, const QHash<QString, QString>& nations)
{
    return {
        {"", &R::dorsal}, {"", &R::DNI}, {"", &R::nom},
        {"", [](const R& rider) { return QString(rider.cognom1.trimmed() + u' ' + rider.cognom2.trimmed()); }},
        {"", birthDateOf},
        {"", [](const R& rider) { return racedata::nomCategoria(rider.categoria); }},
        {"", federatedOf}, {"", trimmed(&R::publicitat)},
        {"", [nations](const R& rider) { return nacionalitat(rider, nations); }},
        {"", sexAs("H", "M")}, {"", ""}, {"", ""},
        {"", [raceCategory](const R&) { return raceCategory; }},
        {"", ""},
    };
}

/// Both UCI files have the number of the row in front of these.
CsvColumns<R> uciColumns()
{
    return {{"", &R::dorsal}, {"", &R::llicencia}, {"", surnamesOf}, {"", trimmed(&R::nom)}, {"", trimmed(&R::nacio)},
        {"", trimmed(&R::publicitat)}, {"", sexAs("M", "W")}, {"", ""}};
}

CsvColumns<R> uciPointsColumns()
{
    return {{"", &R::dorsal}, {"", &R::llicencia}, {"", surnamesOf}, {"", trimmed(&R::nom)}, {"", trimmed(&R::categoria)},
        {"", trimmed(&R::nacio)}, {"", trimmed(&R::publicitat)}, {"", sexAs("M", "W")},
        {"", uciPlace(&R::llocsUCI)}, {"", &R::puntsUCI}, {"", uciPlace(&R::llocsUCIM)}, {"", &R::puntsUCIM},
        {"", signedNumber(&R::puntsTORV)}, {"", signedNumber(&R::puntsVK)},
        {"", [](const R& rider) {
             const auto offset = common::RaceTime::parse(rider.difTemps.trimmed());
             return u' ' + (offset ? offset->text() : u'0' + rider.difTemps.trimmed());
         }}};
}

CsvColumns<R> participantColumns()
{
    const CsvColumns<R> filled = {
        {"Bib", &R::dorsal}, {"LastName", surnamesOf}, {"FirstName", &R::nom},
        {"Year", birthYearOf}, {"Sex", sexAs("M", "F")},
        {"Nation", trimmed(&R::nacio)}, {"Club", trimmed(&R::publicitat)},
        {"License", trimmed(&R::llicencia)}, {"ATF1", trimmed(&R::DNI)}, {"ATF2", trimmed(&R::categoria)},
        {"EMail", &R::eMail}, {"Phone", &R::mobil}, {"Transponder1", &R::nTransponder},
    };
    // clang-format on
    QStringList titles = QString("Bib,Title,LastName,FirstName,DateOfBirth,Year,Sex,Nation,Street,State,ZIP,City,"
                                 "Country,Contest,Club,License,Status,Comment")
                             .split(u',');
    for (const char* kind : {"ATF", "AYN"})
        for (int number = 1; number <= 20; ++number)
            titles.append(kind + QString::number(number));
    titles += QString("EMail,Phone,CellPhone,SendSMS,AccountNo,BranchNo,IBAN,BIC,SEPAMandate,Bank,AccountOwner,"
                      "Transponder1,Transponder2,Time")
                  .split(u',');

    CsvColumns<R> columns;
    for (const QString& title : titles) {
        const auto column = std::ranges::find(filled, title, &platform::CsvColumn<R>::title);
        columns.push_back(column == filled.end() ? platform::CsvColumn<R>(title, "") : *column);
    }
    return columns;
}

}

// clang-format off
const CsvColumns<R>& textCopyColumns()
{
    static const CsvColumns<R> columns = {
        {"Copa", &R::copa}, {"Retirat", "A"}, {"Orden", signedNumber(&R::orden)}, {"Dorsal", signedNumber(&R::dorsal)},
        {"Nom", &R::nom}, {"Cognom1", &R::cognom1}, {"Cognom2", &R::cognom2}, {"Categoria", &R::categoria},
        {"Nacio", &R::nacio}, {"UCI-ID", &R::llicencia}, {"DNI", &R::DNI}, {"codiUCI", &R::codiUCI},
        {"abrClub", &R::abrClub}, {"Club", &R::club}, {"Publicitat", &R::publicitat},
        {"Clas1", &R::clas1}, {"Clas2", &R::clas2}, {"Clas3", &R::clas3}, {"Clas4", &R::clas4},
        {"nTransponder", transponderOf}, {"nCurtTransponder", &R::nCurtTransponder},
        {"federado", &R::federado}, {"Competicion", &R::competicion}, {"Preinscrito", &R::preinscrito},
        {"federacio", &R::federacio}, {"eMail", trimmed(&R::eMail)}, {"mobil", &R::mobil}, {"caducitat", &R::caducitat},
        {"sexe", &R::sexe}, {"talla", &R::talla}, {"pagat", &R::pagat},
        {"puntsUCI", signedNumber(&R::puntsUCI)}, {"puntsUCIM", signedNumber(&R::puntsUCIM)},
        {"puntsTORV", signedNumber(&R::puntsTORV)}, {"puntsVK", signedNumber(&R::puntsVK)},
        {"numCursa", signedNumber(&R::numCursa)}, {"idOCI", signedNumber(&R::idOCI)}, {"codiPagament", &R::codiPagament},
    };
    return columns;
}

QStringList transponderFile(const ListRows& riders, const platform::Reached& reached)
{
    static const CsvColumns<R> columns = {
        {"dorsal", signedNumber(&R::dorsal)}, {"nom", &R::nom}, {"cognom1", &R::cognom1}, {"categoria", &R::categoria},
        {"UCI-ID", &R::llicencia}, {"licencia", &R::DNI}, {"Club", &R::club}, {"Publicidad", &R::publicitat},
        {"Transponder", transponderOf}, {"transponder corto", &R::nCurtTransponder}, {"Federacion", &R::federacio},
        {"Email", &R::eMail}, {"Mobil", &R::mobil}, {"Caducidad Trans.", &R::caducitat}, {"Sexo", sexAs("M", "F")},
    };
    // clang-format on
    QStringList lines = csvTitles(columns);
    walk(riders, reached, [&](const R& rider) { lines.append(csvRow(columns, rider)); });
    return lines;
}

QStringList exportarCorredorsCSV(const ListRows& riders, int selection, const platform::Reached& reached)
{
    static constexpr std::array<std::pair<QString R::*, char16_t>, 9> selections
        = {{{nullptr, 0}, {&R::clas1, u'*'}, {&R::clas2, u'*'}, {&R::clas3, u'*'}, {&R::clas4, u'*'},
            {&R::federado, u'F'}, {&R::federado, u'N'}, {&R::competicion, u'C'}, {&R::competicion, u'P'}}};
    const auto& chosen = selections.at(size_t(selection));
    QStringList lines;
    walk(riders, reached, [&](const R& rider) {
        if (!chosen.first || rider.*chosen.first == QChar(chosen.second))
            lines.append(csvRow(textCopyColumns(), rider));
    });
    return lines;
}

common::WorkbookOrder writeRegistrationFile(RegistrationFile file, const ListRows& riders,
    const common::RegistreCursa& record, const common::Folders& folders, const platform::Reached& reached)
{
    const auto write = [&](const char* name, QStringList lines, const CsvColumns<R>& columns, bool numbered) {
        common::WorkbookOrder order{.source = joined(folders.impresio, name)};
        int row = 0;
        const auto add = [&](const R& rider) {
            ++row;
            if (rider.competicion != u'P')
                lines.append((numbered ? QString::number(row) + u',' : QString()) + csvRow(columns, rider));
        };
        if (walk(riders, reached, add))
            order.writeSource(lines);
        return order;
    };
    switch (file) {
    case RegistrationFile::federation:
        return write("Incripcions_TORV.txt", {},
            federationColumns(record.categoriaCursa.trimmed(), nationNames(folders, "codigos UCI-Española.csv")),
            false);
    case RegistrationFile::uciWithPoints:
        return write("Incripcions_UCI-2.txt", {}, uciPointsColumns(), true);
    case RegistrationFile::uci:
        return write("Incripcions_UCI.txt", {}, uciColumns(), true);
    case RegistrationFile::participants:
        break;
    }
    CsvColumns<R> columns = participantColumns();
    const QStringList titles = csvTitles(columns);
    columns.emplace_back(QString(), ""); // its readers expect one field more than there are titles
    return write("Incripcions_Colombia.txt", titles, columns, false);
}

common::WorkbookOrder prepareWorkbook(ListWorkbook workbook, const ListingSource& list, const common::Folders& folders)
{
    using W = ListWorkbook;
    using F = RegistrationFile;
    static const struct {
        W workbook;
        const char* mode;
        std::optional<F> source; ///< else the text copy under its titles
        const char* name; ///< "%" is the race's place
        const char* second;
    } kinds[] = {
        // clang-format off
        {W::allFields, "Inscripcion_2", {}, "Inscripcio EXCEL amb tots els camps - %.XLSX", "Plantilla_Inscripcion_2.xls"},
        {W::formatted, "Inscripcion_3", {}, "Inscripcio EXCEL amb Format - %.XLSX", "Plantilla_Inscripcion_2.xls"},
        {W::federation, "EXCEL_TORV", F::federation, "Inscripcio EXCEL Ranking TORV - %.XLSX", "Inscripcions CSV ranking TORV - %.csv"},
        {W::uciWithPoints, "EXCEL_UCI", F::uciWithPoints, "Inscripcio EXCEL Ordre de sortida - %.XLSX", "Plantilla_UCI.xls"},
        {W::uci, "EXCEL_UCI-2", F::uci, "Inscripcio EXCEL amb Format UCI - %.XLSX", "Plantilla_UCI.xls"},
        {W::participants, "EXCEL_Colombia", F::participants, "Incripcions_Colombia.xls", "Plantilla_Colombia.xls"},
        {W::roundTrip, "Inscripcion_2", {}, "inscripcio.xlsx", "Plantilla_Inscripcion_2.xls"},
        // clang-format on
    };
    const auto& kind = platform::rowOf(kinds, workbook, [](const auto& each) { return each.workbook; });
    const common::RegistreCursa& record = list.setting.record;
    const auto named
        = [&](QString name) { return name.replace(u'%', platform::asFileName(record.llocCelebracio.trimmed())); };

    common::WorkbookOrder order;
    if (kind.source)
        order = writeRegistrationFile(*kind.source, list.riders, record, folders, list.reached);
    order.second = joined(workbook == W::federation ? folders.copies : folders.masters, named(kind.second));
    order.target = joined(folders.copies, named(kind.name));
    order.mode = kind.mode;
    order.distance = platform::decimalText(record.grup(1).km);
    if (kind.source)
        return order;
    QStringList titles = csvTitles(textCopyColumns());
    if (workbook == W::roundTrip)
        titles.replaceInStrings("UCI-ID", "Llicencia");
    // What comes back replaces the whole table, so all of it goes out, whatever race and categories are in view.
    const ListRows riders
        = workbook == W::roundTrip ? readByNames(list.table.database(), list.table.name()) : list.riders;
    order.source = joined(platform::folderOf(list.table.database().path()), "fitxeASCI_TXT.txt");
    order.rows = QString::number(riders.size());
    const QStringList lines = exportarCorredorsCSV(riders, 0, list.reached);
    if (!list.isStopped())
        order.writeSource(titles + lines);
    return order;
}

QList<QStringList> llistesCorreu(const platform::Database& race, const racedata::Condition& riders)
{
    constexpr int ofOneMail = 90;
    QList<QStringList> batches;
    const racedata::Condition reached = riders && racedata::Condition{"eMail LIKE '%_@_%'", {}};
    race.each("SELECT trim(eMail) FROM master" + reached.where() + " GROUP BY lower(trim(eMail)) ORDER BY min(id)",
        reached.values, [&](const platform::Row& row) {
            if (batches.isEmpty() || batches.back().size() == ofOneMail)
                batches.emplace_back();
            batches.back().append(row.text(0));
        });
    return batches;
}

}
