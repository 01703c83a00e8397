#include "timetrial/reports/trial_reports.h"

#include "timetrial/reports/classification_report.h"
#include "timetrial/reports/start_sheets.h"
#include "timetrial/texts.h"
#include "tools/texts.h"

#include <algorithm>

namespace timetrial {

using common::PrintedTeam;
using enum TrialReport;
namespace formats = printing::formats;

namespace {

constexpr int linesPerPage = 61;

printing::ReportLook look(double print, double editor, printing::DocumentFormat document = formats::Formateix1)
{
    return {{.fontSize = print, .linesPerPage = linesPerPage}, editor, document};
}

/// The wider the lines, the smaller the type.
printing::ReportLook lookOf(TrialReport report, PrintedTeam team, const Splits& splits)
{
    switch (report) {
    case startSheet:
    case intermediatePoint:
        return look(10, 9.75);
    case arrivalSheet:
    case notClassified:
        return look(8, 8.75);
    case classification:
        return team == PrintedTeam::sponsor       ? look(9.5, 9)
            : team == PrintedTeam::clubAndSponsor ? look(7.5, 8)
                                                  : look(8.5, 9);
    case classificationOnScreen:
        return team == PrintedTeam::clubAndSponsor ? look(8, 8) : look(9.5, 9);
    case general:
        return look(8, 9, formats::Formateix1_7);
    case generalOnScreen:
        return look(9, 9, formats::Formateix1_7);
    case withSplits:
        break;
    }
    if (splits.empty())
        return look(10, 9, formats::Formateix1_7);
    if (splits == Splits{1})
        return look(10, 9, formats::Formateix1_8);
    return splits == Splits{1, 2} ? look(8, 8, formats::Formateix1_7) : look(7, 7, formats::Formateix1_6);
}

/// Each sheet has a title for a race of one run, and one for each run of two.
struct SheetTitles {
    TrialReport report;
    Sheet sheet;
    platform::Text bySerie[3];
};

constexpr SheetTitles sheets[] = {
    {startSheet, Sheet::starts,
        {text::fullDeSortidaDeLaCri, text::fullSortidaPrimeraSerie, text::fullSortidaSegonaSerie}},
    {arrivalSheet, Sheet::arrivals,
        {text::fullEntradaDeLaCri, text::fullEntradaDeLaPrimeraSerie, text::fullEntradaDeLaSegonaSerie}},
    {notClassified, Sheet::notClassified,
        {text::notClassifiedSheet, text::notClassifiedInFirstRun, text::notClassifiedInSecondRun}},
};

/// Each track event, run and point has lists of its own.
QString nameOf(const ReportEntry& entry, const Trial& trial, platform::Language language)
{
    const QString name = entry.caption.in(language).trimmed();
    if (trial.track())
        return name + " - " + trial.track()->title;
    if (entry.report == intermediatePoint)
        return name + u' ' + QString::number(trial.puntControl());
    if (!trial.isDownhill() || entry.report == general || entry.report == generalOnScreen)
        return name;
    const platform::Text& run = trial.serieActual() == 2 ? text::segonaSerieDeDescens : text::primeraSerieDeDescens;
    return name + " - " + run.in(language).trimmed();
}

/// " - Cursa 2 - SUB23": a classification may be of one race or category set, start sheets are of the whole event.
QString partOf(const Trial& trial, const Classification& classified, const View& view)
{
    const common::Race& event = trial.race();
    QString part;
    if (trial.cursaCRI() > 0)
        part += " - " + racedata::nameOfRace(event.record(), event.kind(), trial.cursaCRI(), view.language);
    if (classified.ofSet)
        part += " - " + trial.categorySets()[size_t(view.set)].title.trimmed();
    return part;
}

}

const std::vector<ReportEntry>& trialReports()
{
    static const std::vector<ReportEntry> all = {
        {startSheet, text::ordreDeSortida, startSheetFile},
        {arrivalSheet, text::ordreArribada, "llegada-CRI.txt"},
        {classification, text::classificacioCursa, "Clasificacion-CRI.txt"},
        {classificationOnScreen, text::classificacioCursaEnPantalla, "Clasificacion-pantalla-CRI.txt"},
        {general, text::classificacioGeneralDescens, "Clasificacion-General-CRI.txt"},
        {generalOnScreen, text::classificacioGeneralDescensEnPantalla, "Clasificacion-pantalla-General-Descenso.txt"},
        {intermediatePoint, text::pasIntermig, "Clas-paso-CRI.txt", true},
        {withSplits, text::generalAmbPassosIntermigs, "Clas-con-pasos-CRI.txt"},
        {notClassified, text::corredorsNoClassificats2922, "llegada-CRI.txt", true},
    };
    return all;
}

bool isOffered(TrialReport report, const Trial& trial)
{
    return !trial.track() || report == startSheet || report == classification;
}

bool canBeMade(TrialReport report, const Trial& trial)
{
    if (report == general || report == generalOnScreen)
        return trial.isDownhill();
    if (report == intermediatePoint)
        return trial.puntControl() != 0;
    return report != withSplits || (trial.hasIntermediatePoints() && trial.puntControl() == 0);
}

View viewFor(TrialReport report, View shown)
{
    switch (report) {
    case startSheet:
    case arrivalSheet:
    case notClassified:
        return shown;
    case generalOnScreen:
        return shown.general ? shown : View{.general = true};
    default:
        return {.general = report == general};
    }
}

printing::Listing preparaInforme(const Trial& trial, const ReportEntry& entry, View shown)
{
    const Splits splits = entry.report == withSplits ? pointsWithTimes(trial) : Splits();
    const auto subject = printing::ReportSubject::of(trial.race());
    printing::Listing listing{subject, nameOf(entry, trial, subject.language), entry.file, {},
        lookOf(entry.report, trial.race().record().printedTeam(), splits)};
    const common::PrintTitles& titles = subject.titles;

    View view = viewFor(entry.report, shown);
    view.language = subject.language;
    const auto sheet = std::find_if(
        std::begin(sheets), std::end(sheets), [&](const SheetTitles& each) { return each.report == entry.report; });
    if (sheet != std::end(sheets)) {
        listing.lines
            = llistatSortidaCRI(trial, sheet->sheet, sheet->bySerie[trial.serieActual()].in(view.language), titles);
    } else {
        const Classification classified = calculaClasificacio(trial, view);
        listing.name += partOf(trial, classified, view);
        listing.lines = escriureClassificacioCRI(trial, classified, titles, splits);
    }
    return listing;
}

}
