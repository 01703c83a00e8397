#pragma once
#include "common/race/race.h"
#include "common/series/registre_challenge.h"
#include "setup/ties/tie_breaks.h"

#include <array>

/// The settings of a series as the operator sees them, and their way from and into its record.
namespace setup {

struct SeriesEntries {
    /// Who gets points where only the riders with the cup mark are listed.
    enum class Scoring { everybody, unmarkedLeaveGaps, onlyMarked };
    /// Among whom points are given.
    enum Scope { general, groups, categories, laps };
    /// The rows of `jerseys`.
    enum Row { ofGeneral = 0, ofEspecial = 6, ofMarked1, ofMarked2, ofCategory, ofStageWinner, ofTeams, rows };
    static constexpr int mostBonusSeconds = 99;

    struct Bonus {
        bool isOn = false;
        std::array<int, 5> seconds = {};
        bool operator==(const Bonus&) const = default;
    };
    /// A classification beside the general, with its jersey.
    struct Jersey {
        bool isOn = false;
        QString priority = "0"; ///< one digit, or none
        QString text = {}; ///< colour and sponsor
        QString name = {}; ///< of the rows that the operator names
        bool operator==(const Jersey&) const = default;
    };

    bool byTime = false;
    QString category; ///< word of the race category
    bool finishesAll = false;
    bool otherKindFinishesAll = true; ///< what holds there once the other kind is chosen
    bool withPopularRiders = true;
    bool lastKilometresRule = false;

    Scoring scoring = Scoring::everybody;
    QString teamList; ///< file of the teams that alone may score
    bool onlyListedTeams = false;
    std::array<bool, 4> scopes = {true};
    bool scaleByCategory = false;
    std::array<Bonus, 4> bonuses; ///< finish, mountains, intermediate sprints, special sprints

    bool byBestPlaces = true; ///< ties of the general by points
    int bestPlaces = 2;
    bool teamsBySumOfPlaces = false; ///< ties of the teams by time; otherwise their best places
    PassTieBreak passes;
    bool sprintsInRegularity = false;
    bool mountainsInRegularity = false;

    std::array<Jersey, rows> jerseys;
    int mostJerseys = 3;

    int mostRiders = 0;
    int penaltyAboveMost = 0;
    int fewestRiders = 0;
    int penaltyBelowFewest = 0;

    /// What does not count in a series of this kind is as it was chosen for the other one. Of a series that is not set
    /// up yet: what the race has already, else what its kind usually has.
    static SeriesEntries of(const common::RegistreChallenge& record, const common::Race& race);
    /// `stored` with what has been changed here since `shown`: another computer may have changed the rest.
    SeriesEntries changesSince(const SeriesEntries& shown, SeriesEntries stored) const;
    bool isOfSchools(const common::Installation& installation) const;
    /// What its record says of its kind.
    QString kindWord() const;
    /// The categories of a schools series always score apart.
    bool scoresBy(Scope scope, bool isOfSchools) const { return isOfSchools ? scope == categories : scopes[scope]; }
    /// Sets the fields that the window owns.
    void storeIn(common::RegistreChallenge& record, bool isOfSchools) const;
    /// The record of a series has room for the settings of its kind alone, and for those that are on. The other ones
    /// wait beside it, each in the record of the kind that has no use for its field. `before`: the record as it was.
    void keepBothKinds(const QString& folder, common::RegistreChallenge before) const;

    void chooseKind(bool time);
    /// Where everybody scores the list of teams does not count.
    void chooseScoring(Scoring chosen);
    /// Groups and categories go together; each of the other two scopes stands alone. Without any nobody would score:
    /// those of `stored` are back.
    void toggle(Scope scope, const SeriesEntries& stored);
    /// The ranks of the jerseys that riders wear. Those without a rank come one after the other behind them.
    int jerseyRanks() const;
    /// Their list ends before the last one that is on.
    bool leavesOutJerseys() const { return byTime && mostJerseys > 0 && jerseyRanks() > mostJerseys; }
    /// How long the name of a row can be; 0 for a row that has none.
    static int roomForName(int row);

    bool operator==(const SeriesEntries&) const = default;
};

}
