#include "results/exports/result_workbooks.h"

#include "common/stored_names.h"
#include "platform/failure.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/numbers.h"
#include "printing/classification/classification_blocks.h"
#include "printing/race/lot_informes.h"
#include "printing/race/result_files.h"
#include "printing/race/rider_columns.h"
#include "printing/texts.h"
#include "results/kind_rules.h"
#include "results/texts.h"
#include "riders/exchange/export_files.h"
#include "riders/texts.h"

namespace results {

using common::WorkbookOrder;
using platform::joined;
using printing::Report;
using racedata::Rider;

namespace {

QString nameOf(Report report)
{
    return platform::nameOf(printing::fileOf(report, {}, {}).path);
}

bool isRankedByPoints(const ShownResults& shown)
{
    return shown.list().kind == ResultKind::special || rules::byPoints.holdsFor(shown.race().kind);
}

/// What ranks the list on show stands in the place of the times.
std::vector<Rider> withPoints(std::vector<Rider> riders, const ShownResults& shown)
{
    if (!isRankedByPoints(shown))
        return riders;
    const ResultList& list = shown.list();
    for (Rider& rider : riders) {
        const double points
            = list.kind == ResultKind::special ? racedata::pointsOf(rider, list.special) : shown.race().pointsOf(rider);
        rider.tempsTotal = platform::decimalText(points, u',');
        rider.centesimesTotals = 0;
        rider.diferencia.clear();
    }
    return riders;
}

std::vector<Rider> listed(const ShownResults& shown)
{
    const bool isSpecial = shown.list().kind == ResultKind::special;
    std::vector<Rider> riders = shown.riders();
    for (Rider& rider : riders) {
        rider.arribada = shown.race().arrivalOf(rider);
        if (isSpecial)
            rider.retirat = racedata::Status::arrived; // while the race is under way others have a place there too
    }
    riders = printing::preparaExportacioUCI(std::move(riders));
    if (!isSpecial)
        printing::putUnplacedLast(riders);
    return withPoints(std::move(riders), shown);
}

template <QStringList (*lines)(const std::vector<Rider>& riders, const QString& timeTitle)>
QStringList ofList(const ShownResults& shown)
{
    return lines(listed(shown), isRankedByPoints(shown) ? "Puntos" : "Tiempo");
}

/// The federation wants to know each rider of a team.
template <QStringList (*lines)(const std::vector<Rider>& riders)>
QStringList ofEveryRider(const ShownResults& shown)
{
    std::vector<Rider> riders = listed(shown);
    if (shown.list().kind != ResultKind::special)
        return lines(printing::everyRiderOf(shown.race(), riders));
    for (Rider& rider : riders)
        rider.voltes = 0; // lost laps would hide the points
    return lines(riders);
}

QStringList startOrder(const ShownResults& shown)
{
    return printing::exportaOrdreSortida(withPoints(shown.riders(), shown));
}

/// All of the race, whatever part of it is on show.
QStringList forFederation(const ShownResults& shown)
{
    printing::LotInformes reports;
    escriureClassificacioGeneral(reports, shown.race());
    return reports.lines(Report::federacioGeneral);
}

/// The classification keeps the federation's results of all races of an event in one file, which stays.
QString sourceOf(const ResultWorkbook& workbook, int race)
{
    const QString& name = workbook.source;
    return race > 0 && name == nameOf(Report::federacioGeneral)
        ? name.chopped(4) + u'-' + QString::number(race) + ".txt"
        : name;
}

/// By the place, and the number of one race of several.
QString nameFor(QString pattern, const common::RegistreCursa& record, int race = 0)
{
    const QString number = race > 0 ? u' ' + QString::number(race) : QString();
    return pattern.replace(u'%', QString(platform::asFileName(record.llocCelebracio.trimmed()) + number).trimmed());
}

}

const std::vector<ResultWorkbook>& resultWorkbooks()
{
    // clang-format off
    static const std::vector<ResultWorkbook> workbooks = {
        {"submenuEXCEL(0)", text::extreureFullExcelTotsCamps, nameOf(Report::excel),
            "Plantilla_clasificacion.xls", "Classificacio EXCEL amb tots els camps - %.XLSX",
            "Clasificacion", ofList<printing::exportaClassificacioExcel>},
        {"submenuEXCEL(1)", text::extreureFullExcelAmbFormat, "Clasificacion-EXCEL_Formato.txt",
            "Plantilla_clasificacion.xls", "Classificacio EXCEL amb Format - %.XLSX",
            "Clasificacion1", ofList<printing::exportaClassificacioExcelFormat>, true},
        {"submenuEXCEL(2)", text::extreureFullExcelEnFormatTorv, nameOf(Report::federacioGeneral),
            "Classificacio CSV ranking TORV - %.csv", "Classificacio EXCEL ranking TORV - %.XLSX",
            "EXCELClas_TORV", forFederation},
        {"submenuEXCEL(3)", text::extreureFullExcelPuntsUciOrdre, "Clasificacion_General_Orden_UCI.txt",
            "", "Classificacio EXCEL Ordre de sortida - %.XLSX",
            "EXCELClas_Orden_UCI", ofEveryRider<printing::exportaOrdreUCI>, false, true},
        {"submenuEXCEL(4)", text::extreureFullExcelFormatUci, files::uciResults,
            files::uciPattern, "Classificacio EXCEL amb format UCI - %.XLSX",
            "EXCELClas_Format_UCI", ofEveryRider<printing::exportaClassificacioUCI>, false, true},
        {"submenuEXCE2(1)", text::extreureFullExcelFormatCsvOrdre, "Orden cursa de dia.txt",
            files::startOrderPattern, "orden sortida cursa de dia - %.CSV",
            "EXCELOrdre", startOrder},
    };
    // clang-format on
    return workbooks;
}

WorkbookOrder prepareWorkbook(const ResultWorkbook& workbook, const ShownResults& shown, const common::Folders& folders)
{
    const QStringList lines = workbook.lines(shown);
    if (lines.isEmpty() && workbook.source == nameOf(Report::federacioGeneral)
        && shown.race().record.repeatsCategories() && shown.race().race > 1)
        throw platform::Failure(text::federationTakesFirstRace);
    if (shown.riders().empty() || lines.isEmpty())
        throw platform::Failure(text::nothingToList);
    const auto named = [&race = shown.race()](const QString& name) { return nameFor(name, race.record, race.race); };
    const QString second = named(workbook.second);
    WorkbookOrder order{.source = joined(folders.impresio, sourceOf(workbook, shown.race().race)),
        .second = second.isEmpty() ? folders.masters
                                   : joined(second.endsWith(".csv") ? folders.copies : folders.masters, second),
        .target = joined(folders.copies, named(workbook.target)),
        .mode = workbook.mode,
        .distance = platform::numberLine(shown.km())};
    if (workbook.countsRows)
        order.rows = QString::number(shown.riders().size());
    order.writeSource(lines);
    for (const ResultWorkbook& other : resultWorkbooks())
        if (workbook.isInternational && other.isInternational && &other != &workbook)
            platform::writeLines(joined(folders.impresio, other.source), other.lines(shown));
    return order;
}

QString writeTimesFile(const ShownResults& shown, const common::Folders& folders)
{
    const QStringList lines = printing::exportaClassificacioCSV(shown.riders());
    if (lines.isEmpty())
        throw platform::Failure(text::nothingToList);
    // Other programs know the name that the first race has.
    const int race = shown.race().race;
    const QString number = race > 1 ? u'-' + QString::number(race) : QString();
    const QString path = joined(folders.copies, "Clasificacion-EXCEL_CSV" + number + ".CSV");
    platform::writeLines(path, lines);
    return path;
}

std::vector<WorkbookOrder> prepareRankingWorkbooks(const common::Race& race)
{
    const common::Folders& folders = race.installation().folders();
    const QString results = printing::fileOf(Report::federacioGeneral, {}, folders).path;
    const riders::ListRows entered = riders::readByNames(race.database(), tables::riders);
    if (entered.empty() || !platform::exists(results))
        throw platform::Failure(text::nothingToList);
    if (printing::WrittenReports::read(folders).isOthers(race.folder(), results))
        throw platform::Failure(text::resultsAreOld);
    const auto ordered = [&](WorkbookOrder order, const QString& what, const QString& mode) {
        const auto target
            = [&](const QString& pattern) { return joined(folders.copies, nameFor(what + pattern, race.record())); };
        order.second = target(" CSV ranking TORV - %.csv");
        order.target = target(" EXCEL ranking TORV - %.XLSX");
        order.mode = mode;
        order.distance = platform::numberLine(race.record().grup(1).km);
        return order;
    };
    return {
        ordered(riders::writeRegistrationFile(riders::RegistrationFile::federation, entered, race.record(), folders),
            "Inscripcions", "EXCEL_TORV"),
        ordered({.source = results}, "Classificacions", "EXCELClas_TORV")};
}

}
