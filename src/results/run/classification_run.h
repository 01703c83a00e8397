#pragma once
#include "racedata/event_race.h"
#include "racedata/laps/lap_field.h"
#include "results/run/run_work.h"

#include <tuple>

/// The whole classification of an event: its riders are read once, every list is ranked in
/// memory, and what changed is stored.
///
///     ClassificationRun run(race);
///     race.store(Change::places, [&](Transaction& t) { races = run.classify(t); });
///     run.finish(race);
///
/// `classify` works in any thread, with a connection of its own. Whoever writes reports does so
/// before the transaction is committed: places and reports then change together, or neither.
namespace results {

/// The functions are called in the thread of the run.
struct RunOptions {
    /// Of an event of several races, the one that is looked at: counts in the record and the
    /// reports that all races share are its.
    int race = 1;
    std::function<void(int percent)> progress = {};
    /// Ends a choice of competition or popular riders.
    bool everybody = false;
};

/// What a run has stored. Of the teams only what lists show, by club: their rows are made anew by other windows too.
struct Outcome {
    struct TeamResult {
        QString club;
        int clasificacio;
        QString temps;
        int centesimes;
        int clasificacio2;
        QString temps2;
        int centesimes2;
        double puntsChallenge;
        double puntsChallenge2;
        double premiClub;
        std::partial_ordering operator<=>(const TeamResult&) const = default;
    };

    std::vector<racedata::Rider> riders;
    std::vector<TeamResult> teams;

    static Outcome of(std::vector<racedata::Rider> riders, const std::vector<racedata::Team>& teams);
    bool operator==(const Outcome&) const = default;
};

/// What a race hands to its series.
struct SeriesShare {
    std::vector<racedata::Rider> riders; ///< all of them
    std::vector<racedata::Team> teams;
};

class ClassificationRun {
public:
    /// Reads what lies beside the database, in the windows' thread.
    explicit ClassificationRun(const common::Race& race, RunOptions options = {});

    /// One for each race of the event; the one that is looked at comes last.
    std::vector<printing::ClassifiedRace> classify(platform::Transaction& transaction);
    const Outcome& outcome() const { return outcome_; }
    /// What it would store of these.
    Outcome outcomeOf(const std::vector<racedata::Rider>& riders, const std::vector<racedata::Team>& teams) const;

    /// As an earlier run has left them, in the order of the races; nothing is ranked but what is not stored: the
    /// special classifications, and the teams of all races but the first.
    std::vector<printing::ClassifiedRace> stored(const platform::Database& database) const;

    /// All riders with the places and times that a run would give them now, for those who only look on. Nothing is
    /// stored.
    std::vector<racedata::Rider> asItStands(const platform::Database& database) const;

    /// What `classify` would give now, in the order of the races. Nothing is stored.
    std::vector<printing::ClassifiedRace> racesNow(const platform::Database& database) const;

    /// What a run would hand to a series now: places, times, bonuses, passes, regularity and points of everybody, and
    /// the results of the teams. Nothing is stored.
    SeriesShare forSeries(std::vector<racedata::Rider> riders, std::vector<racedata::Team> teams) const;

    /// The special classifications before the finish, by the races' numbers: riders on the road count too. Nothing is
    /// stored.
    std::map<int, std::vector<printing::PointsClassification>> provisionalSpecials(
        const platform::Database& database) const;

    /// Once the places are committed: counts, winners' times and average speeds go into the record. A choice of riders
    /// that `everybody` ends is forgotten only now, or a run that failed would leave the others without places for
    /// good.
    void finish(common::Race& race) const;

    /// What the operator should know, such as a scale that is missing.
    const QStringList& remarks() const { return remarks_; }
    /// Prize tables that have no scale where others have one. Nothing tells whether the organiser wants it so.
    const QStringList& missingPrizes() const { return missingPrizes_; }
    /// Those that a run would find now.
    QStringList missingPrizes(const platform::Database& database) const;

private:
    Work ranked(const RunSettings& everybody, const std::vector<racedata::Rider>& riders,
        const std::vector<racedata::Team>& teams) const;
    std::vector<racedata::Rider> withBonuses(std::vector<racedata::Rider> riders) const;
    /// Where the lap console has timed the race: what the results lack, or have otherwise.
    QStringList remarksOnLaps(const std::vector<racedata::Rider>& riders) const;
    void enterResults(common::RegistreCursa& record) const;

    RunSettings settings_;
    bool endsChoice_;
    std::vector<racedata::EventRace> races_;
    racedata::PassedInLaps passedInLaps_;
    bool lapsCountOtherwise_; ///< than in the stored results
    racedata::LapsRiddenOn lapsRiddenOn_;
    bool isLapConsoleOpen_; ///< or was interrupted, on a computer that has not made up for it
    std::function<void(int percent)> progress_;
    QStringList remarks_;
    QStringList missingPrizes_;
    Outcome outcome_;
    std::vector<std::pair<int, common::RegistreCursa>> results_; ///< by number of the race
};

/// Whether more of an event's record has changed than the results that runs enter, each those of the race it looks at.
bool haveSettingsChanged(const common::RegistreCursa& before, common::RegistreCursa now);

/// A run from beginning to end, without reports.
std::vector<printing::ClassifiedRace> ferClassificacioCursa(common::Race& race, RunOptions options = {});

}
