#include "platform/files/paths.h"
#include "racedata/entries/same_club.h"
#include "racedata/ranking/distances.h"
#include "racedata/ranking/team_results.h"
#include "racedata/texts.h"
#include "results/kind_rules.h"
#include "results/prizes.h"
#include "results/reports/team_scores.h"
#include "results/run/run_work.h"
#include "results/texts.h"
#include "riders/teams/team_listings.h"
#include "setup/texts.h"

/// The step that ranks the teams, by whichever rule the race has.
namespace results {

using common::TeamRule;
using racedata::Rider;
using racedata::Team;

namespace {

int digit(const QString& text, int place)
{
    return text.mid(place, 1).toInt();
}

bool scoresForTeam(const Rider& rider, const common::RegistreCursa& record)
{
    return racedata::hasTeam(rider) && (record.puntuenMarcats != 1 || rider.isMarkedForTeam());
}

void clearResults(std::vector<Team>& teams)
{
    for (Team& team : teams) {
        team.clasificacio = team.clasificacio2 = 0;
        team.exequo.clear();
        team.diferencia.clear();
        team.Unitats.clear();
        team.premiClub = team.puntsChallenge2 = 0;
    }
}

/// What a former rule has given them would go on counting in the series.
void clearPoints(std::vector<Team>& teams)
{
    for (Team& team : teams)
        team.puntsChallenge = 0;
}

/// A series adds up whatever stands in these columns.
void clearOfUnranked(std::vector<Team>& teams, const TeamColumns& columns)
{
    for (Team& team : teams)
        if (team.*columns.clasificacio == 0) {
            team.*columns.temps = common::RaceTime().text();
            team.*columns.centesimes = team.*columns.numeroClas = team.*columns.primerClas = 0;
            team.*columns.puntometro = 0;
        }
}

/// The clubs that have such riders on the list, without results.
std::vector<Team> clubsOf(const Work& work, const std::function<bool(const Rider&)>& counts)
{
    std::vector<Team> clubs = racedata::equipsDe(work.riders.all(), counts, work.teams);
    clearResults(clubs);
    clearPoints(clubs);
    for (const TeamColumns& columns : {firstTeamColumns, secondTeamColumns})
        clearOfUnranked(clubs, columns);
    return clubs;
}

/// Where the series finds the riders who scored for their teams in this race.
QString scorersFile(const Work& work, TeamRanking ranking)
{
    return platform::joined(work.settings.seriesFolder,
        QString::number(work.settings.record.numEtapa).rightJustified(3, u'0')
            + (ranking == TeamRanking::second ? "Equipos-2.txt" : "Equipos.txt"));
}

/// The race's rule names no scorers in this classification; a former rule may have.
void withoutScorers(Work& work, TeamRanking ranking)
{
    if (work.settings.isInSeries())
        for (RaceAtWork& race : work.races)
            race.result.texts.push_back({scorersFile(work, ranking), {}});
}

Team* teamOf(std::vector<Team>& teams, const QString& club)
{
    const auto team
        = std::find_if(teams.begin(), teams.end(), [&](const Team& t) { return racedata::sameClub(t.club, club); });
    return team == teams.end() ? nullptr : &*team;
}

/// What was found out about some teams goes into the list of all.
void keep(std::vector<Team>& teams, const std::vector<Team>& known)
{
    for (const Team& one : known)
        if (Team* team = teamOf(teams, one.club))
            *team = one;
}

void pay(Work& work, std::vector<Team>& ranked)
{
    const auto scale = work.prizeScale("Equipos");
    if (!scale || scale->places.empty())
        return;
    std::vector<int> places;
    for (const Team& team : ranked)
        places.push_back(team.clasificacio);
    const std::vector<double> prizes = prizesOf(*scale, places);
    for (size_t i = 0; i < ranked.size(); ++i)
        ranked[i].premiClub = prizes[i];
}

/// Before the times of several riders are added up.
std::vector<Rider> overWholeDistance(
    const Work& work, const RaceAtWork& race, std::vector<Rider> riders, QString Rider::*column)
{
    const racedata::Distances distances(work.settings.record, race.day->kind);
    std::vector<racedata::RiddenTime> ridden;
    for (const Rider& rider : riders)
        ridden.push_back({distances.groupOf(rider), rider.voltes, common::RaceTime::storedOrZero(rider.*column)});
    const auto times = distances.overWholeDistance(ridden);
    for (size_t i = 0; i < riders.size(); ++i)
        if (riders[i].voltes > 0 && common::RaceTime::stored(riders[i].*column))
            riders[i].*column = times[i].text();
    return riders;
}

// By the results of a team's first riders

std::vector<Team> enteredTeams(const Work& work, const RaceAtWork& race)
{
    return racedata::equipsDe(
        work.riders.all(),
        [&](const Rider& r) { return race.day->field.has(r) && scoresForTeam(r, work.settings.record); }, work.teams);
}

/// The best first.
std::vector<Rider> scoringRiders(const Work& work, const RaceAtWork& race)
{
    const common::RegistreCursa& record = work.settings.record;
    auto riders = work.riders.those([&](const Rider& r) {
        return r.retirat == racedata::Status::arrived && race.day->field.has(r) && scoresForTeam(r, record);
    });
    const bool byTime = record.isStageRace() || work.settings.series.normativaVoltes == 1;
    racedata::sortBy(
        riders, byTime ? common::Ordering::parse("tempstotal,centesimestotals,puntometro,dorsal") : race.rules.order);
    return riders;
}

common::Ordering teamOrder(const common::RegistreCursa& record)
{
    const auto own = common::Ordering::parse(record.ordreEquips);
    return own.keys.empty()
        ? common::Ordering::parse("[numeroClas] DESC ,[temps],[centesimes],[puntometro],[PrimerClas];")
        : own;
}

/// Those with enough riders in the classification.
std::vector<Team> rankedTeams(const std::vector<Team>& teams, const common::RegistreCursa& record)
{
    const int fewest = std::max(1, std::min(digit(record.codiEquips, 0), digit(record.codiEquips, 1)));
    std::vector<Team> ranked;
    std::copy_if(teams.begin(), teams.end(), std::back_inserter(ranked),
        [&](const Team& team) { return team.numeroClas >= fewest; });
    const common::Ordering order = teamOrder(record);
    racedata::classificaEquips(ranked, order);
    if (std::any_of(order.keys.begin(), order.keys.end(), [](const auto& key) { return key.column == "temps"; }))
        racedata::calculaDiferencies(ranked, &Team::temps, &Team::diferencia, &Team::Unitats);
    return ranked;
}

/// Points towards the series: by place, by size, and what the series takes off again.
void puntsChallengeEquips(Work& work, std::vector<Team>& teams)
{
    const common::RegistreCursa& record = work.settings.record;
    const common::RegistreChallenge& series = work.settings.series;
    if (!work.settings.isSeriesByPoints())
        return clearPoints(teams);
    const bool byHand = work.settings.scoring.teamsByHand == ByHand::everything;
    const auto scale
        = byHand ? setup::Scale() : work.pointsScale(work.settings.scoring.teamScale, setup::ScalesOf::teams);
    for (Team& team : teams) {
        // Without the scale only those who still have a place keep their points.
        if (!scale) {
            if (team.clasificacio == 0)
                team.puntsChallenge = 0;
            continue;
        }
        team.puntsChallenge = team.puntsAdicionals;
        if (byHand)
            continue;
        team.puntsChallenge += scale->of(team.clasificacio) + team.numeroClas * scale->perClassificat
            + team.numeroCorredors * scale->perInscrit + scale->ofSize(team.numeroCorredors);
        if (series.maxCorredorsEquip > 0 && team.numeroCorredors > series.maxCorredorsEquip)
            team.puntsChallenge -= series.penalMaxim;
        if (record.penalitzacioEquips == 1 && team.numeroCorredors < series.minCorredorsEquip)
            team.puntsChallenge -= series.penalMinim;
    }
}

/// The table of the event has all its clubs, with their results in its first race: a series adds them up, whichever
/// race is looked at.
std::vector<Team> tableOf(const Work& work, std::vector<Team> ofRace)
{
    std::vector<Team> all = clubsOf(work, [&](const Rider& r) { return scoresForTeam(r, work.settings.record); });
    for (Team& team : ofRace)
        team.numeroCorredors = teamOf(all, team.club)->numeroCorredors;
    keep(all, ofRace);
    return all;
}

void byFirstRiders(Work& work)
{
    const common::RegistreCursa& record = work.settings.record;
    std::vector<Team> stored;
    for (RaceAtWork& race : work.races) {
        // In a team time trial the teams have times of their own.
        std::vector<Team> teams = work.teams;
        if (!rules::teamsAreNotRanked.holdsFor(race.day->kind)) {
            teams = enteredTeams(work, race);
            const auto riders = overWholeDistance(work, race, scoringRiders(work, race), &Rider::tempsTotal);
            racedata::sumaResultatsEquips(teams, riders, digit(record.codiEquips, 0));
        }
        clearResults(teams);
        std::vector<Team> ranked = rankedTeams(teams, record);
        pay(work, ranked);
        keep(teams, ranked);
        puntsChallengeEquips(work, teams);
        if (!rules::teamsAreNotRanked.holdsFor(race.day->kind))
            clearOfUnranked(teams, firstTeamColumns);
        for (Team& team : ranked)
            team = *teamOf(teams, team.club);
        race.result.teams = std::move(ranked);
        if (&race == &work.races.front())
            stored = work.races.size() > 1 ? tableOf(work, teams) : std::move(teams);
    }
    work.teams = std::move(stored);
    for (const auto ranking : {TeamRanking::first, TeamRanking::second})
        withoutScorers(work, ranking);
}

// By groups of categories

/// Of a day on which categories ride in several races the first classification takes the first
/// race, the second one all of them.
std::vector<Rider> ridersForGroups(const Work& work, TeamRanking ranking)
{
    const RaceAtWork& first = work.races.front();
    auto riders = work.riders.those([&](const Rider& r) {
        return r.retirat == racedata::Status::arrived && scoresForTeam(r, work.settings.record)
            && (ranking == TeamRanking::second || first.day->field.race == 0 || r.numCursa == first.day->field.race);
    });
    racedata::sortBy(riders, first.rules.order);
    return riders;
}

/// Those with enough riders on the list for one of the classifications.
std::vector<Team> largeEnough(std::vector<Team> teams, const setup::TeamGroups& groups)
{
    const int fewest = groups.segona && groups.segona->minimInscrits > 0
        ? std::min(groups.primera.minimInscrits, groups.segona->minimInscrits)
        : groups.primera.minimInscrits;
    std::erase_if(teams, [fewest](const Team& team) { return team.numeroCorredors < fewest; });
    return teams;
}

void addTexts(Work& work, const ScoreLines& lines, TeamRanking ranking)
{
    const QString end = ranking == TeamRanking::second ? "-2.txt" : ".txt";
    for (RaceAtWork& race : work.races) {
        race.result.texts.push_back(
            {platform::joined(work.settings.printFolder, "Clasificacion-Equipos-BTT" + end), lines.report});
        if (work.settings.isInSeries())
            race.result.texts.push_back({scorersFile(work, ranking), lines.series});
    }
}

/// Gives places to the teams that have enough riders, and puts them in front.
void rankScores(std::vector<TeamScore>& scores, const QString& order, int Team::*place)
{
    const auto unranked
        = std::stable_partition(scores.begin(), scores.end(), [](const TeamScore& score) { return score.ranked; });
    std::vector<Team> ranked;
    for (auto score = scores.begin(); score != unranked; ++score)
        ranked.push_back(score->team);
    racedata::classificaEquips(ranked, common::Ordering::parse(order), place);
    const auto placeOf = [&](const TeamScore& score) { return teamOf(ranked, score.team.club) - ranked.data(); };
    std::sort(
        scores.begin(), unranked, [&](const TeamScore& a, const TeamScore& b) { return placeOf(a) < placeOf(b); });
    for (auto score = scores.begin(); score != unranked; ++score)
        score->team = ranked[size_t(placeOf(*score))];
}

/// One of the two classifications by groups; the teams that it ranks.
std::vector<Team> rankByGroups(Work& work, std::vector<Team>& teams, const ScoreRules& rules, bool byTime)
{
    const QString two = rules.ranking == TeamRanking::second ? "2" : "";
    const auto riders = ridersForGroups(work, rules.ranking);
    std::vector<TeamScore> scores = byTime ? calculaClassificacioEquipsTemps(teams,
                                        overWholeDistance(work, work.races.front(), riders, &Rider::temps), rules)
                                           : calculaClassificacioEquips(teams, riders, rules);
    // The least sum wins only among teams with as many riders.
    const QString mostRiders = "numeroClas" + two + " DESC,";
    const QString first = byTime ? mostRiders + "temps" + two
        : rules.perPuntometre    ? mostRiders + "puntsChallenge" + two
                                 : "puntsChallenge" + two + " DESC";
    rankScores(scores, first + ",primerClas" + two + (byTime ? ",puntometro" + two : ""), rules.columns.clasificacio);
    std::vector<Team> ranked;
    for (TeamScore& score : scores) {
        int& counted = score.team.*rules.columns.numeroClas;
        if (byTime)
            counted = std::min(counted, rules.groups.puntuen);
        if (score.ranked)
            ranked.push_back(score.team);
        *teamOf(teams, score.team.club) = score.team;
    }
    clearOfUnranked(teams, rules.columns);
    const auto lines = byTime ? timesLines : pointsLines;
    addTexts(work, lines(scores, rules, work.settings.record, work.settings.titles), rules.ranking);
    return ranked;
}

/// Whose riders bring nothing, as the series gives no points of the kind that their group takes.
QString groupsWithoutPoints(const setup::TeamGroups& groups, const common::RegistreChallenge& series)
{
    using enum setup::TeamGroups::Points;
    QStringList without;
    const auto collect = [&](const setup::TeamGroups::Classification& classification) {
        for (const setup::TeamGroups::Group& group : classification.grups)
            if ((group.points == scratch && !series.scoresInGeneral() && !series.scoresByGroups())
                || (group.points == category && !series.scoresByCategories()))
                without.append(group.categories.codes().join(", "));
    };
    collect(groups.primera);
    if (groups.segona)
        collect(*groups.segona);
    without.removeDuplicates();
    return without.join("; ");
}

/// What the race's rule fails to bring the teams in the series, which adds up either times or points.
void remarkOnSeries(Work& work, const setup::TeamGroups& groups, bool byTime)
{
    const RunSettings& settings = work.settings;
    if (!settings.isInSeries())
        return;
    if (byTime == settings.isSeriesByPoints()) {
        const auto kind
            = setup::kindOf(TeamRule(settings.record.modeEquips), setup::teamKinds(work.races.front().day->occasion));
        work.remarks.append(text::teamRuleBringsNothing.with(kind.caption.trimmed()));
    } else if (const QString without = groupsWithoutPoints(groups, settings.series); !byTime && !without.isEmpty()) {
        work.remarks.append(text::teamGroupsWithoutPoints.with(without));
    }
}

void byGroups(Work& work, bool byTime)
{
    if (!work.settings.teamGroups) {
        work.remarks.append(text::noTeamGroups);
        return;
    }
    setup::TeamGroups groups = *work.settings.teamGroups;
    remarkOnSeries(work, groups, byTime);
    // The series would put the team with most of them in front.
    if (!byTime && work.settings.isSeriesByPoints() && std::exchange(groups.perPuntometre, false))
        work.remarks.append(text::teamPlacesNotForSeries);
    const common::RegistreCursa& record = work.settings.record;
    std::vector<Team> all = clubsOf(work,
        [&](const Rider& r) { return record.puntuenMarcats == 1 ? scoresForTeam(r, record) : r.competicion == "C"; });
    std::vector<Team> teams = largeEnough(all, groups);
    std::vector<Team> second;
    if (groups.segona) {
        const RidersAtWork scoredInFirst = work.riders;
        if (!byTime && record.isOneDay())
            puntsPerGrups(work, *groups.segona, groups.perPuntometre);
        second = rankByGroups(
            work, teams, {*groups.segona, secondTeamColumns, TeamRanking::second, groups.perPuntometre}, byTime);
        work.riders = scoredInFirst;
    }
    std::vector<Team> first = rankByGroups(
        work, teams, {groups.primera, firstTeamColumns, TeamRanking::first, groups.perPuntometre}, byTime);
    if (!groups.segona)
        withoutScorers(work, TeamRanking::second);
    pay(work, first);
    keep(teams, first);
    for (RaceAtWork& race : work.races) {
        race.result.teams = first;
        race.result.secondTeams = second;
    }
    // The series also wants to know of the others how many riders came.
    keep(all, teams);
    work.teams = std::move(all);
}

void bySchools(Work& work)
{
    const common::RegistreCursa& record = work.settings.record;
    const QString path = work.pointsPath(work.settings.scoring.teamScale);
    const auto scale = setup::Scale::read(path);
    if (!scale) {
        const platform::Text& where = record.isChallenge() ? text::scaleOfSeriesSettings : text::scaleOfRaceSettings;
        work.remarks.append(
            QStringList{text::compteNoTrobaFitxerContePunts + ": " + platform::nameOf(path), where}.join(". "));
        return;
    }
    if (work.settings.categories.empty())
        work.remarks.append(text::noCategoriesForTeams.with(text::categoriesAClassificar));
    std::vector<common::CategorySet> groups;
    for (const setup::CategoryEntry& entry : work.settings.categories)
        groups.push_back(entry.categories);
    std::vector<Team> teams = racedata::equipsDe(work.riders.all(), racedata::hasTeam, work.teams);
    clearResults(teams);
    racedata::sumaResultatsEquips(teams, scoringRiders(work, work.races.front()), digit(record.codiEquips, 0));
    const auto riders = work.riders.those(racedata::isRanked);
    SchoolScores scores = calculaClassificacioEquipsCategories(std::move(teams), riders, groups, *scale, record);
    std::vector<Team> ranked;
    std::copy_if(scores.teams.begin(), scores.teams.end(), std::back_inserter(ranked),
        [](const Team& team) { return team.numeroClas > 0 || team.puntsChallenge > 0; });
    racedata::classificaEquips(ranked, common::Ordering::parse("puntsChallenge DESC,primerClas"));
    pay(work, ranked);
    keep(scores.teams, ranked);
    clearOfUnranked(scores.teams, firstTeamColumns);
    addTexts(work, scores.lines, TeamRanking::first);
    withoutScorers(work, TeamRanking::second);
    for (RaceAtWork& race : work.races)
        race.result.teams = ranked;
    work.teams = std::move(scores.teams);
}

void rankNoTeam(Work& work)
{
    clearResults(work.teams);
    clearPoints(work.teams);
    if (!rules::teamsAreNotRanked.holdsFor(work.races.front().day->kind))
        clearOfUnranked(work.teams, firstTeamColumns);
    clearOfUnranked(work.teams, secondTeamColumns);
    for (const auto ranking : {TeamRanking::first, TeamRanking::second})
        withoutScorers(work, ranking);
}

/// No team is ranked, but a series by time begins with all of them.
void inPrologue(Work& work)
{
    const bool byTime = work.settings.isInSeries() && !work.settings.isSeriesByPoints();
    if (byTime && !rules::teamsAreNotRanked.holdsFor(work.races.front().day->kind))
        work.teams = tableOf(work, {});
    rankNoTeam(work);
}

}

bool ranksOwnTeams(const printing::ClassifiedRace& race)
{
    return common::countsFirstRiders(TeamRule(race.record.modeEquips)) && !rules::teamsAreNotRanked.holdsFor(race.kind);
}

void calculaClasEquips(Work& work)
{
    const common::RegistreCursa& record = work.settings.record;
    const common::RaceKind kind = work.races.front().day->kind;
    if (record.prolog == 1)
        return inPrologue(work);
    if (rules::isRelay.holdsFor(kind.type))
        return;
    if (record.senseClasEquips == 1)
        return rankNoTeam(work);
    switch (TeamRule(record.modeEquips)) {
    case TeamRule::groupsByPoints:
    case TeamRule::marathonCup:
        return byGroups(work, false);
    case TeamRule::groupsByTime:
        return byGroups(work, true);
    case TeamRule::menAndWomen:
        return byGroups(work, kind.category != common::RaceCategory::atletisme);
    case TeamRule::schoolsCup:
        return bySchools(work);
    default:
        return byFirstRiders(work);
    }
}

/// Its name has the date and the title that the race has now, like that of the teams' points.
void llistaInscritsEquips(Work& work)
{
    std::vector<Team> teams = work.teams;
    racedata::sortBy(teams, common::Ordering::parse("club"));
    work.races.front().result.texts.push_back(
        riders::inscritsEquips(work.settings.seriesFolder, work.settings.record, teams));
}

}
