#pragma once
#include "printing/classification/classified_race.h"
#include "racedata/entries/registration.h"
#include "racedata/ranking/sprint_file.h"
#include "results/race_day.h"
#include "results/run/riders_at_work.h"
#include "results/scoring/race_scoring.h"
#include "setup/categories/category_selection.h"
#include "setup/race/time_limit.h"
#include "setup/scales/scale.h"
#include "setup/series/scale_titles.h"
#include "setup/ties/team_groups.h"

#include <map>
#include <set>

/// What the steps of a classification run work on.
namespace results {

/// What the run needs beside the riders and teams, read before it begins.
struct RunSettings {
    QString folder; ///< the race's
    QString seriesFolder; ///< the one around it
    QString printFolder;
    common::RegistreCursa record;
    common::RegistreChallenge series;
    common::PrintTitles titles;
    platform::Language language = platform::Language::catalan; ///< of the sheets, where no title has the words
    common::Sport sport = common::Sport::cycling;
    std::vector<RaceOfTheDay> races;
    racedata::EntryRules entries; ///< they tell who rides in a relay team
    QStringList countedEvents; ///< of a track meeting
    bool isTimedByLaps = false; ///< its results are those of the lap console
    bool isSplitInTwo = false;
    QHash<int, int> placesAtLine; ///< of the whole event, by the riders' ids
    bool countsBonuses = true; ///< in the riders' total times, and penalties too
    setup::TimeLimits timeLimits;
    common::CategorySet categoriesProva; ///< all of them; the record may hold only some
    setup::CategorySelection categories;
    std::optional<setup::TeamGroups> teamGroups;
    double prizeMoney = 0; ///< of all the race's scales
    RaceScoring scoring; ///< of its points towards the series
    std::map<int, racedata::Sprints> sprints; ///< of the points races among several, by their numbers
    common::PointsScale sprintScale;
    int shownRace = 1;
    QStringList remarks; ///< on what could not be read

    static RunSettings of(const common::Race& race);

    /// A challenge that is not set up yet is taken for one by points.
    bool isSeriesByPoints() const { return record.isChallenge() && !series.isByTime() && series.tipus != "vuelta"; }
    bool isInSeries() const { return record.isInSeries(); }
};

/// One race of the event with what was found out about it.
struct RaceAtWork {
    const RaceOfTheDay* day;
    racedata::RankingRules rules;
    printing::ClassifiedRace result;
};

struct Work {
    const RunSettings& settings;
    RidersAtWork riders;
    std::vector<racedata::Team> teams; ///< as stored, then as they will be
    std::vector<RaceAtWork> races;
    QHash<int, int>
        arrivalsOfEvent; ///< numbers of all who have arrived in its races, by id; else each race has its own
    QStringList remarks;
    QStringList missingPrizes; ///< names of scales
    bool provisional = false; ///< special classifications count riders who are still on the road

    Work(const RunSettings& settings, std::vector<racedata::Rider> riders, std::vector<racedata::Team> teams);

    /// The race whose reports stand for the whole event.
    RaceAtWork& shownRace();

    /// Prizes from the race's scale of that name. A race without scales pays none; where some
    /// are there and this one is missing, the operator is told.
    std::optional<setup::Scale> prizeScale(const QString& name);
    void pay(std::vector<racedata::Rider>& ranked, const QString& scale, double racedata::Rider::*prize);
    /// Points towards the series. The operator is told when the scale is missing.
    std::optional<setup::Scale> pointsScale(const QString& name, setup::ScalesOf whom);
    QString pointsPath(const QString& name) const;
};

/// Only lists with the title of the general take riders under 21 together with those under 23.
common::CategorySet withUnder21(
    const QString& title, const common::CategorySet& categories, const common::RegistreCursa& record);

/// Where a team rides under one bib, its first leg stands for it.
void keepOneOfEachBib(std::vector<racedata::Rider>& riders);

/// Those who are ranked in this race; for a team under one bib only its first leg.
std::vector<racedata::Rider> rankedRiders(const Work& work, const RaceOfTheDay& day);

/// Ids of those whose times are still to be typed, in a race whose other finishers have theirs.
std::set<int> finishersWithoutTime(const RaceAtWork& race, const std::vector<racedata::Rider>& finishers);

/// The order of riders without a place.
bool byIrmAndBib(const racedata::Rider& a, const racedata::Rider& b);

/// False also for riders who are not in the choice of competition or popular riders.
bool ridesInSomeRace(const Work& work, const racedata::Rider& rider);

/// The race of the event that the rider rides in; the first for those whom no race has.
const RaceAtWork& raceOf(const Work& work, const racedata::Rider& rider);

/// Of several races those that can be ranked as one, as they rode the same distance against the clock.
struct RankedField {
    racedata::RankingRules rules;
    std::vector<racedata::Rider> riders;
};

/// The longest distance first. Whom no race has is left out.
std::vector<RankedField> fieldsByDistance(const Work& work, const std::vector<racedata::Rider>& riders);

/// Ranks riders among themselves who may have ridden in different races. Their times say nothing of each other where
/// these differ in distance: those of the longest race stand in front then. Whoever was outside a limit comes last,
/// and whom no race has leaves the list.
void classificaJunts(const Work& work, std::vector<racedata::Rider>& riders);

/// Whether the teams are ranked in each race of an event by itself; else the event ranks them as a whole.
bool ranksOwnTeams(const printing::ClassifiedRace& race);

/// The steps, in the order in which they build on each other.
void countOwnSprints(Work& work);
void forgetFormerRun(Work& work); ///< places, gaps and prizes of the run before
void classificacioGeneral(Work& work);
void repartirPremis(Work& work); ///< of the general and the categories, and allowances
void calculaPassosEspecials(Work& work); ///< points at mountains and sprints
void puntsRegularitat(Work& work);
void calculaClassificacionsEspecials(Work& work); ///< the lists by those points, and their prizes
void premisClasMarcats(Work& work); ///< the lists of marked riders, and their prizes
void selPuntsChallenges(Work& work); ///< the race's points for its series
void calculaClasEquips(Work& work);
void llistaInscritsEquips(Work& work); ///< how many riders each club has entered
void enterTotalsWon(Work& work); ///< what each rider wins in all
void classificacionsCategories(Work& work);
void copatarvenca(Work& work); ///< by the categories of the regional cup
void mireDades(Work& work); ///< the rows of the reports, counts by status, times of winner and last
void remarkOnRidersLeftOut(Work& work);

/// In a race by itself points serve the teams alone: they are given within the groups of a team classification, unless
/// that adds up places.
void puntsPerGrups(Work& work, const setup::TeamGroups::Classification& groups, bool placesOnly);

/// The sets of categories whose riders score among themselves in the race, each once.
std::vector<common::CategorySet> scoringGroups(const common::Race& race);

}
