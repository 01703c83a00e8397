#pragma once
#include "racedata/ranking/sprint_file.h"
#include "racedata/track/event_kinds.h"
#include "racedata/track/points_rules.h"
#include "track/entrants.h"

/// The order of arrival in one event, in memory. Each change numbers all finishers anew: 1, 2, 2, 4.
namespace track {

/// The rider becomes the next finisher, or the one at `position`, from 1, ahead of those who stood from there on.
void posaArribada(Entrants& entrants, racedata::Entrant& rider, std::optional<int> position = {});
/// Neighbours who are both marked share their number. So do riders with the same time, whoever rode between them.
void commutaExequoArribada(Entrants& entrants, racedata::Entrant& rider);
/// The bibs that are marked without a neighbour who is: they share their number with nobody.
std::vector<int> tiedWithNobody(Entrants entrants);
/// He is waited for again, without the points that were typed for him: his may have been a misread bib. So may the laps
/// be, unless the race has sprints, with which they are entered.
void esborraResultat(
    Entrants& entrants, racedata::Entrant& rider, const racedata::PointsRules& rules, const racedata::Sprints& sprints);

// What is typed at the results counts in the sprints too, and laps that were entered there are put right here.
/// The points that he has won; those of his laps count by themselves.
void posaPunts(racedata::Entrant& rider, int points, const racedata::PointsRules& rules);
int wonPoints(const racedata::Entrant& rider, const racedata::PointsRules& rules);
/// Less than 0 for laps that he has gained.
void posaVoltes(racedata::Entrant& rider, int behind, const racedata::PointsRules& rules);

/// In an event that times decide.
bool lacksTime(const racedata::Entrant& finisher, const racedata::Discipline& discipline);

/// Those without a result, by bib. Withdrawn riders are among them, but not where the points-race window keeps them.
Entrants carregaPendents(const Entrants& entrants, const racedata::Discipline& discipline);

}
