#pragma once
#include "platform/database.h"
#include "platform/text.h"
#include "printing/print_settings.h"
#include "printing/race/lot_informes.h"
#include "printing/report_document.h"
#include "results/result_lists.h"

/// The reports that the classification window prints, edits and hands to the word processor:
/// one table for its three menus.
namespace results {

enum class ReportSource {
    file, ///< written by the classification
    teamBreakdown, ///< likewise, where teams are classified by groups of categories
    onScreen, ///< the list that is shown
    onScreenUci,
    prizesByTeam, ///< from the stored prizes
    total, ///< joined from the reports of all races of the event
    totalUci,
    meeting,
};

struct ReportEntry {
    int index; ///< in the menus
    platform::Text caption;
    platform::Text title;
    ReportSource source = ReportSource::file;
    printing::Report report = printing::Report::general;
    bool startsGroup = false; ///< a rule above it
};
const std::vector<ReportEntry>& reportEntries();

/// Whether races of this kind have the report at all.
enum class Offer { open, closed, hidden };
Offer offerOf(const ReportEntry& entry, const printing::ClassifiedRace& race);

/// Its file. Only those that the classification has written are there before they are asked for.
QString pathOf(const ReportEntry& entry, const printing::ClassifiedRace& race, const common::Folders& folders);

/// How it looks on paper, in the editor and in the word processor.
struct ReportLook {
    printing::Preset print;
    double editorSize = 10;
    printing::DocumentFormat document;
    bool plain = false; ///< from edge to edge, without page numbers
};
ReportLook lookOf(const ReportEntry& entry, const printing::ClassifiedRace& race);

/// A list on its own, in the columns that it goes by: special classifications, teams, withdrawn
/// riders. No lines when nobody stands in it.
QStringList reportOf(const ResultList& list, const printing::ClassifiedRace& race);

/// What each team and its riders have won in the whole event.
QStringList prizesByTeam(const printing::ClassifiedRace& race, const platform::Database& database);

/// The reports of all races of an event as one. Without one of them the teams are left out.
QStringList joinedReport(
    ReportSource source, const std::vector<printing::ClassifiedRace>& races, const common::Folders& folders);

}
