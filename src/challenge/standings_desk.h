#pragma once
#include "challenge/lists/special_lists.h"
#include "challenge/lists/team_lists.h"
#include "challenge/reports/report_menu.h"
#include "common/office/workbook_order.h"
#include "common/race/race.h"
#include "results/diploma/diploma.h"

namespace challenge {

/// The list that the standings window shows. Behind the teams that of the riders stays, for the exports.
struct StandingsView {
    enum class Kind { entry, special, duplicates };

    Kind kind = Kind::entry;
    ListEntry entry = {};
    Special special = Special::regularitat;
    QString title = {};
    RiderList riders = {}; ///< lap groups that have places of their own stand one behind the other
    std::optional<TeamTable> teams = {};

    bool shows(Kind what) const { return kind == what && !teams; }
};

/// The standings window without the window: the stored standings of a race's series, the list on show, and all that can
/// be made of them. Looking changes nothing that is stored.
class StandingsDesk {
public:
    /// Throws a Failure when the series has no standings, or they cannot be read.
    explicit StandingsDesk(const common::Race& race);
    StandingsDesk(const StandingsDesk&) = delete;
    StandingsDesk& operator=(const StandingsDesk&) = delete;

    /// The last one counted, from whichever of the series they were opened.
    const common::Race& race() const { return race_; }
    const StandingsPaper& paper() const { return paper_; }
    const Standings& standings() const { return standings_; }
    const std::vector<ListEntry>& entries() const { return entries_; }
    const StandingsView& view() const { return view_; }
    /// Of what is on show, teams too: "Classificació ELITS".
    QString title(platform::Language language = platform::language()) const;
    /// Newer standings have been stored since these were read.
    bool areOld();

    void showEntry(ListEntry entry);
    /// Where each list has points of its own, which say nothing of the others, the first list stands for it.
    void showGeneral();
    void showSpecial(Special kind);
    void showDuplicates();
    void showTeams(TeamTable table) { view_.teams = table; }
    /// Of an event with several races, 0 for all: the general keeps to its categories, on screen and in the reports,
    /// which are written anew; the official one keeps all lap groups. A list of riders of that race stays on show.
    void chooseRace(int number);

    /// Throws a Failure for a report that the last computation has not written.
    printing::Listing report(const ReportEntry& entry) const;
    printing::Listing riderSheet(const Placed<RiderStanding>& rider) const;
    results::DiplomaTexts diplomaOf(const Placed<RiderStanding>& rider) const;
    /// Of the team classification on show.
    printing::Listing teamSheet(const TeamStanding& team) const;
    /// The same for a club that need not be in it.
    printing::Listing clubSheet(const QString& club) const;

    enum class Export { allFields, startOrder, uciResults, identities };
    /// Writes the file that the spreadsheet program reads.
    common::WorkbookOrder exported(Export what) const;

    /// The later stages of a stage race learn its riders and who has left; gives those that could not be told.
    QStringList handOnRiders() const;

private:
    /// The first one with riders, of the chosen race where it has one.
    void showFirstList();
    bool hasGeneral() const;
    /// Somebody is in it, and nobody of another race.
    bool isOfChosenRace(const ListEntry& entry) const;
    RiderList ridersOf(const ListEntry& list) const;
    Placed<RiderStanding> classified(Placed<RiderStanding> rider) const;
    QString nameOf(const ReportEntry& entry) const;
    QStringList written(Report report) const;
    QStringList onScreen(Report wanted) const;
    QStringList summaryOfRace() const;
    QStringList exportedLines(Export what) const;
    printing::Listing listing(const QString& name, const QString& file, QStringList lines) const;
    printing::Listing scorersOf(const QString& club, const QString& heading) const;

    const common::Folders& folders_;
    common::Series series_;
    int version_; ///< of the series' database
    Standings standings_;
    const common::Race race_;
    bool areOld_ = false;
    StandingsPaper paper_;
    std::vector<ListEntry> entries_;
    StandingsView view_;
};

}
