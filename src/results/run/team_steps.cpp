#include "common/values/times.h"
#include "platform/files/paths.h"
#include "racedata/ranking/team_results.h"
#include "results/kind_rules.h"
#include "results/run/school_scores.h"
#include "results/run/teams_at_work.h"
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

/// In a team time trial.
bool haveOwnTimes(const RaceAtWork& race)
{
    return rules::teamsAreNotRanked.holdsFor(race.day->kind);
}

std::vector<Team> enteredTeams(const Work& work, const RaceAtWork& race)
{
    return racedata::equipsDe(
        work.riders.all(),
        [&](const Rider& r) { return race.day->field.has(r) && scoresForTeam(r, work.settings.record); }, work.teams);
}

/// The best first, with their times over the whole distance. Where heats have taken some of the times away, nobody has
/// one, so that the teams are ranked by the places.
std::vector<Rider> scoringRiders(const Work& work, const RaceAtWork& race)
{
    const common::RegistreCursa& record = work.settings.record;
    auto riders = work.riders.those([&](const Rider& r) {
        return r.retirat == racedata::Status::arrived && race.day->field.has(r) && scoresForTeam(r, record);
    });
    racedata::sortBy(riders, race.rules.order);
    if (std::ranges::any_of(
            riders, [&](const Rider& rider) { return racedata::hasRiddenHeat(rider, race.day->kind); })) {
        std::ranges::stable_sort(riders, {}, &Rider::clasificacio);
        for (Rider& rider : riders)
            rider.tempsTotal = QString::fromUtf16(common::noTime);
        return riders;
    }
    riders = overWholeDistance(work, race, std::move(riders), &Rider::tempsTotal);
    if (record.isStageRace() || work.settings.series.normativaVoltes == 1)
        racedata::sortBy(riders, common::Ordering::parse("tempstotal,centesimestotals,puntometro,dorsal"));
    return riders;
}

common::Ordering teamOrder(const common::RegistreCursa& record)
{
    const auto own = common::Ordering::parse(record.ordreEquips);
    return own.keys.empty()
        ? common::Ordering::parse("[numeroClas] DESC ,[temps],[centesimes],[puntometro],[PrimerClas];")
        : own;
}

/// Those with enough riders in the classification. A team that is timed as a whole has three.
std::vector<Team> rankedTeams(const std::vector<Team>& teams, const common::RegistreCursa& record)
{
    const int fewest = std::clamp(std::min(digit(record.codiEquips, 0), digit(record.codiEquips, 1)), 1, 3);
    std::vector<Team> ranked;
    std::copy_if(teams.begin(), teams.end(), std::back_inserter(ranked),
        [&](const Team& team) { return team.numeroClas >= fewest; });
    const common::Ordering order = teamOrder(record);
    racedata::classificaEquips(ranked, order);
    if (std::any_of(order.keys.begin(), order.keys.end(), [](const auto& key) { return key.column == "temps"; }))
        racedata::calculaDiferencies(ranked, &Team::temps, &Team::diferencia, &Team::Unitats);
    return ranked;
}

/// Those by hand, and what the scale gives the team for its results in these races and for its size. The series takes
/// some off again when it has come with too many riders, or too few.
double pointsOf(
    const RunSettings& settings, const setup::Scale& scale, const Team& team, std::vector<std::vector<Team>>& races)
{
    const common::RegistreChallenge& series = settings.series;
    double points = team.puntsAdicionals;
    for (std::vector<Team>& race : races)
        if (const Team* result = teamOf(race, team.club))
            points += scale.of(result->clasificacio) + result->numeroClas * scale.perClassificat;
    points += team.numeroCorredors * scale.perInscrit + scale.ofSize(team.numeroCorredors);
    if (series.maxCorredorsEquip > 0 && team.numeroCorredors > series.maxCorredorsEquip)
        points -= series.penalMaxim;
    if (settings.record.penalitzacioEquips == 1 && team.numeroCorredors < series.minCorredorsEquip)
        points -= series.penalMinim;
    return points;
}

