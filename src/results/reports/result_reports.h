#pragma once
#include "platform/tables/database.h"
#include "platform/text/text.h"
#include "printing/listing.h"
#include "printing/race/lot_informes.h"
#include "results/reports/result_lists.h"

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

/// What a race must have for a report to be offered; several are joined with `|`.
namespace needs {
enum Needs {
    nothing = 0,
    times = 1, ///< it is not decided by points
    fullReports = 2, ///< relays and downhill races have the general classification and little else
    oneSport = 4, ///< no triathlon or duathlon
    joinedRaces = 8, ///< the races of its event are reported together
    teamBreakdown = 16,
    secondTeams = 32, ///< without a second team classification the entry is hidden
    rankedTeams = 64,
};
}

struct ReportEntry {
    int index; ///< in the menus
    platform::Text caption;
    ReportSource source;
    printing::Report report;
    int needs;
    printing::ReportLook (*look)(const printing::ClassifiedRace&);
    bool startsGroup = false; ///< a rule above it

    bool isOfScreen() const { return source == ReportSource::onScreen || source == ReportSource::onScreenUci; }
    /// It holds all races of the event, whichever is shown.
    bool isOfEvent() const { return source == ReportSource::prizesByTeam || (needs & needs::joinedRaces); }
};
const std::vector<ReportEntry>& reportEntries();

enum class Offer { open, closed, hidden };
Offer offerOf(const ReportEntry& entry, const printing::ClassifiedRace& race);

/// What it is called on its sheets and in its PDF, in the language of the sheets, as `onScreen`, the title of the list
/// that is shown.
QString nameOf(const ReportEntry& entry, const printing::ClassifiedRace& race, const QString& onScreen);

/// Its file. Only those that the classification has written are there before they are asked for.
QString pathOf(const ReportEntry& entry, const printing::ClassifiedRace& race, const common::Folders& folders);

/// A list on its own, in the columns that it goes by: special classifications, teams, withdrawn
/// riders. No lines when nobody stands in it.
QStringList reportOf(
    const ResultList& list, const printing::ClassifiedRace& race, const std::vector<racedata::Rider>& riders);

/// What each team and its riders have won in the whole event.
QStringList prizesByTeam(const std::vector<printing::ClassifiedRace>& races, const platform::Database& database);

/// The reports of all races of an event as one. Where that of a race is missing, the teams that the event has ranked
/// together are left out.
QStringList joinedReport(
    ReportSource source, const std::vector<printing::ClassifiedRace>& races, const common::Folders& folders);

}
