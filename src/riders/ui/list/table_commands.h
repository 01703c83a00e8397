#pragma once
#include "riders/list/list_menus.h"
#include "riders/ui/list/list_desk.h"

/// What the rider list does with many riders, or with the whole table.
namespace riders {

void changeMany(const ListDesk& desk, const BulkChange& change);
void markMany(const ListDesk& desk, const QString& column, const racedata::BulkMark& mark);
void numberBibs(const ListDesk& desk, const BibNumbering& chosen);

void backUp(const ListDesk& desk);
void restore(const ListDesk& desk, const QString& backup, const platform::Text& warning);
void empty(const ListDesk& desk);
/// Replaces the licence holders by those of their federation's file.
void loadMaster(const ListDesk& desk);

// The teams of a race, as its list has them now
void editDirectors(const ListDesk& desk);
void showTeams(const ListDesk& desk, const MenuEntry& entry);
void enterCupTeams(const ListDesk& desk);

}