/// Points towards the series, for the results in these races. Where a file is missing, only those who still have a
/// place keep theirs. A series may have a scale for riders alone.
void puntsChallengeEquips(Work& work, std::vector<Team>& teams, std::vector<std::vector<Team>> races)
{
    if (!work.settings.isSeriesByPoints())
        return clearPoints(teams);
    if (work.settings.scoring.teamsByHand == ByHand::everything || work.settings.scoring.teamScale.isEmpty()) {
        for (Team& team : teams)
            team.puntsChallenge = team.puntsAdicionals;
        return;
    }
    const auto scale = work.pointsScale(work.settings.scoring.teamScale, setup::ScalesOf::teams);
    for (Team& team : teams)
        if (scale)
            team.puntsChallenge = pointsOf(work.settings, *scale, team, races);
        else if (team.clasificacio == 0)
            team.puntsChallenge = 0;
}

/// The table of the event has all its clubs, with their results in its first race: a series by time adds them up,
/// whichever race is looked at.
std::vector<Team> tableOf(const Work& work, std::vector<Team> ofRace)
{
    std::vector<Team> all = clubsOf(work, [&](const Rider& r) { return scoresForTeam(r, work.settings.record); });
    for (Team& team : ofRace)
        if (const Team* inEvent = teamOf(all, team.club))
            team.numeroCorredors = inEvent->numeroCorredors;
    keep(all, ofRace);
    return all;
}

/// A series by points adds up what a team wins in all races of the event, where its best place counts.
void addUpRaces(Work& work, const std::vector<std::vector<Team>>& races)
{
    for (const RaceAtWork& race : work.races)
        for (const Team& ranked : race.result.teams)
            if (Team* team = teamOf(work.teams, ranked.club);
                team && (team->clasificacio == 0 || ranked.clasificacio < team->clasificacio))
                team->clasificacio = ranked.clasificacio;
    puntsChallengeEquips(work, work.teams, races);
    std::vector<Team>& scorers = work.races.front().result.teamsOfEvent;
    std::ranges::copy_if(
        work.teams, std::back_inserter(scorers), [](const Team& team) { return team.clasificacio > 0; });
    racedata::sortBy(scorers, common::Ordering::parse("puntsChallenge DESC,clasificacio"));
}

/// Clubs that are ranked in later races alone bring a series by time nothing.
void remarkOnLaterRaces(Work& work)
{
    if (!work.settings.isInSeries())
        return;
    QStringList clubs;
    for (const RaceAtWork& race : work.races)
        for (const Team& team : race.result.teams)
            if (const Team* counted = teamOf(work.teams, team.club); !counted || counted->clasificacio == 0)
                clubs.append(team.club);
    clubs.removeDuplicates();
    if (!clubs.isEmpty())
        work.remarks.append(text::teamsOfLaterRacesBringNothing.with(clubs.join(", ")));
}

/// Ranks the teams of one race. Gives all that are entered in it, with what it brings them.
std::vector<Team> rankInRace(Work& work, RaceAtWork& race)
{
    const common::RegistreCursa& record = work.settings.record;
    std::vector<Team> teams = work.teams;
    if (!haveOwnTimes(race)) {
        teams = enteredTeams(work, race);
        racedata::sumaResultatsEquips(teams, scoringRiders(work, race), digit(record.codiEquips, 0));
    }
    clearResults(teams);
    std::vector<Team> ranked = rankedTeams(teams, record);
    pay(work, ranked);
    keep(teams, ranked);
    puntsChallengeEquips(work, teams, {teams});
    for (Team& team : ranked)
        team = *teamOf(teams, team.club);
    race.result.teams = std::move(ranked);
    return teams;
}

void byFirstRiders(Work& work)
{
    std::vector<std::vector<Team>> ofRaces;
    for (RaceAtWork& race : work.races)
        ofRaces.push_back(rankInRace(work, race));
    std::vector<Team> ofFirst = ofRaces.front();
    if (!haveOwnTimes(work.races.front()))
        clearOfUnranked(ofFirst, TeamRanking::first);
    work.teams = ofRaces.size() > 1 ? tableOf(work, std::move(ofFirst)) : std::move(ofFirst);
    if (ofRaces.size() > 1 && !haveOwnTimes(work.races.front()) && work.settings.isSeriesByPoints())
        addUpRaces(work, ofRaces);
    remarkOnLaterRaces(work);
    for (const auto ranking : {TeamRanking::first, TeamRanking::second})
        withoutScorers(work, ranking);
}

