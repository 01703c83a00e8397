#pragma once
#include "results/reports/team_score_lines.h"
#include "results/run/run_work.h"

/// What the rules that rank teams have in common.
namespace results {

bool scoresForTeam(const racedata::Rider& rider, const common::RegistreCursa& record);
/// Before the times of several riders are added up.
std::vector<racedata::Rider> overWholeDistance(
    const Work& work, const RaceAtWork& race, std::vector<racedata::Rider> riders, QString racedata::Rider::*column);

void clearResults(std::vector<racedata::Team>& teams);
/// What a former rule has given them would go on counting in the series.
void clearPoints(std::vector<racedata::Team>& teams);
/// A series adds up whatever stands in these columns.
void clearOfUnranked(std::vector<racedata::Team>& teams, TeamRanking ranking);

/// The clubs that have such riders on the list, without results.
std::vector<racedata::Team> clubsOf(const Work& work, const std::function<bool(const racedata::Rider&)>& counts);
racedata::Team* teamOf(std::vector<racedata::Team>& teams, const QString& club);
/// What was found out about some teams goes into the list of all.
void keep(std::vector<racedata::Team>& teams, const std::vector<racedata::Team>& known);
void pay(Work& work, std::vector<racedata::Team>& ranked);
/// Where riders bring their team its points, those that the operator gives it towards a series by points come beside
/// them, or in their place.
void addPointsByHand(const RunSettings& settings, racedata::Team& team);

/// The race's rule names no scorers in this classification; a former rule may have.
void withoutScorers(Work& work, TeamRanking ranking);
/// The report of a classification, and its scorers for the series.
void addTexts(Work& work, const ScoreLines& lines, TeamRanking ranking);

/// What riders bring their teams.
enum class Brought { points, times };
/// By the best riders of each group of categories, once or twice.
void rankTeamsByGroups(Work& work, Brought brought);

}
