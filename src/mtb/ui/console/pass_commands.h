#pragma once
#include "mtb/ui/console/desk.h"

/// What the operator asks of the pass lists. Most of it is about the pass that is selected.
namespace mtb {

/// "Modificar volta", also the menu of the right click.
platform::Command lapCorrections(Desk& desk);

void insertPlace(Desk& desk);
void deletePass(Desk& desk);
/// The statistics of its rider or, where it has none, the form in which he is registered.
void openRiderOfPass(Desk& desk);
void openDiploma(Desk& desk);

void enterAllRiders(Desk& desk);
void loadPassesFromFile(Desk& desk);
void loadListOfBibs(Desk& desk);

}
