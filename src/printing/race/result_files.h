#pragma once
#include "racedata/rider.h"

/// The classification on show as comma-separated lines, for the spreadsheet program, the federations and other people's
/// programs. They read the fields by position. `riders` stand in the order of the classification.
namespace printing {

/// Why he has no result: "DNF", "DNS". He may have been marked as absent before he came after all.
QString codeOf(const racedata::Rider& rider);
/// As files take riders without a result: with the laps, time and code that tell why. What is stored stays.
std::vector<racedata::Rider> preparaExportacioUCI(std::vector<racedata::Rider> riders);
/// Behind everybody who has a place: first who came too late, then DNF, then DNS.
void putUnplacedLast(std::vector<racedata::Rider>& riders);

/// "Clasificacion-EXCEL.txt": everything about the riders, under a line of titles. Each classification writes that file
/// too, from the columns in `exchange_rows.h`, and this takes its place when somebody asks for it. `timeTitle` is that
/// of their total times, which hold points where these decide.
QStringList exportaClassificacioExcel(const std::vector<racedata::Rider>& riders, const QString& timeTitle = "Tiempo");
/// What a result sheet shows, likewise.
QStringList exportaClassificacioExcelFormat(
    const std::vector<racedata::Rider>& riders, const QString& timeTitle = "Tiempo");
/// Bib, time and laps of those who are classified.
QStringList exportaClassificacioCSV(const std::vector<racedata::Rider>& riders);

/// In the layouts of the international federation: the order of the classification with the categories, and the
/// results.
QStringList exportaOrdreUCI(const std::vector<racedata::Rider>& riders);
QStringList exportaClassificacioUCI(const std::vector<racedata::Rider>& riders);

/// Place, identity and time of everybody who has not withdrawn, to start another race by.
QStringList exportaOrdreSortida(const std::vector<racedata::Rider>& riders);

}
