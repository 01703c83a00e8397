#pragma once
#include "challenge/lists/team_lists.h"
#include "challenge/reports/general_list.h"
#include "platform/text/text.h"
#include "printing/listing.h"

/// The reports that the standings window prints, edits and hands to the word processor: one table for its three menus.
namespace challenge {

struct ReportEntry {
    enum class Source {
        written, ///< by the last computation
        onScreen, ///< the list that is shown, in the layout of that report
        pressSummary,
        prizesByTeam,
    };
    /// A list by points takes smaller type as its races make it wider.
    enum class Widens { never, plain, withLicences };

    struct Captions {
        platform::Text byPoints;
        platform::Text byTime = byPoints;
    };

    int index; ///< in the menus
    Captions captions;
    Source source;
    Report report;
    printing::ReportLook look;
    Widens widens = Widens::never;
    bool startsGroup = false; ///< a rule above it

    QString caption(
        const common::RegistreChallenge& settings, platform::Language language = platform::language()) const;
    bool isOffered(const StandingsPaper& paper) const;
    /// Those of teams, of their prizes and of the special classifications have none.
    bool hasGeneral() const;
    printing::ReportLook lookFor(const StandingsPaper& paper) const;
};

const std::vector<ReportEntry>& reportEntries();

/// Whose teams a sheet of teams lists; empty for all other reports.
std::optional<TeamTable> teamTableOf(Report report);

/// The summary of the last stage at the left, that of the standings at the right.
QStringList ajuntaResums(const QStringList& stage, const QStringList& general);

/// What each team and its riders have won in the whole series; in a stage race also in its stages.
QStringList prizesByTeam(const StandingsPaper& paper, const common::Series& series);

}
