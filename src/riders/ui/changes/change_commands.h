#pragma once
#include "riders/ui/list/list_desk.h"

/// Changes of many riders for which the operator picks or types something first.
namespace riders {

/// The listed riders who were born in the years of a category get it.
void canviaCategoriaCodiUCI(const ListDesk& desk);
/// The first-year riders of a category lose their cup points.
void clearCupPointsOfYear(const ListDesk& desk);
/// The current rider's sponsor becomes the club of all its riders.
void sponsorAsClub(const ListDesk& desk);
/// By the entry's place in its menu: three for clubs, three for sponsors.
void swapTeams(const ListDesk& desk, int entry);
void setStartOffsets(const ListDesk& desk);
void splitRace(const ListDesk& desk);

}