/// In a team time trial the time of the team stands for those of its riders, whatever groups they are in: the second
/// classification is the first once more.
void byOwnTimes(Work& work)
{
    byFirstRiders(work);
    if (!work.settings.teamGroups || !work.settings.teamGroups->segona)
        return;
    const auto rankTwice = [](std::vector<Team>& teams) {
        for (Team& team : teams) {
            team.clasificacio2 = team.clasificacio;
            team.temps2 = team.temps;
            team.centesimes2 = team.centesimes;
            team.puntometro2 = team.puntometro;
            team.primerClas2 = team.primerClas;
            team.numeroClas2 = team.numeroClas;
        }
    };
    rankTwice(work.teams);
    for (RaceAtWork& race : work.races) {
        rankTwice(race.result.teams);
        race.result.secondTeams = race.result.teams;
    }
}

/// As the lists rank them: where its categories rode in different races, each of these has places of its own.
SchoolGroup schoolGroup(const Work& work, const common::CategorySet& categories)
{
    SchoolGroup group{categories, {}};
    for (const RaceAtWork& race : work.races) {
        auto riders = work.riders.those([&](const Rider& r) {
            return racedata::isRanked(r) && r.arribada > 0 && categories.contains(r.categoria)
                && race.day->field.has(r);
        });
        racedata::classifica(riders, race.rules);
        std::ranges::move(riders, std::back_inserter(group.riders));
    }
    std::ranges::stable_sort(group.riders, {}, &Rider::clasificacio);
    return group;
}

void bySchools(Work& work)
{
    const common::RegistreCursa& record = work.settings.record;
    const QString path = work.pointsPath(work.settings.scoring.teamScale);
    const auto scale = setup::Scale::read(path);
    const platform::Text& where = record.isChallenge() ? text::scaleOfSeriesSettings : text::scaleOfRaceSettings;
    if (!scale) {
        QString missing = text::compteNoTrobaFitxerContePunts;
        if (!work.settings.scoring.teamScale.isEmpty()) // else none was chosen yet
            missing += ": " + platform::nameOf(path);
        work.remarks.append(missing + ". " + where);
        return;
    }
    if (scale->total() == 0 && work.settings.scoring.teamsByHand != ByHand::everything)
        work.remarks.append(text::schoolPlacesWithoutPoints + ". " + where);
    if (work.settings.categories.empty())
        work.remarks.append(text::noCategoriesForTeams.with(text::categoriesAClassificar));
    std::vector<SchoolGroup> groups;
    for (const setup::CategoryEntry& entry : work.settings.categories)
        groups.push_back(schoolGroup(work, entry.categories));
    std::vector<Team> teams = racedata::equipsDe(work.riders.all(), racedata::hasTeam, work.teams);
    clearResults(teams);
    racedata::sumaResultatsEquips(teams, scoringRiders(work, work.races.front()), digit(record.codiEquips, 0));
    SchoolScores scores = calculaClassificacioEquipsCategories(std::move(teams), groups, *scale, record);
    for (Team& team : scores.teams)
        addPointsByHand(work.settings, team);
    std::vector<Team> ranked;
    std::copy_if(scores.teams.begin(), scores.teams.end(), std::back_inserter(ranked),
        [](const Team& team) { return team.numeroClas > 0 || team.puntsChallenge > 0; });
    racedata::classificaEquips(ranked, common::Ordering::parse("puntsChallenge DESC,primerClas"));
    pay(work, ranked);
    keep(scores.teams, ranked);
    clearOfUnranked(scores.teams, TeamRanking::first);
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
    if (!haveOwnTimes(work.races.front()))
        clearOfUnranked(work.teams, TeamRanking::first);
    clearOfUnranked(work.teams, TeamRanking::second);
    for (const auto ranking : {TeamRanking::first, TeamRanking::second})
        withoutScorers(work, ranking);
}

/// No team is ranked, but a series by time begins with all of them.
void inPrologue(Work& work)
{
    const bool byTime = work.settings.isInSeries() && !work.settings.isSeriesByPoints();
    if (byTime && !haveOwnTimes(work.races.front()))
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
        return rankTeamsByGroups(work, Brought::points);
    case TeamRule::groupsByTime:
        return rules::isTeamTimeTrial.holdsFor(kind) ? byOwnTimes(work) : rankTeamsByGroups(work, Brought::times);
    case TeamRule::menAndWomen:
        return rankTeamsByGroups(work, rules::isMountainRun.holdsFor(kind) ? Brought::points : Brought::times);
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
